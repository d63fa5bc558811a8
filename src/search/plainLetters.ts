import {
  ARABIC_DIGITS,
  ARABIC_LOOKALIKES,
  HALF_NASALS,
  joinNasals,
  NASAL,
} from '#/foundations/text/lookalikes'

/**
 * Many people leave accents out when they search, or take the nearest letter of their keyboard. The index passes
 * over combining marks: each letter is written as the one that people type, and marks tell which it was.
 */

/** By what is typed. */
const VARIANTS = {
  i: 'ı',
  d: 'đ',
  D: 'Đ',
  l: 'ł',
  L: 'Ł',
  o: 'ø',
  O: 'Ø',
  ss: 'ß',
  SS: 'ẞ',
  ae: 'æ',
  AE: 'Æ',
  oe: 'œ',
  OE: 'Œ',
  // To the index these are letters, and people type an apostrophe.
  "'": 'ʻʼ',
  x: '×',
  [NASAL]: 'ँ',
  ...ARABIC_LOOKALIKES,
  // The first two as in "CO₂" and "10⁹".
  ...Object.fromEntries(
    [...'⁰¹²³⁴⁵⁶⁷⁸⁹'].map((raised, digit) => [
      digit,
      raised + '₀₁₂₃₄₅₆₇₈₉'[digit] + ARABIC_DIGITS[digit],
    ]),
  ),
}
/** One for each variant. No alphabet puts them below these letters. */
const MARKS = ['\u032e', '\u032d', '\u0330', '\u0331']

/** Hindi has it below letters that many write without. */
const NUKTA = '\u093c'
const NUKTA_MARK = '\u0311'
/** A nasal that was written as half a letter. */
const PLAIN_HALF_NASAL = NASAL + MARKS[1]

const spellings = Object.entries(VARIANTS).flatMap(([typed, variants]) =>
  [...variants].map((letter, index) => [letter, typed + MARKS[index]] as const),
)
const toPlain = new Map(spellings)
const fromPlain = new Map(spellings.map(([letter, plain]) => [plain, letter]))

const VARIANT = new RegExp([...toPlain.keys()].join('|'), 'g')
const PLAIN_VARIANT = new RegExp([...fromPlain.keys()].join('|'), 'g')

/** Greek, the Russian "ё" and Vietnamese: the index knows the other letters with accents by itself. */
const ACCENTED = /[\u0370-\u03ff\u0401\u0451\u1e00-\u1fff]/g

/** Of old Greek. The index would take them for the ends of words, and passes over those that stand for them. */
const GREEK_MARKS = '\u0313\u0314\u0342\u0345'
/** No Greek letter has these. */
const PASSED_OVER = '\u0309\u030f\u031b\u0328'

const replaceGreekMarks = (text: string, marks: string, others: string): string =>
  text.replace(/[\u0370-\u03ff][\u0300-\u036f]+/g, (letter) =>
    letter.replace(/\p{M}/gu, (mark) => others[marks.indexOf(mark)] ?? mark),
  )

export const toPlainLetters = (text: string): string =>
  replaceGreekMarks(
    joinNasals(text, PLAIN_HALF_NASAL)
      .replace(VARIANT, (letter) => toPlain.get(letter)!)
      .replaceAll(NUKTA, NUKTA_MARK)
      .replace(ACCENTED, (letter) => letter.normalize('NFD')),
    GREEK_MARKS,
    PASSED_OVER,
  )

const partNasals = (text: string): string =>
  Object.entries(HALF_NASALS).reduce(
    (parted, [consonants, nasal]) =>
      parted.replace(new RegExp(`${PLAIN_HALF_NASAL}(?=[${consonants}])`, 'g'), nasal),
    text,
  )

/** The text as it was. */
export const fromPlainLetters = (text: string): string =>
  replaceGreekMarks(partNasals(text), PASSED_OVER, GREEK_MARKS)
    .replace(PLAIN_VARIANT, (plain) => fromPlain.get(plain)!)
    .replaceAll(NUKTA_MARK, NUKTA)
    .normalize()
