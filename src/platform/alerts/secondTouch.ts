/** Longer than a hurried finger takes for its second touch. */
export const SECOND_TOUCH_MS = 300
/** A slow second touch comes later, but falls on the same place. */
export const SLOW_TOUCH_MS = 600
/** Where one answer deletes something, nobody is that slow to touch a control twice. */
export const SLOWEST_TOUCH_MS = 2000
const SPOT_SIZE = 60

const STEP_MS = 150
/** An app that always has something to draw is never idle. */
const LONGEST_STEP_MS = 300

/**
 * A timer that stands still while the app is busy. On a slow phone, what a touch calls comes late, and only then does its
 * second touch fall on something else.
 *
 * @returns Ends it before its time.
 */
export function afterQuiet(duration: number, callback: () => void): () => void {
  let isOver = false
  const wait = (left: number): void => {
    const goOn = () => (left > STEP_MS ? wait(left - STEP_MS) : callback())
    setTimeout(() => whenIdle(() => isOver || goOn()), STEP_MS)
  }
  wait(duration)
  return () => {
    isOver = true
  }
}

/** Some browsers don't tell. */
const whenIdle = (callback: () => void): void => {
  if ('requestIdleCallback' in globalThis) {
    requestIdleCallback(callback, { timeout: LONGEST_STEP_MS })
  } else {
    callback()
  }
}

/** `isNew` as long as a second touch could follow. */
export const lastTouch = { x: 0, y: 0, isNew: false }
let forgetTouch: (() => void) | undefined

export function noteTouchAt(x: number, y: number): void {
  forgetTouch?.()
  Object.assign(lastTouch, { x, y, isNew: true })
  forgetTouch = afterQuiet(SLOW_TOUCH_MS, () => {
    lastTouch.isNew = false
  })
}

/** Where a second touch would fall. */
export const getTouchedSpot = () => ({
  left: lastTouch.x - SPOT_SIZE / 2,
  top: lastTouch.y - SPOT_SIZE / 2,
  width: SPOT_SIZE,
  height: SPOT_SIZE,
})
