/** The gap under every page. */
export const ITEM_BOTTOM_MARGIN = 10
/** So much higher is the end card than the other pages. */
export const END_CARD_EXTRA = 100
/** Kept free at the top of the screen, also where the device covers nothing. */
export const MIN_INSET = 20

/** Offsets come rounded to the device's pixels. */
const TOLERANCE = 0.9

/** A drag that is let go a little beyond a page counts as the next one. */
export const getSettledPage = (offset: number, pitch: number): number =>
  Math.max(0, Math.ceil((offset - TOLERANCE) / pitch))
