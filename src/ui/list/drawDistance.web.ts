/** A browser scrolls on while the next rows are still being drawn. */
export const DRAW_DISTANCE = 500
