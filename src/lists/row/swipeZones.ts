/** The geometry of a row's swipes. Offsets are negative to the left. */

/** Named by the side of the row that the drag uncovers. */
export type SwipeZone = 'left' | 'left-long' | 'right' | 'right-long'

export interface SwipeThresholds {
  rightLong: number
  right: number
  left: number
  leftLong: number
}

export const getRightThreshold = (windowWidth: number): number =>
  Math.max(-100, -0.25 * windowWidth)
export const getLeftThreshold = (windowWidth: number): number => Math.min(100, 0.25 * windowWidth)
export const getRightLongThreshold = (windowWidth: number): number =>
  Math.max(-300, -0.5 * windowWidth)
export const getLeftLongThreshold = (windowWidth: number): number =>
  Math.min(300, 0.5 * windowWidth)

export const getSwipeThresholds = (windowWidth: number): SwipeThresholds => ({
  rightLong: getRightLongThreshold(windowWidth),
  right: getRightThreshold(windowWidth),
  left: getLeftThreshold(windowWidth),
  leftLong: getLeftLongThreshold(windowWidth),
})

/** The swipe that would be run if the finger left the row here; null for none. */
export function getSwipeZone(offset: number, thresholds: SwipeThresholds): SwipeZone | null {
  'worklet'
  if (offset <= thresholds.rightLong) {
    return 'right-long'
  }
  if (offset <= thresholds.right) {
    return 'right'
  }
  if (offset >= thresholds.leftLong) {
    return 'left-long'
  }
  return offset >= thresholds.left ? 'left' : null
}

/** The row lags behind the finger at first, and has caught up at twice the short threshold. */
export function getRowTranslation(offset: number, { left, right }: SwipeThresholds): number {
  'worklet'
  const threshold = offset < 0 ? right : left
  return offset / threshold <= 1 ? 0.8 * offset : 0.8 * threshold + 1.2 * (offset - threshold)
}

/** How far the panel behind the row has come into view. */
export function getPanelOpacity(offset: number, { left, right }: SwipeThresholds): number {
  'worklet'
  return Math.min(offset / (offset < 0 ? right : left), 1)
}

/** The zone whose action the panel in view names; before the first threshold that of the short swipe. */
export function getShownZone(zone: SwipeZone | null, offset: number): SwipeZone {
  'worklet'
  return zone ?? (offset > 0 ? 'left' : 'right')
}

export type SwipeSlot = 'left' | 'leftLong' | 'right' | 'rightLong'

const SLOTS: Record<SwipeZone, SwipeSlot> = {
  left: 'left',
  'left-long': 'leftLong',
  right: 'right',
  'right-long': 'rightLong',
}
const MIRRORED_SLOTS: Record<SwipeZone, SwipeSlot> = {
  left: 'right',
  'left-long': 'rightLong',
  right: 'left',
  'right-long': 'leftLong',
}

/** Slots belong to the start and the end of a row: where one reads leftwards they change sides. */
export function getSlotOfZone(zone: SwipeZone, isRTL: boolean): SwipeSlot {
  'worklet'
  return (isRTL ? MIRRORED_SLOTS : SLOTS)[zone]
}
