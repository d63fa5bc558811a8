/**
 * The index takes what stands between two blanks for a word, and the vowel signs of Indian and South-East
 * Asian scripts for blanks. So every letter of a script that has no blanks becomes a word of its own, and
 * what people type a phrase; and vowel signs are written as private characters, which count as letters.
 */

/** Thai, Lao, Burmese, Khmer, Chinese and Japanese. */
const UNSPACED =
  '[\\u0e00-\\u0eff\\u1000-\\u109f\\u1780-\\u17ff\\u2e80-\\u312f\\u31a0-\\u31ff\\u3400-\\u4dbf' +
  '\\u4e00-\\u9fff\\uf900-\\ufaff\\uff66-\\uff9f\\u{20000}-\\u{3ffff}]'
const PRIVATE_SIGNS = '[\\u{f0900}-\\u{f17ff}]'
const SEPARATOR = '\u0001'

const AFFECTED = /[\u0900-\u17ff\u2e80-\u9fff\uf900-\uff9f\ud840-\ud8bf]/
const SIGN = /(?=[\u0900-\u17ff])\p{M}/gu
const PRIVATE_SIGN = new RegExp(PRIVATE_SIGNS, 'gu')
const LETTER = new RegExp(`${UNSPACED}${PRIVATE_SIGNS}*`, 'gu')
const LETTERS = new RegExp(`(?:${UNSPACED}${PRIVATE_SIGNS}*)+`, 'gu')

const move = (sign: string, distance: number) =>
  String.fromCodePoint(sign.codePointAt(0)! + distance)

export const separateLetters = (text: string): string =>
  AFFECTED.test(text)
    ? text
        .replace(SIGN, (sign) => move(sign, 0xf0000))
        .replace(LETTERS, (letters) => letters.replace(LETTER, `${SEPARATOR}$&`) + SEPARATOR)
    : text

/** The text as it was. */
export const joinLetters = (text: string): string =>
  text.replaceAll(SEPARATOR, '').replace(PRIVATE_SIGN, (sign) => move(sign, -0xf0000))
