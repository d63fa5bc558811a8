/** How far beyond the screen a list draws rows, in each direction. */
export const DRAW_DISTANCE = 250
