/** How header buttons are touched: beyond what is seen of them, and for however short a moment. */
export const HEADER_BUTTON_TOUCH = {
  hitSlop: { top: 20, bottom: 20, left: 10, right: 10 },
  // They act on press-out, which a browser only tells of when the press was told of before.
  delayPressIn: 0,
}
