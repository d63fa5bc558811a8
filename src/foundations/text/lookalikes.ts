/** By the letter that many people type for all of them. */
export const ARABIC_LOOKALIKES = { ا: 'أإآٱ', ه: 'ة', ي: 'ىی', ك: 'ک' }

/** By the digit that they stand for. */
export const ARABIC_DIGITS = Array.from({ length: 10 }, (_, digit) =>
  String.fromCharCode(0x0660 + digit, 0x06f0 + digit),
)

/** Hindi writes an "n" or "m" before another consonant as a dot, as in "हिंदी", with a moon, or as half a letter. */
export const NASAL = 'ं'
/** By the consonants that each stands before. */
export const HALF_NASALS = { 'क-घ': 'ङ्', 'च-झ': 'ञ्', 'ट-ढ': 'ण्', 'त-ध': 'न्', 'प-भ': 'म्' }
const HALF_NASAL = new RegExp(
  Object.entries(HALF_NASALS)
    .map(([consonants, nasal]) => `${nasal}(?=[${consonants}])`)
    .join('|'),
  'g',
)

export const joinNasals = (text: string, nasal = NASAL): string => text.replace(HALF_NASAL, nasal)

/** On the way to "हिन्दी", somebody has typed "हिन" or "हिन्". */
export const joinLastNasal = (typed: string): string => typed.replace(/[ङञणनम]्?$/, NASAL)

/** Phones type the first of each, books print the others; many people write only the first. */
const LOOKALIKES = [
  // As in "COVID‑19" and "1914–1918". First, for its place in a class.
  '-\u2010\u2011\u2013',
  // The last two are letters, of Uzbek, Hawaiian and Ukrainian.
  "'\u2018\u2019\u201a\u201b\u05f3\u02bb\u02bc",
  '"\u201c\u201d\u201e\u201f\u05f4',
  'iI\u0130\u0131',
  'dDđĐ',
  'lLłŁ',
  'oOøØ',
  // Programs make "2×4" of "2x4".
  'xX×',
  'еёЕЁ',
  `${NASAL}ँ`,
  ...Object.entries(ARABIC_LOOKALIKES).map((group) => group.join('')),
  ...ARABIC_DIGITS.map((digits, digit) => digit + digits),
]

/** With the sign itself, for a class of a regular expression. */
export const findLookalikes = (sign: string): string | undefined =>
  LOOKALIKES.find((group) => group.includes(sign))

const LOOKALIKE = new RegExp(`[${LOOKALIKES.join('')}]`, 'g')

/** As characters of their own. */
export const ACCENTS = '\\u0300-\\u036f'
const ACCENTED = new RegExp(`([a-z\\u0370-\\u03ff])[${ACCENTS}]+`, 'gi')

/** As many people type Latin and Greek. In other alphabets it would be another letter, such as "и" for "й". */
export const leaveOutAccents = (text: string): string =>
  text.normalize('NFD').replace(ACCENTED, '$1').normalize()

/** All keep their places. */
export const joinLookalikes = (text: string): string =>
  text.replace(LOOKALIKE, (sign) => findLookalikes(sign)![0]!)

export const writeAsTyped = (text: string): string =>
  joinNasals(joinLookalikes(leaveOutAccents(text)))
