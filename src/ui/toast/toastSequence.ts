import type { ToastContent, ToastHost } from '#/store/toasts'

/** The animations of the one toast on the screen. Each runs its `onEnd` unless another replaces it. */
export interface ToastStage {
  setContent(content: ToastContent): void
  slideIn(onEnd: () => void): void
  fadeOut(): void
}

const DEFAULT_DURATION = 5000
/** The old toast fades out before the new one comes. */
const REPLACEMENT_DELAY = 450

/** When which toast is shown: one at a time, the newest wins. */
export function createToastSequence(stage: ToastStage): ToastHost {
  /** Runs out the shown toast or shows the waiting one; null while there is neither. */
  let slot: { timer?: ReturnType<typeof setTimeout> } | null = null
  let duration = DEFAULT_DURATION

  function arm(delay: number, run: () => void) {
    clearTimeout(slot?.timer)
    // Timers take an endless delay for none at all.
    slot = Number.isFinite(delay) ? { timer: setTimeout(run, delay) } : {}
  }

  function hide() {
    clearTimeout(slot?.timer)
    slot = null
    stage.fadeOut()
  }

  function display(content: ToastContent) {
    stage.setContent(content)
    stage.slideIn(() => arm(duration, hide))
  }

  return {
    show(content, options) {
      duration = options?.duration ?? DEFAULT_DURATION
      if (slot) {
        hide()
        arm(REPLACEMENT_DELAY, () => {
          slot = null
          display(content)
        })
      } else {
        display(content)
      }
      return hide
    },
    hide,
  }
}
