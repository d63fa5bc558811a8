/**
 * Sets the limit for narrow screens: 1079 is narrow, 1080 isn't.
 */
export const narrowScreenWidth = 1080

export const isNarrowScreenSize = (width: number): boolean => width < narrowScreenWidth
