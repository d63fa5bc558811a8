import { parseLikeBrowser } from '../content/contentDom'
import { sanitiseBookText } from '../content/sanitiseContent'
import { SECONDS_PER_FRAME } from './mp3Frames'
import { spokenParagraphsOf } from './spokenParagraphs'
import { timeLine } from './timeLine'

/** `[start, textPos, word, paraTextPos, paraIndex]`, with `start` in seconds. */
export type SpokenWord = [number, number, string, number, number]

/** How a text will be read, before any of it is spoken. */
export interface SpeechPlan {
  /** The sentences, each with its length. */
  lines: { text: string; frames: number }[]
  /** In seconds, by the number of the paragraph. */
  paragraphStarts: number[]
  /** A list of `SpokenWord` as JSON, since it is only ever passed on. */
  wordTable: string
}

interface Word {
  text: string
  index: number
}

const MOST_WORDS_IN_LINE = 40
/** Keeps a line of addresses or figures from taking minutes. */
const MOST_SIGNS_IN_LINE = 300

export function planSpeech(html: string): SpeechPlan {
  const lines: SpeechPlan['lines'] = []
  const paragraphStarts: number[] = []
  const table: SpokenWord[] = []
  let framesBefore = 0
  let textBefore = 0
  const toSeconds = (inLine: number) =>
    Math.round((framesBefore * SECONDS_PER_FRAME + inLine) * 1000) / 1000

  spokenParagraphsOf(parseLikeBrowser(sanitiseBookText(html))).forEach((paragraph, paraIndex) => {
    for (const words of sentencesOf(wordsOf(leaveOutDrawn(paragraph)))) {
      const text = words.map((word) => word.text).join(' ')
      const { starts, frames } = timeLine(text)
      paragraphStarts[paraIndex] ??= toSeconds(starts[0]!)
      words.forEach((word, position) => {
        // To the apps a lone "e" marks an end, but in Italian and Portuguese it is a word.
        const shown = word.text === 'e' ? 'E' : word.text
        const start = toSeconds(starts[position]!)
        table.push([start, textBefore + word.index, shown, word.index, paraIndex])
      })
      lines.push({ text, frames })
      framesBefore += frames
    }
    // Of one without a word the next begins there.
    paragraphStarts[paraIndex] ??= toSeconds(0)
    textBefore += paragraph.length
  })
  return { lines, paragraphStarts, wordTable: JSON.stringify(table) }
}

/** Dots that lead to a page's number, blanks of a form and rules such as "=====" say nothing, and take no time. */
const leaveOutDrawn = (text: string): string =>
  text.replace(/([^\p{L}\p{N}\s])(?:\s?\1){4,}/gu, (signs) => ' '.repeat(signs.length))

const WITHOUT_SPACES =
  /[\p{sc=Han}\p{sc=Hira}\p{sc=Kana}\p{sc=Thai}\p{sc=Lao}\p{sc=Khmer}\p{sc=Mymr}]/u
const segmenter = new Intl.Segmenter('und', { granularity: 'word' })

function wordsOf(paragraph: string): Word[] {
  const words: Word[] = []
  for (const { 0: text, index } of paragraph.matchAll(/[^\s—]{1,60}—?|—/gu)) {
    if (!WITHOUT_SPACES.test(text)) {
      words.push({ text, index })
      continue
    }
    for (const part of segmenter.segment(text)) {
      if (part.isWordLike || part.index === 0) {
        words.push({ text: part.segment, index: index + part.index })
      } else {
        words.at(-1)!.text += part.segment
      }
    }
  }
  return words
}

const SENTENCE_END = /[.!?…。！？؟।]["'”’»«“)\]」』]*$/
const ABBREVIATION =
  /^\P{L}*((\p{L}\.)+|(Mrs?|Ms|MM|Dra?|Prof|Sra?|St|Sen|Rep|Gov|Rev|Gen|Col|Capt|Lt|Sgt|EE|Nr|No|vs)\.)$/u
/** As in "3. Mai", or "Jan. 5" and "pp. 12". */
const BESIDE_NUMBER = /^\d{1,2}\. |^\P{L}*\p{L}{1,4}\. \d/u

function* sentencesOf(words: Word[]): Generator<Word[]> {
  let first = 0
  for (const [position, { text, index }] of words.entries()) {
    const next = words[position + 1]
    const count = position + 1 - first
    if (
      !next ||
      (SENTENCE_END.test(text) &&
        !ABBREVIATION.test(text) &&
        !BESIDE_NUMBER.test(`${text} ${next.text}`) &&
        !/^\p{Ll}/u.test(next.text)) ||
      // A long sentence is cut at a comma where it has one.
      (count >= MOST_WORDS_IN_LINE / 2 && /[,;:]$/.test(text)) ||
      count >= MOST_WORDS_IN_LINE ||
      index - words[first]!.index >= MOST_SIGNS_IN_LINE
    ) {
      yield words.slice(first, position + 1)
      first = position + 1
    }
  }
}
