import { readRoman } from '../../../src/foundations/text/readRoman'

/** "1,00,000", "250’000" and "12 500", but no telephone numbers: those of nine digits end with no zeros. */
const THOUSANDS =
  /(?<![\d.,:/+]|\d[-'’ ])(?:\d{1,2}(?:,\d\d)+,\d{3}|[1-9]\d{0,2}(?:['’]\d{3})+|(?!\d{3} \d{3} (?!000)\d{3})[1-9]\d{0,2}(?: \d{3})+)(?![\d\p{L}:/-]| \d)/gu
const WITH_POINTS = /(?<![\d.,])[1-9]\d{0,2}(?:\.\d{3})+(?![\d.])/g
/** "1,549" is the price of a litre in Spain. */
const WITH_COMMAS = /(?<![\d.,])(?:[1-9]\d{1,2}(?:,\d{3})+|[1-9],(?:\d{3},)*\d00)(?![\d,])/g
/** Where the engine takes them for the sign of a fraction. In Mexico, a comma is none. */
const OWN_THOUSANDS: Record<string, RegExp> = {
  bs: WITH_POINTS,
  es: WITH_COMMAS,
  hr: WITH_POINTS,
  sr: WITH_POINTS,
}

const WITH_ROMAN = new Set(['be', 'bg', 'pl', 'ru', 'uk'])
const ROMAN = /(?<!\p{L})(?=[IVX]{2})X{0,3}(?:IX|IV|V?I{0,3})(?!\p{L})/gu
const FRENCH_ORDINAL = /(?<!\p{L})(X{0,3}(?:IX|IV|V?I{0,3}))(?:er|re|e|ᵉ|[eè]me)(?!\p{L})/gu
/** Stands for the blank within a number. */
const GAP = '\u2063'

const FRENCH =
  `premier deuxième troisième quatrième cinquième sixième septième huitième neuvième dixième onzième
  douzième treizième quatorzième quinzième seizième dix-septième dix-huitième dix-neuvième vingtième
  vingt-et-unième`.split(/\s+/)

/**
 * The words of a line with their numbers as the voices know them. Each stays in its place: what is joined stands
 * in the first, and the others are empty.
 */
export function writeNumbers(words: string[], language: string): string[] {
  let line = words.join(' ').replace(THOUSANDS, language === 'en' ? joinForEnglish : joinDigits)
  const thousands = OWN_THOUSANDS[language]
  if (thousands) {
    line = line.replace(thousands, joinDigits)
  }
  if (WITH_ROMAN.has(language)) {
    line = line.replace(ROMAN, (number) => `${readRoman(number.toLowerCase())}`)
  }
  if (language === 'fr') {
    line = line.replace(
      FRENCH_ORDINAL,
      (written, number) => FRENCH[readRoman(number.toLowerCase()) - 1] ?? written,
    )
  }
  return line.split(' ').flatMap((word) => {
    const [first = '', ...others] = word.split(GAP)
    return [first + others.join(''), ...others.map(() => '')]
  })
}

const joinDigits = (number: string): string =>
  number.replace(/\D/g, '') + GAP.repeat(number.split(' ').length - 1)

/** "Pixel 9 128 GB" is likelier than such thousands, and only commas keep the voice from reading single digits. */
const joinForEnglish = (number: string): string =>
  / (?!000)\d+$/.test(number) ? number : joinDigits(number).replace(/\B(?=(\d{3})+(?!\d))/g, ',')
