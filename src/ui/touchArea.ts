/** The touch area that header buttons have beyond what is seen of them. */
export const HEADER_BUTTON_HIT_SLOP = { top: 20, bottom: 20, left: 10, right: 10 }
