import { deburr } from 'lodash-es'

/** What Flite would leave out, in words that it knows. Behind a longer word, a raised number is that of a note. */
const SAID: [RegExp, string][] = [
  // One and a half, not eleven halves.
  [/(?<=\d)(?=[¼-¾⅐-⅞]|[⁰¹²³⁴-⁹]+[/⁄])/g, ' '],
  [/(?<=[\d)]|\b[a-z]{1,2})²(?![⁰¹²³⁴-⁹/⁄])/gi, ' squared'],
  [/(?<=[\d)]|\b[a-z]{1,2})³(?![⁰¹²³⁴-⁹/⁄])/gi, ' cubed'],
  [/(?<=[\d)]|\b[a-z]{1,2})(?=⁻?[⁰¹²³⁴-⁹]+(?![⁰¹²³⁴-⁹/⁄]))/gi, ' to the '],
  [/(?<=\d\.\d+)(?=[a-z])/gi, ' '],
  [/(?<=\d\.\d+)\/(?=\d)/g, ' out of '],
  [/[µμ]g\b/g, ' micrograms'],
  [/[µμ]m\b/g, ' micrometers'],
  [/[µμ](?=[a-z])/gi, ' micro '],
  [/[\u03a9\u2126]/g, ' ohms'],
  [/°/g, ' degrees '],
  [/×/g, ' times '],
  [/÷/g, ' divided by '],
  [/±/g, ' plus or minus '],
  [/≥/g, ' at least '],
  [/≤/g, ' at most '],
  [/<(?=[\d.$£€])/g, ' less than '],
  [/>(?=[\d.$£€])/g, ' more than '],
  [/€/g, ' euros'],
  [/π/g, ' pi '],
  // It would say these in one with the name.
  [/\bMr\b\.?/g, 'mister'],
  [/\bMrs\b\.?/g, 'missus'],
]

const CURRENCIES: Record<string, string> = {
  '£': 'pounds',
  '€': 'euros',
  '¥': 'yen',
  '₹': 'rupees',
}
const SCALES: Record<string, string> = {
  k: 'thousand',
  m: 'million',
  bn: 'billion',
  tn: 'trillion',
}
const SCALE = /^(thousand|million|billion|trillion)/i

/** What Flite has to be given for a word of a line: empty where it can say nothing. */
export const sayWord = (words: string[], index: number): string =>
  toAscii(sayMoney(words, index).replace(/^[<>]$/, (sign) => joinNumber(sign, words[index + 1])))

/** "p < 0.05" compares, "File > Print" doesn't. */
const joinNumber = (sign: string, next = ''): string =>
  /^[\d.$£€]/.test(next) ? `${sign === '<' ? 'less' : 'more'} than` : ''

/** "£3 million" and "£3m" are three million pounds; Flite itself knows only dollars. */
function sayMoney(words: string[], index: number): string {
  const [, signBefore] = /([£€¥₹])[\d.,]*\d$/.exec(words[index - 1] ?? '') ?? []
  const word = words[index]!
  return signBefore && SCALE.test(word)
    ? word.replace(SCALE, `$& ${CURRENCIES[signBefore]}`)
    : word
        .replace(
          /(?<=[$£€¥₹][\d.,]*\d)(k|m|bn|tn)(?![a-z])/i,
          (it) => ` ${SCALES[it.toLowerCase()]}`,
        )
        .replace(/([£€¥₹])([\d.,]*\d(?: [a-z]+)?)/, (_, sign, sum) =>
          SCALE.test(words[index + 1] ?? '') ? sum : `${sum} ${CURRENCIES[sign]}`,
        )
        .replace(/^(\W*1 (?:pound|euro|rupee))s/, '$1')
}

function toAscii(word: string): string {
  const said = SAID.reduce((text, [signs, words]) => text.replace(signs, words), word)
  const text = deburr(said.normalize('NFKD'))
    .replace(/[‘’]/g, "'")
    .replace(/[—–]$/, ',')
    .replace(/[–‐‑−]/g, '-')
    .replace(/⁄/g, '/')
    .replace(/^&$/, 'and')
    .replace(/[^\w .,;:!?'$%&/+=@-]|_/g, '')
    .trim()
  return /\w/.test(text) ? text : ''
}
