import { sortBy, uniq } from 'lodash-es'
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
/** To these, Korean ties what other languages put into words of their own. */
const KOREAN_WORD = /[\uac00-\ud7af]$/
/** To these, Hebrew and Arabic tie their article, "and" and some prepositions. */
const TIED_WORDS: [RegExp, string[]][] = [
  [/^(?:[א-ת]\p{M}*){2}/u, 'ה ו ב כ ל מ ש וה וב וכ ול ומ וש שה שב מה של כשה'.split(' ')],
  [/^(?!ال)(?:[ء-ي]\p{M}*){3}/u, 'ال و ف ب ك ل لل وال فال بال كال ولل وب ول'.split(' ')],
]
/** Persian books set these apart by a half-space, which the index takes for a blank, and many people type none. */
const HALF_SPACE = '\u200c'
const PLACE_OF_HALF_SPACE =
  /(?<=^ن?م[یي])(?=\p{L}{2})|(?<=\p{L}{2})(?=(?:ها\p{L}{0,4}|تر(?:[یي]ن)?)$)/u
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
  const words = [...new Set(terms)].filter(
    (term) => (term.length >= SHORTEST_TERM && IN_INDEX.test(term)) || WORD_SIGN.test(term),
  )
  if (words.length === 0) {
    return []
  }
  const phrase = quote(terms.join(' '))
  // The longest tell most.
  const tellingWords =
    words.length > MOST_TERMS ? sortBy(words, 'length').slice(-MOST_TERMS) : words
  return [...new Set([phrase, `${phrase}*`, tellingWords.map(findWord).join(' AND ')])]
}

function findWord(term: string): string {
  const tied = TIED_WORDS.find(([word]) => word.test(term))?.[1] ?? []
  const spellings = uniq([
    ...['', ...tied].map((it) => it + term),
    term.replace(PLACE_OF_HALF_SPACE, ' '),
    term.replaceAll(HALF_SPACE, ''),
  ])
  return spellings.length > 1
    ? `(${spellings.map(quote).join(' OR ')})`
    : quote(term) + (KOREAN_WORD.test(term) ? '*' : '')
}

const quote = (term: string) => `"${toIndexedText(term)}"`
