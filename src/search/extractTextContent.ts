import { Parser } from 'htmlparser2'
import { delay } from '#/foundations/delay'
import { UNREAD_TAGS } from '#/foundations/text/unreadTags'
import { VOWEL_MARKS } from '#/foundations/text/vowelMarks'
import { fromPlainLetters, toPlainLetters } from '#/search/plainLetters'
import { joinLetters, separateLetters } from '#/search/separateLetters'

/** Small enough to be cleaned between two frames. */
const SLICE_LENGTH = 250_000
const MAX_SLICES = 100
const PAUSE_PER_SLICE_MS = 25

/** These stand inside a word or a sentence; any other element ends it. */
const INLINE_TAG =
  /^<\/?(a|abbr|b|bdi|bdo|cite|code|del|dfn|em|font|i|ins|kbd|mark|q|rb|ruby|s|samp|small|span|strong|sub|sup|time|u|var|wbr)\b/i

/** Stand for the edges of links and raised signs until it is known which of these hold the number of a note. */
const [LINK, RAISED] = ['\ufdd0', '\ufdd1']
const EDGES: Record<string, string> = { a: LINK, sup: RAISED }
/** Of scripts that have blanks. In the others a linked number stands between words, as in "第3章". */
const LETTERS = '\\p{Lu}\\p{Ll}\\u0590-\\u0dff'
/**
 * It is linked, or raised behind a longer word than in "km²". In the index it would be a part of the word, and no
 * phrase would go on there.
 */
const NOTE_NUMBER = new RegExp(
  `(?<=[${LETTERS}\\d]${LINK}?)(?:${RAISED}?${LINK}${RAISED}?\\[?\\d{1,3}\\]?${RAISED}?${LINK}${RAISED}?)+` +
    `|(?<=[${LETTERS}]{4}${LINK}?)${RAISED}\\d{1,3}${RAISED}`,
  'gu',
)

/** Of a verse, a note or an author's address, right before its first word. "14C" is a word. */
const MARK_OF_BLOCK = new RegExp(
  `(?<![${LETTERS}\\d${LINK}${RAISED}])[${LINK}${RAISED}]+(?:\\d{1,3}|[a-z])[${LINK}${RAISED}]+(?=[${LETTERS}]{3})`,
  'gu',
)

const VOWELS = new RegExp(`[${VOWEL_MARKS}]`, 'g')

/** Soft hyphens, and what allows or forbids a line to end there. */
const UNSEEN = /[\u00ad\u200b\u2060]/g
/**
 * Joined letters, wide and narrow ones, those that posts take for bold and italics, and the parts of Chinese signs that
 * PDFs write for whole ones.
 */
const STYLED =
  /[\u2e80-\u2fdf\ufb00-\ufb06\uff01-\uff9f\u{1d400}-\u{1d7ff}]|(?=[\u2102-\u2134])\p{L}/gu

/**
 * A text as somebody would type it. Old books and PDFs join letters, such as those of "ﬁ", and names of
 * files may take them apart; the index would take unseen characters for the end of a word, and vowel marks too.
 */
export const toTypedText = (text: string): string =>
  text
    .replace(UNSEEN, '')
    .replace(STYLED, (letter) => letter.normalize('NFKC'))
    .normalize()
    .replace(VOWELS, '')

export const toIndexedText = (text: string): string =>
  separateLetters(toPlainLetters(toTypedText(text)))

/** As it is shown. */
export const fromIndexedText = (text: string): string => fromPlainLetters(joinLetters(text))

/** The words of a page. Lets the screen draw in between. */
export async function extractTextContent(html: string): Promise<string> {
  const texts: string[] = []
  const end = Math.min(html.length, MAX_SLICES * SLICE_LENGTH)
  for (let start = 0; start < end; start += SLICE_LENGTH) {
    if (start > 0) {
      await delay(PAUSE_PER_SLICE_MS)
    }
    texts.push(stripMarkup(html.slice(start, start + SLICE_LENGTH)))
  }
  return texts.join('').trim()
}

function stripMarkup(html: string): string {
  let text = html
  for (const tag of UNREAD_TAGS) {
    text = replaceSpans(text, new RegExp(`<${tag}\\b`, 'gi'), new RegExp(`</${tag}>`, 'gi'))
  }
  text = replaceSpans(text, /<!--/g, /-->/g)
  text = replaceSpans(text, /</g, />/g, (tag) => {
    const name = tag.match(INLINE_TAG)?.[1]
    return name ? (EDGES[name.toLowerCase()] ?? '') : ' '
  })
  const words = decodeEntities(text)
    .replace(NOTE_NUMBER, '')
    .replace(MARK_OF_BLOCK, '$& ')
    .replace(/[\ufdd0\ufdd1]/g, '')
  return toIndexedText(words).replace(/\s+/g, ' ')
}

function decodeEntities(text: string): string {
  const pieces: string[] = []
  new Parser({ ontext: (piece) => pieces.push(piece) }).end(text.replaceAll('<', '&lt;'))
  return pieces.join('')
}

/**
 * Replaces each span from a start to the next end; one without an end stays. A single expression for
 * both would search to the end of the page again for every start that has none.
 */
function replaceSpans(
  text: string,
  start: RegExp,
  end: RegExp,
  getReplacement: (span: string) => string = () => '',
): string {
  const kept: string[] = []
  let position = 0
  for (const { index, 0: opening } of text.matchAll(start)) {
    if (index < position) {
      continue
    }
    end.lastIndex = index + opening.length
    if (!end.test(text)) {
      break
    }
    kept.push(text.slice(position, index), getReplacement(text.slice(index, end.lastIndex)))
    position = end.lastIndex
  }
  kept.push(text.slice(position))
  return kept.join('')
}
