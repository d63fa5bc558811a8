import { memoize, range, takeWhile } from 'lodash-es'
import { blocksOf, parseFragment } from '../content/contentDom'
import type { TemplateFilter } from '../export/fillTemplate'

/** The filters with which a prompt picks, from a text of any length, what a model can take in. */

/** Near enough for the tokenisers of common models. */
const BYTES_A_TOKEN = 4
/** Small local models take in about twice as much. */
export const MOST_TOKENS = 4000
const MOST_TOKENS_OF_A_SENTENCE = 150
const SHORTEST_PASSAGE = 40
const LONGEST_PASSAGE = 1200

const countTokens = (text: unknown) => Math.ceil(Buffer.byteLength(asText(text)) / BYTES_A_TOKEN)

export const textFilters: Record<string, TemplateFilter> = {
  num_tokens: countTokens,
  count_tokens: countTokens,
  central_sentences: (text, { limit = 60 } = {} as never) =>
    mostCentral(shortSentencesOf(asText(text)), limit),
  central_paragraphs: (html, { limit = 5 } = {} as never) =>
    mostCentral(passagesOf(asText(html)), limit),
  lexical_search: (text, options) => lexicalSearch(asText(text), options),
  document_range: (text, start = 0 as never, end = 100 as never) => {
    const whole = asText(text)
    const at = (percentage: number) => Math.round((whole.length * Math.max(0, percentage)) / 100)
    return whole.slice(at(start), at(end))
  },
}

function asText(value: unknown): string {
  return Array.isArray(value) ? value.join('\n') : String(value ?? '')
}

export function sentencesOf(text: string): string[] {
  return text
    .split(/\n+|(?<=[.!?؟…]["'”’»)]?)\s+(?!\p{Ll})|(?<=[。！？])/u)
    .map((sentence) => sentence.trim())
    .filter(Boolean)
}

/** Thai has no marks between sentences, nor have many transcripts: what is long comes in parts, cut at blanks. */
const shortSentencesOf = (text: string): string[] =>
  sentencesOf(text).flatMap((sentence) => {
    const parts = Math.ceil(countTokens(sentence) / MOST_TOKENS_OF_A_SENTENCE)
    const length = Math.ceil(sentence.length / parts)
    return parts === 1
      ? sentence
      : sentence.match(new RegExp(`\\S.{0,${length}}(?!\\S)|\\S.{0,${length}}`, 'gu'))!
  })

/** Long runs are slow to part, so they come in pieces. */
const UNSPACED_LETTERS = /[\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Myanmar}]{1,200}/gu
const segmenter = new Intl.Segmenter(undefined, { granularity: 'word' })

/**
 * Of the scripts without spaces, those in which a sign says something are taken sign by sign. "CO₂" is the same as "CO2".
 */
export const wordsOf = (text: string): string[] =>
  text
    .normalize('NFKC')
    .toLowerCase()
    .replace(UNSPACED_LETTERS, (run) =>
      Array.from(segmenter.segment(run), ({ segment }) => ` ${segment} `).join(''),
    )
    .match(/[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}]|[\p{L}\p{M}\p{N}]+/gu) ?? []

/** What nobody would call a passage, unless it holds paragraphs. */
const NO_PASSAGES = 'h1, h2, h3, h4, h5, h6, li, pre, dt, th, caption, figcaption'

/** Paragraphs word for word, so that a page finds them again; of a very long one its beginning. */
export function passagesOf(html: string): string[] {
  const root = parseFragment(html)
  for (const element of root.querySelectorAll(NO_PASSAGES)) {
    if (!element.querySelector('p')) {
      element.replaceChildren()
    }
  }
  return blocksOf(root)
    .map((text) => {
      const start = text.slice(0, LONGEST_PASSAGE)
      return start === text ? text : (start.match(/^.*[.!?。](?=\s)/s)?.[0] ?? start)
    })
    .filter((text) => text.length >= SHORTEST_PASSAGE)
}

const KOREAN = /\p{sc=Hangul}/u
const LONGEST_BEGINNING = 20

/** Stands behind a word that is meant whole. */
const END = ' '

/**
 * A word and its telling beginnings, the longest first: many languages tie endings to a word, and Korean ties to it
 * what others put into words of their own.
 */
function beginningsOf(word: string): string[] {
  const start = word.slice(0, LONGEST_BEGINNING)
  const shortest = Math.min(start.length, KOREAN.test(start) ? 2 : 5)
  return [word + END, ...range(start.length, shortest - 1).map((length) => start.slice(0, length))]
}

/** The words of each piece, and for a word a weight that is the higher the fewer pieces have it. */
function index(pieces: string[], readWords = wordsOf) {
  const words = pieces.map((piece) => new Set(readWords(piece)))
  const counts = new Map<string, number>()
  for (const word of words.flatMap((set) => [...set])) {
    counts.set(word, (counts.get(word) ?? 0) + 1)
  }
  const countOf = (word: string) => counts.get(word) ?? 0
  const rarityOf = (word: string) => Math.log((pieces.length + 1) / (countOf(word) + 0.5))
  return { words, countOf, rarityOf }
}

const sum = (values: number[]) => values.reduce((total, value) => total + value, 0)

const bestFirst = (scores: number[]): number[] =>
  [...scores.keys()].sort((a, b) => scores[b]! - scores[a]!)

/** The pieces that share most telling words with the others, in their order, as far as a model can take them in. */
function mostCentral(allPieces: string[], limit: number): string[] {
  const pieces = [...new Set(allPieces)]
  const { words, countOf, rarityOf } = index(pieces)
  const scores = words.map(
    (set) =>
      sum([...set].map((word) => Math.log(countOf(word)) * rarityOf(word) ** 2)) /
      Math.sqrt(set.size || 1),
  )
  let room = MOST_TOKENS
  const chosen = new Set(
    takeWhile(bestFirst(scores).slice(0, limit), (position) => {
      room -= countTokens(pieces[position])
      return room >= 0
    }),
  )
  return pieces.filter((_, position) => chosen.has(position))
}

interface SearchOptions {
  query?: unknown
  /** Else the best comes first. */
  document_order?: boolean
  tokens_before?: number
  tokens_after?: number
  limit?: number
}

/** The sentences that fit the query best, each with the sentences around it; none comes twice. */
function lexicalSearch(
  text: string,
  {
    query,
    document_order: isInOrder = false,
    tokens_before: before = 50,
    tokens_after: after = 50,
    limit = 5,
  }: SearchOptions = {},
): string[] {
  const sentences = shortSentencesOf(text)
  const terms = [...new Set(wordsOf(asText(query)))].map(beginningsOf)
  const wanted = new Set(terms.flat())
  const findWanted = memoize((word: string) =>
    beginningsOf(word).filter((start) => wanted.has(start)),
  )
  const { words, rarityOf } = index(sentences, (text) => wordsOf(text).flatMap(findWanted))
  // "Peter" comes before "Petersburg", but that before what has only the small words of a question.
  const weigh = (start: string) => rarityOf(start) * (start.endsWith(END) ? 1 : 0.9)
  const scores = words.map((set) =>
    sum(terms.flatMap((starts) => starts.find((start) => set.has(start)) ?? []).map(weigh)),
  )

  const taken = new Set<number>()
  const reach = (from: number, step: 1 | -1, tokens: number): number => {
    let end = from
    for (let rest = tokens; sentences[end + step] && !taken.has(end + step); end += step) {
      rest -= countTokens(sentences[end + step])
      if (rest < 0) {
        break
      }
    }
    return end
  }
  const found: [first: number, last: number][] = []
  for (const hit of bestFirst(scores)) {
    if (found.length >= limit || scores[hit] === 0) {
      break
    }
    if (!taken.has(hit)) {
      const [first, last] = [reach(hit, -1, before), reach(hit, 1, after)]
      found.push([first, last])
      for (let position = first; position <= last; position++) {
        taken.add(position)
      }
    }
  }
  if (isInOrder) {
    found.sort(([a], [b]) => a - b)
  }
  return found.map(([first, last]) => sentences.slice(first, last + 1).join(' '))
}
