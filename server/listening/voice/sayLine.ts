import { deburr } from 'lodash-es'

/** Flite would say these as other numbers. A space of the line always stays. */
const NUMBERS: [RegExp, string][] = [
  [/(?<=(?<![\d/.])\d)-(?=\d\/\d)/g, ' '],
  [/(?<=\d\/\d+)-?(?=[a-z])(?!th)/gi, ' '],
  [/\b(1[5-9]|20)(\d\d)[-–](?=[1-9]\d\b(?!-))/g, '$1$2-$1'],
  // Pages, prices, hours and goals, but no days or telephone numbers.
  [
    /(?<=[\d%°]|\d["″”]|°[CF]|\d[a-z]{1,2}|[ap]\.m\.)(?<!\d-\d+|\b\d{3,4}(?=[-–]\d{4}\b))[-–](?=\p{Sc}?\.?\d)(?!\d+-\d)/gu,
    ' to ',
  ],
  [/(?<=(?:\d\S{0,4}|[ap]\.m\.) )[-–](?= \p{Sc}?\d)(?:(?<!\d{4} .)|(?= \d{4}\b))/gu, 'to'],
  [/(?<=\d)(?<!\b\d{4}(?=-\d{4}\b))-(?=\d)/g, ' '],
  [/\bUS(?=\$\d)/g, 'U S '],
  [/\bRs\.?(?=\d)/g, 'rupees '],
  [/\b9\/11\b/g, 'nine eleven'],
  [/\b24\/7\b/g, 'twenty-four seven'],
  [/(?<=\b\d{1,2})\.(?=\d\d ?[ap]\.?m\b)/g, ':'],
  [/\b00?:(?=\d\d\b)/g, '0 '],
  [/(?<=\d\.\d+)\.(?=\d)/g, ' point '],
  [/(?<=\d\.\d+)\/(?=\d)/g, ' out of '],
  [/(?<=\d)·(?=\d)/g, '.'],
  [/\b[Nn]os?\.(?= ?\d)|(?<= )No(?= \d\d?\b(?!-))|#(?=\d)/g, 'number '],
  // Behind a longer word, a raised number is that of a note.
  [/(?<=[\d)]|\b[a-z]{1,2})²(?![⁰¹²³⁴-⁹])/gi, ' squared'],
  [/(?<=[\d)]|\b[a-z]{1,2})³(?![⁰¹²³⁴-⁹])/gi, ' cubed'],
  [/(?<=[\d)]|\b[a-z]{1,2})(?:\^|(?=⁻?[⁰¹²³⁴-⁹]+(?![⁰¹²³⁴-⁹])))/gi, ' to the '],
  [/⁻(?=[⁰¹²³⁴-⁹])/g, 'minus '],
  // Six feet two. A quotation mark that closes has another before it.
  [/(?<=\b\d)['’′](?= ?\d\d?(?!\d))/g, ' feet '],
  [/(?<=\d)(?<!\d{3})(?:″|(?<!(?:^|\D)["“][^"”]*)["”](?!\w))/g, ' inch '],
]

/** Flite would leave these out. */
const SIGNS: [RegExp, string][] = [
  [/(?<=\d\.\d+|,\d{3})(?=[a-z])(?!th)/gi, ' '],
  [/[µμ](?=[a-z])/gi, ' micro '],
  [/[\u03a9\u2126]/g, ' ohms'],
  [/π/g, ' pi '],
  [/°|(?<=\d)[º˚]/g, ' degrees '],
  [/§+/g, ' section '],
  [/×|(?<=\d)\*(?=\d)/g, ' times '],
  [/÷/g, ' divided by '],
  [/±/g, ' plus or minus '],
  [/(?<!-)\+(?!-)/g, ' plus '],
  [/−/g, ' minus '],
  [/≥|>=/g, ' at least '],
  [/≤|<=/g, ' at most '],
  [/≠|!=/g, ' is not '],
  [/(?<![=:])==?(?![=>])/g, ' equals '],
  // "p < 0.05" compares, "File > Print" doesn't.
  [/<(?= ?[\d.])/g, ' less than '],
  [/(?<![-#])>(?= ?[\d.])/g, ' more than '],
  [/[~≈](?= ?\d)/g, ' about '],
  [/@/g, ' at '],
  [/&/g, ' and '],
  [/(?<=\w)\.(?=[a-z]{2})/g, ' dot '],
  // It would say these in one with the name.
  [/\bMr\b\.?/g, 'mister'],
  [/\bMrs\b\.?/g, 'missus'],
  [/\bMs\b\.?/g, 'miz'],
  // It would take them for a state and a rank.
  [/(?<=\p{Lu}[\p{L}\d]* )Co(?![-\w])\.?/gu, 'company'],
  [/\bGen(?= [XYZ]\b)/g, 'jen'],
  [/(?<=\d )%/g, 'percent'],
]

/** It would say these as words. */
const SPELLED = new RegExp(
  `\\b(${'ACLU AI AOL API AWS BA CEO CIA COO DIY DOJ DUI EPA EU EV FAA FAQ FDA FYI GMO GOP IBS ICU ID IMF IP IPO IQ IRS IT IUD IVF LA MA MIT MRI NYC NYU OS RNA SEO SOS STI SUV TSA UAE UCLA UFO UI UN UPS URL US USC USDA USPS UV UX VA VIP WHO'.replaceAll(' ', '|')})(s?)\\b(?!\\$)`,
  'g',
)

const CURRENCIES: Record<string, string> = {
  $: 'dollars',
  '£': 'pounds',
  '€': 'euros',
  '¥': 'yen',
  '₹': 'rupees',
  '₩': 'won',
  '¢': 'cents',
}
const SCALES: Record<string, string> = {
  k: 'thousand',
  m: 'million',
  b: 'billion',
  bn: 'billion',
  tn: 'trillion',
}
const UNITS: Record<string, string> = {
  μg: 'micrograms',
  μm: 'micrometers',
  mg: 'milligrams',
  kg: 'kilograms',
  mm: 'millimeters',
  cm: 'centimeters',
  km: 'kilometers',
  ml: 'milliliters',
  ft: 'feet',
  lb: 'pounds',
  lbs: 'pounds',
  oz: 'ounces',
  tsp: 'teaspoons',
  tbsp: 'tablespoons',
}

/** Parts what is said in several words, until the line is parted at its own spaces. */
const INNER_SPACE = '\u00a0'

/** What Flite has to be given for each word of a line: empty where it can say nothing. */
export function sayLine(words: string[]): string[] {
  const numbers = replaceAll(writeFractions(spellAbbreviations(words.join(' '))), NUMBERS)
  return replaceAll(sayUnits(sayMoney(numbers)), SIGNS)
    .split(' ')
    .map(toAscii)
}

/** In a heading all letters may be large. Its "A" alone would be that of "a word". */
const spellAbbreviations = (line: string): string =>
  (line.match(/\p{Ll}/gu)?.length ?? 0) < (line.match(/\p{Lu}/gu)?.length ?? 0)
    ? line
    : line.replace(SPELLED, (word, letters, ending, at) =>
        // As many texts begin.
        at < 2 && /^(IT|WHO)$/.test(word)
          ? word
          : [...letters].map((it) => (it === 'A' ? 'ay' : it)).join(INNER_SPACE) + (ending && "'s"),
      )

/** "1½" and "1¹/₂" are one and a half, not eleven halves. */
const writeFractions = (line: string) =>
  line.replace(
    /(\d?)([¼-¾⅐-⅞]|[⁰¹²³⁴-⁹]+[/⁄][₀-₉\d]+)/g,
    (_, whole, fraction) =>
      (whole && whole + INNER_SPACE) + fraction.normalize('NFKD').replace('⁄', '/'),
  )

const replaceAll = (line: string, table: [RegExp, string][]) =>
  table.reduce(
    (text, [signs, said]) => text.replace(signs, said.replaceAll(' ', INNER_SPACE)),
    line,
  )

/** "£3 million" and "£3m" are three million pounds, "$5-10" are five to ten dollars. */
const sayMoney = (line: string) =>
  line
    .replace(
      /(\p{Sc})([\d.,]*\d)(\u00a0to\u00a0[\d.,]*\d)?(?:([ -]?)(k|m|bn?|tn|thousand|million|billion|trillion)\b)?/giu,
      (_, sign, sum, range = '', gap, scale) => {
        const name = CURRENCIES[sign] ?? ''
        if (scale) {
          return `${sum}${range}${gap === ' ' ? gap : INNER_SPACE}${SCALES[scale.toLowerCase()] ?? scale}${INNER_SPACE}${name}`
        }
        const [, whole, cents] = /^(.+)\.(\d\d)$/.exec(range ? '' : sum) ?? [sum, sum + range, '']
        return [whole, whole === '1' ? name.replace(/s$/, '') : name, cents === '00' ? '' : cents]
          .filter(Boolean)
          .join(INNER_SPACE)
      },
    )
    .replace(/(?<=\d ?)\p{Sc}/gu, (sign) => INNER_SPACE + (CURRENCIES[sign] ?? ''))

const sayUnits = (line: string) =>
  line
    .replaceAll('µ', 'μ')
    .replace(
      /(?<=([^ ]*\d)[\s-]?)([a-zμ]{2,4})\b(?:\.(?= [a-z\d]))?/gi,
      (written, number, unit) => {
        const name = UNITS[unit.toLowerCase()]
        return name
          ? INNER_SPACE + (/^\W*(1|\d\/\d+)$/.test(number) ? name.replace(/s$/, '') : name)
          : written
      },
    )

function toAscii(word: string): string {
  const text = deburr(word.normalize('NFKD'))
    .replace(/[‘’]/g, "'")
    .replace(/[—–]$/, ',')
    .replace(/[–‐‑]/g, '-')
    .replace(/⁄/g, '/')
    .replace(/_|(?<=\d)[^\w .,;:!?'$%&/+=@-]+(?=\d)/g, ' ')
    .replace(/[^\w .,;:!?'$%&/+=@-]|[.,;:!?]+(?= )/g, '')
    .replace(/ +(?=[ ,;:!?]|\.$)/g, '')
    .trim()
  return /\w/.test(text) ? text : ''
}
