/** What is known of the newest press on the page. Touches, clicks and menus don't tell it themselves. */

const MOVE_TOLERANCE = 5
/** Not every scroll tells of its end. */
const GLIDES_ON_MS = 400
/** The end may be told just before the finger that caused it. */
const JUST_STOPPED_MS = 50

interface Press {
  pointerType: string
  clientX: number
  /** Of a pen, some systems tell touches and others don't. */
  hasTouches: boolean
  /** One finger that stays where it came down, and didn't come to stop the page. */
  isResting: boolean
  /** The browser has taken it for a long press. */
  isLong: boolean
  stopsGliding: boolean
}

const NO_PRESS: Press = {
  pointerType: '',
  clientX: 0,
  hasTouches: false,
  isResting: false,
  isLong: false,
  stopsGliding: false,
}

let press = NO_PRESS

export const getLastPress = (): Readonly<Press> => press

/** Other taps are told by their touches, and their click is only an echo. */
export function isClickWithoutTouch(event: Event): boolean {
  const { pointerType } = event as PointerEvent
  return pointerType === 'mouse' || (pointerType === 'pen' && !press.hasTouches)
}

export function watchPresses(signal: AbortSignal): void {
  let start = { screenX: 0, screenY: 0 }
  let glidesUntil = 0
  const on = <Name extends keyof WindowEventMap>(
    name: Name,
    listener: (event: WindowEventMap[Name]) => void,
  ) => addEventListener(name, listener, { signal, capture: true, passive: true })
  const note = (news: Partial<Press>) => {
    press = { ...press, ...news }
  }

  on('pointerdown', ({ pointerType, isPrimary, clientX, screenX, screenY }) => {
    const stopsGliding = performance.now() < glidesUntil
    const isResting = isPrimary && !stopsGliding
    press = { ...NO_PRESS, pointerType, clientX, stopsGliding, isResting }
    start = { screenX, screenY }
  })
  // Touches tell of a move only once it is far enough to scroll.
  on('pointermove', ({ screenX, screenY }) => {
    const distance = Math.max(Math.abs(screenX - start.screenX), Math.abs(screenY - start.screenY))
    if (press.isResting && distance >= MOVE_TOLERANCE) {
      note({ isResting: false })
    }
  })
  on('pointercancel', () => note({ isResting: false }))
  on('touchstart', () => note({ hasTouches: true }))
  on('contextmenu', () => note({ isLong: true }))
  on('scroll', () => {
    if (press.hasTouches) {
      glidesUntil = performance.now() + GLIDES_ON_MS
    }
  })
  on('scrollend', () => {
    glidesUntil = Math.min(glidesUntil, performance.now() + JUST_STOPPED_MS)
  })
  signal.addEventListener('abort', () => {
    press = NO_PRESS
  })
}
