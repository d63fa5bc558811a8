/** Hebrew, Arabic and their neighbours. Digits and signs tell nothing. */
const BEGINS_AT_RIGHT = /^\P{L}*(?=\p{L})[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufefc]/u

/** By the first letter, as browsers and phones find it. */
export const getDirection = (text: string): 'ltr' | 'rtl' =>
  BEGINS_AT_RIGHT.test(text) ? 'rtl' : 'ltr'
