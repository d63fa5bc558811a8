/** Longer than a hurried finger takes for its second touch. */
export const SECOND_TOUCH_MS = 300
/** A slow second touch comes later, but falls on the same place. */
export const SLOW_TOUCH_MS = 600
const SPOT_SIZE = 60

export const lastTouch = { x: 0, y: 0, time: Number.NEGATIVE_INFINITY }

export function noteTouchAt(x: number, y: number): void {
  Object.assign(lastTouch, { x, y, time: performance.now() })
}

/** Where a second touch would fall. */
export const getTouchedSpot = () => ({
  left: lastTouch.x - SPOT_SIZE / 2,
  top: lastTouch.y - SPOT_SIZE / 2,
  width: SPOT_SIZE,
  height: SPOT_SIZE,
})
