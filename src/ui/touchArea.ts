/** How header buttons are touched: also beyond what is seen of them. */
export const HEADER_BUTTON_TOUCH = {
  hitSlop: { top: 20, bottom: 20, left: 10, right: 10 },
}

/** So near the edge of the screen, a finger means to open the drawer. */
export const DRAWER_EDGE = 30
