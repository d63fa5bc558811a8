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
/** A press is told after the touch that made it. */
const STAY_AFTER_HOLD = 1000

export interface ToastSequence extends ToastHost {
  /** While a finger or the focus is on the toast, it stays beyond its time: somebody is about to press its button. */
  setHeld(isHeld: boolean): void
}

/** When which toast is shown: one at a time, the newest wins. */
export function createToastSequence(stage: ToastStage): ToastSequence {
  /** Runs out the shown toast or shows the waiting one; null while there is neither. */
  let slot: { timer?: ReturnType<typeof setTimeout> } | null = null
  let duration = DEFAULT_DURATION
  let isHeld = false
  let isOver = false

  function arm(delay: number, run: () => void) {
    clearTimeout(slot?.timer)
    // Timers take an endless delay for none at all.
    slot = Number.isFinite(delay) ? { timer: setTimeout(run, delay) } : {}
  }

  function hide() {
    clearTimeout(slot?.timer)
    slot = null
    isOver = false
    stage.fadeOut()
  }

  function end() {
    if (isHeld) {
      isOver = true
    } else {
      hide()
    }
  }

  function display(content: ToastContent) {
    // What is taken away under a finger tells of no end of that.
    isHeld = false
    stage.setContent(content)
    stage.slideIn(() => arm(duration, end))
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
    setHeld(held) {
      isHeld = held
      if (isOver && !held) {
        arm(STAY_AFTER_HOLD, end)
      }
    },
  }
}
