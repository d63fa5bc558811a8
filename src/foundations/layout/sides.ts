import { I18nManager } from 'react-native'

/**
 * Whether the device lays out from right to left. Fixed when the app starts.
 *
 * There `left` and `right` change sides in styles, as rows do. `translateX`, the offset of a scrolled list and the
 * places of touches and of boxes in a page don't. Where one of these meets a layout, the functions below join them.
 */
export const isRTL: boolean = I18nManager.isRTL

/** The `translateX` that moves something so far along its row: away from its `left`. */
export function moveAlong(distance: number): number {
  'worklet'
  return isRTL ? -distance : distance
}

/** Makes a place that is counted from the left of something so wide into one as `left` counts it, and back. */
export function fromStart(x: number, width: number): number {
  return isRTL ? width - x : x
}

/** For a strip that is scrolled to a place: its offsets and what it holds both begin at the left. */
export const ALWAYS_FROM_LEFT = { direction: 'ltr' } as const
