/** Longer than a hurried finger takes for its second touch. */
export const SECOND_TOUCH_MS = 300
