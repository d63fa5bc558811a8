/** By the letter that many people type for all of them. */
export const ARABIC_LOOKALIKES = { ا: 'أإآٱ', ه: 'ة', ي: 'ىی', ك: 'ک' }

/** Phones type the first of each, books print the others; many people write only the first. */
const LOOKALIKES = [
  "'\u2018\u2019\u201a\u201b\u05f3",
  '"\u201c\u201d\u201e\u201f\u05f4',
  'iI\u0130\u0131',
  'еёЕЁ',
  ...Object.entries(ARABIC_LOOKALIKES).map((group) => group.join('')),
]

/** With the sign itself, for a class of a regular expression. */
export const findLookalikes = (sign: string): string | undefined =>
  LOOKALIKES.find((group) => group.includes(sign))

const LOOKALIKE = new RegExp(`[${LOOKALIKES.join('')}]`, 'g')

/** Letters and their accents as one. */
export const writeAsTyped = (text: string): string =>
  text.normalize().replace(LOOKALIKE, (sign) => findLookalikes(sign)![0]!)
