/** How header buttons are touched: also beyond what is seen of them. */
export const HEADER_BUTTON_TOUCH = {
  hitSlop: { top: 20, bottom: 20, left: 10, right: 10 },
}
