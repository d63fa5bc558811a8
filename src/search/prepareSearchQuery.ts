import { range, sortBy, uniq } from 'lodash-es'
import { joinLastNasal } from '#/foundations/text/lookalikes'
import { toIndexedText, toTypedText } from '#/search/extractTextContent'

const TYPOGRAPHIC_QUOTES = /[“”«»]/g
const QUOTED_PHRASE_OR_WORD = /"([^"]+)"|[^\s"]+/g
/** Pasted along with a text, a NUL would end the search inside its quotes. */
const CONTROL_CHARACTERS = /\p{Cc}/gu
/** A shorter one tells something only beside others, as in "Vitamin C" and "Part 2". */
const SHORTEST_TERM = 2
/** A single Chinese or Korean one is a word already. */
const WORD_SIGN = /[\u3400-\u9fff\uac00-\ud7af]/
/** Where a word has to be there, dashes and pictures would find nothing. */
const IN_INDEX = /[\p{L}\p{N}%$#@]/u
/** To its words, and to foreign ones, this language ties what others put into words of their own. */
const KOREAN = /[\uac00-\ud7af]/
/** To these, Hebrew and Arabic tie their article, "and" and some prepositions. */
const TIED_WORDS: [RegExp, string[]][] = [
  [/^(?:[א-ת]\p{M}*){2}/u, 'ה ו ב כ ל מ ש וה וב וכ ול ומ וש שה שב מה של כשה'.split(' ')],
  [/^(?!ال)(?:[ء-ي]\p{M}*){3}/u, 'ال و ف ب ك ل لل وال فال بال كال ولل وب ول'.split(' ')],
]
/** Persian books set these apart by a half-space, which the index takes for a blank, and many people type none. */
const HALF_SPACE = '\u200c'
const PLACE_OF_HALF_SPACE =
  /(?<=^ن?م[یي])(?=\p{L}{2})|(?<=\p{L}{2})(?=(?:ها\p{L}{0,4}|تر(?:[یي]ن)?)$)/u
/**
 * Many people leave out signs that the index takes for blanks, as in "e-mail", "Wi-Fi", "self-taught", "don’t", "Ph.D.",
 * "Covid-19" and "10,000", or the blank of "10 km".
 */
const PLACE_OF_SIGN = new RegExp(
  [
    ['e', 'mail|book|bike|reader|commerce|learning|sport|scooter'],
    ['t', 'shirt'],
    // As in "O'Brien".
    ['o', '(?!.*\\d)[^aeiou\\d]\\p{L}{3,}'],
    ['x', 'ray'],
    ['wi|hi|lo|sci', 'fi$'],
    ['co', 'work|found|author|op|pilot'],
    ['non|self|anti|multi|semi', '\\p{L}{4}'],
    ['(?:do|does|did|is|are|was|were|has|have|had|ca|wo|would|could|should)n', 't$'],
    ['ph', 'd$'],
    ['\\p{L}{2,}', '\\d+$'],
    ['\\d[\\d.,]*', '\\p{L}+$'],
    ['\\d+', '(?:\\d{3})+$'],
    // As in "ארה״ב".
    ['[א-ת]{2,6}', '[א-ת]$'],
  ]
    .map(([start, end]) => `(?<=^(?:${start}))(?=${end})`)
    .join('|'),
  'gu',
)
/** Many texts put points between them, as in "U.S." and "J.K.". */
const INITIALS = /^(?:usa?|uk|eu|un|[b-df-hj-np-tv-xz]{2,3})$/
/** Who types such signs also finds the texts that leave them out. */
const SIGN_IN_WORD = /(?<=\p{L})[-.'’](?=\p{L})|(?<=\d)[,.](?=\d{3}(?!\d))/gu
/** The index keeps these, as in "#harbour", "@ann", "#318" and "$837", and most people search without them. */
const SIGNS_BEFORE: [RegExp, string[]][] = [
  [/^\p{L}/u, ['#', '@']],
  [/^\d/, ['#', '$']],
]
/** Korean parts its compounds or not, as one likes, and Persian books do so by a half-space. */
const COMPOUND = /^(?:[\uac00-\ud7af]{4,8}|[آ-ی]{6,12})$/
/**
 * They stand in every text, and thousands of times in a long book, which would take the index a minute. Beside others they
 * need not be there, and alone they are looked for everywhere but in the texts.
 */
const EVERYDAY = new Set('the of and to in der und de le et les que el en il het een'.split(' '))
/** Of too many words. */
const BEGINNING = /^[a-z]{2}$/
const outsideTexts = (search: string) => `{url title author tags notes summary} : (${search})`

/** Somebody may paste a whole passage. The index would need minutes for all of its words. */
const MOST_TERMS = 10

/**
 * The searches that a typed text stands for, the closest first: its words as one phrase, that phrase
 * with more to come, and all of its words anywhere. Every word is quoted, so nothing typed is read as
 * an operator.
 */
export function prepareSearchQuery(text: string): string[] {
  const terms = [
    ...toTypedText(text)
      .toLowerCase()
      .replace(CONTROL_CHARACTERS, ' ')
      .replace(TYPOGRAPHIC_QUOTES, '"')
      .matchAll(QUOTED_PHRASE_OR_WORD),
  ]
    .map(([word, phrase]) => (phrase ?? word).trim())
    .filter(Boolean)
  const words = findAllWords(terms)
  if (!words) {
    return []
  }
  const typed = terms.join(' ')
  const joined = KOREAN.test(typed) ? typed.replaceAll(' ', '') : typed
  const withMore = uniq([typed, joinLastNasal(typed), joined]).map((it) => `${quote(it)}*`)
  const longer = withMore.join(' OR ')
  const isEveryday = typed.split(' ').every((word) => EVERYDAY.has(word))
  return isEveryday
    ? uniq([quote(typed), longer, words]).map(outsideTexts)
    : uniq([quote(typed), BEGINNING.test(typed) ? outsideTexts(longer) : longer, words])
}

/** Empty if none of them tells anything. */
function findAllWords(terms: string[]): string {
  const mayGoOn = KOREAN.test(terms.join())
  const words = uniq(terms).filter(
    (term) => (term.length >= SHORTEST_TERM && IN_INDEX.test(term)) || WORD_SIGN.test(term),
  )
  const rare = words.filter((word) => !EVERYDAY.has(word))
  const wanted = rare.length > 0 ? rare : words
  // The longest tell most.
  const tellingWords =
    wanted.length > MOST_TERMS ? sortBy(wanted, 'length').slice(-MOST_TERMS) : wanted
  return tellingWords
    .map((word) => findWord(word, mayGoOn, joinUnit(terms, terms.indexOf(word))))
    .join(' AND ')
}

/** Others write "5km" and "PS5". */
const joinUnit = (terms: string[], index: number): string[] =>
  [terms.slice(index - 1, index + 1), terms.slice(index, index + 2)]
    .filter((pair) => /^(?:\d[\d.,]* \p{L}{1,4}|\p{L}{1,3} \d+)$/u.test(pair.join(' ')))
    .map((pair) => pair.join(''))

function findWord(term: string, mayGoOn: boolean, joined: string[]): string {
  const tied = TIED_WORDS.find(([word]) => word.test(term))?.[1] ?? []
  const signs = SIGNS_BEFORE.find(([word]) => word.test(term))?.[1] ?? []
  const spellings = uniq([
    ...['', ...tied].map((it) => it + term).flatMap((it) => [it, it.replace(PLACE_OF_SIGN, ' ')]),
    ...partCompound(term),
    term.replace(PLACE_OF_HALF_SPACE, ' '),
    term.replaceAll(HALF_SPACE, ''),
    INITIALS.test(term) ? [...term].join(' ') : term,
    term.replace(SIGN_IN_WORD, ''),
    ...joined,
    ...signs.flatMap((it) => [it + term, it + term.replace(PLACE_OF_SIGN, ' ')]),
    /^\d/.test(term) ? `${term}%` : term,
  ])
  const searches = spellings.map((it) => quote(it) + (mayGoOn ? '*' : ''))
  return searches.length > 1 ? `(${searches.join(' OR ')})` : searches[0]!
}

const partCompound = (term: string): string[] =>
  COMPOUND.test(term)
    ? range(2, term.length - 1).map((place) => `${term.slice(0, place)} ${term.slice(place)}`)
    : []

const quote = (term: string) => `"${toIndexedText(term)}"`
