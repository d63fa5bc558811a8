const SILENCE_MS = 150

/** Safari tells it only from version 26.2 on. Before, what has been silent for a while and isn't held is at rest. */
export function onScrollEnd(
  scroller: HTMLElement,
  listener: () => void,
  signal: AbortSignal,
): void {
  if ('onscrollend' in window) {
    scroller.addEventListener('scrollend', listener, { signal })
    return
  }
  let hasMoved = false
  let isHeld = false
  let timer: ReturnType<typeof setTimeout> | undefined
  const wait = () => {
    clearTimeout(timer)
    if (hasMoved && !isHeld) {
      timer = setTimeout(() => {
        hasMoved = false
        listener()
      }, SILENCE_MS)
    }
  }
  const hold = ({ type }: Event) => {
    isHeld = type === 'touchstart'
    wait()
  }
  for (const name of ['touchstart', 'touchend', 'touchcancel']) {
    scroller.addEventListener(name, hold, { signal, passive: true })
  }
  const move = () => {
    hasMoved = true
    wait()
  }
  scroller.addEventListener('scroll', move, { signal })
  signal.addEventListener('abort', () => clearTimeout(timer))
}
