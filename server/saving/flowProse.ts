import { sumBy } from 'lodash-es'
import { measureText, type Size } from './measureText'
import { renameElement } from './renameElement'
import { hasGap } from './textToPage'
import { CHORD } from './writeChords'

/** What a phone shows of such a line, and some more. */
const LONG_LINE = /.{56}/
const SHORTEST = 500
/** Of all that a page tells in sentences: manuals have examples among their own. Menus count for nothing. */
const MAIN_SHARE = 0.8
const SENTENCE_END = /\p{L}[.!?]["'”)]*(?=\s)/gu
/** Programs have fewer, also among the lines of a letter. */
const WORD = /^["'([“]*\p{L}[\p{L}\p{M}'’-]*[.,:;!?)\]"'”]*$/u
const LEAST_WORDS = 0.8
const LEAST_WORDS_OF_LINES = 0.55
/** Of a line that another follows in the same paragraph; before a long word it may end early. */
const SHORTEST_FULL_LINE = 40
const LONGEST_WORD = 12
/** Of an entry, or of a quoted letter. */
const LINE_START = /^(?:[-*•>|#[]|\(?[\da-z]{1,3}[.)]\s)/i
/** Of who speaks, or of a field. Within a sentence it may be any word, unless the line above has one, too. */
const NAME = "\\p{Lu}[\\p{L}.'’-]*( \\p{Lu}[\\p{L}.'’-]*){0,2}:\\s"
const NAME_BELOW = new RegExp(`(^${NAME}.*|[^\\p{L}\\p{N},;])\\n\\s*${NAME}`, 'u')
const CAPITAL = /^\s*["'“(]*(\p{Lu}\p{Ll}|[AIO]\b)/u
/** Within a poem's lines, in languages that have them for names only. */
const MOST_CAPITALS = 0.2
/** What belongs to a line stands further in below it. */
const PROGRAM = /^([ \t]*)\S.*[:{(][ \t]*\n\1[ \t]+\S/m
const BRACKET_LINE = /^[ \t]*[()[\]{}]+[,;]?[ \t]*$/m
const RULE = /^\s*[-_=*~]{9,}\s*$/
const INDENT = 8
const QUOTED = /^[> ]*>/gm
/** Archives have further boxes for what belongs to it. A manual has one for each of its parts. */
const LETTER = /^From: .+\n\s*(To|Cc|Subject|Date): /m

/**
 * Old texts of the net, such as bills, letters to a list and scripts of films, are written as on a typewriter. In
 * paragraphs they fit a phone; tables and programs among them stay as they are.
 */
export function flowProse(page: Element): void {
  // Programs that write manuals have a class for code.
  const boxes = [...page.querySelectorAll('pre:not([class], :has(code, samp, table))')]
  const sizes = boxes.length > 0 ? measureText(page) : new Map<Element, Size>()
  const getProse = (it: Element) => sizes.get(it)?.prose ?? 0
  const unseen = page.querySelectorAll('script, style, noscript')
  const prose = getProse(page) - sumBy([...unseen], getProse)
  const isMain = (length: number) => length > prose * MAIN_SHARE
  const isArchive = isMain(sumBy(boxes, getProse))
  for (const box of boxes) {
    const paragraphs = [...box.querySelectorAll('p')].map((it) => it.textContent)
    const isColoured = paragraphs.length === 0 && [...box.querySelectorAll('span')].some(isCode)
    const words = paragraphs.join('\n\n') || box.textContent!.replace(QUOTED, '')
    const isText = isMain(getProse(box)) || (isArchive && LETTER.test(box.textContent!))
    if (isText && !isColoured && isLongProse(words)) {
      const text = renameElement(box, 'div')
      if (paragraphs.length === 0) {
        text.innerHTML = writeParagraphs(text.innerHTML)
      }
    }
  }
}

/** Archives colour only what a letter quotes. */
const isCode = (part: Element): boolean => !part.textContent!.trimStart().startsWith('>')

const isLongProse = (text: string): boolean => text.length > SHORTEST && isProse(text)

export const isProse = (text: string): boolean =>
  LONG_LINE.test(text) &&
  !BRACKET_LINE.test(text) &&
  getShareOfWords(text) > LEAST_WORDS &&
  (text.match(SENTENCE_END)?.length ?? 0) > text.length / 1000

/** How many of its pieces are words. */
function getShareOfWords(text: string): number {
  const pieces = text.split(/\s+/).filter(Boolean)
  return pieces.filter((it) => WORD.test(it)).length / pieces.length
}

const writeParagraphs = (html: string): string =>
  html
    .replace(/<!--.*?-->|<title\b.*?<\/title>/gis, '')
    // Lines end beside the marks of bold words, not within them.
    .replace(/(?<!\s)(\s+)((?:<\/\w+>)+)/g, '$2$1')
    .replace(/((?:<\w[^<>]*>)+)(\s*\n)/g, '$2$1')
    .split(/\n(?:[ \t]*\n)+/)
    .map(writeBlock)
    .join('')

function writeBlock(html: string): string {
  const lines = html.split('\n').filter((it) => it.trim())
  const texts = lines.map(readLine)
  if (texts.every((it) => RULE.test(it))) {
    return lines.length > 0 ? '<hr>' : ''
  }
  const isProgram =
    lines.length > 1 &&
    (getShareOfWords(texts.join(' ')) < LEAST_WORDS_OF_LINES || PROGRAM.test(texts.join('\n')))
  if (isProgram || texts.some(hasGap)) {
    return `<pre>${html}</pre>`
  }
  const isPoem = isVerse(texts)
  const width = Math.max(...texts.map((it) => it.trim().length))
  const written = lines.map((line, at) => {
    const [text, next] = [texts[at]!, texts[at + 1]]
    const end = !isPoem && next && runsOn(text, next, width) ? ' ' : '<br>'
    return line.trim() + (next === undefined ? '' : end)
  })
  return `<p>${written.join('')}</p>`
}

/** Its lines begin with capitals, but for one that runs over. Where nouns have them, too, not all of them are full. */
function isVerse(lines: string[]): boolean {
  const getShareOfCapitals = (words: string[]) =>
    words.filter((it) => CAPITAL.test(it)).length / words.length
  const words = lines.map((it) => it.trim().split(/\s+/))
  const width = Math.max(...lines.map((it) => it.trim().length))
  const hasRoom = (line: string, next: string[] | undefined) =>
    next !== undefined && line.trim().length + next[0]!.length < width
  return (
    lines.length > 2 &&
    getShareOfCapitals(lines) > 0.7 &&
    (getShareOfCapitals(words.flatMap((it) => it.slice(1))) < MOST_CAPITALS ||
      lines.some((line, at) => hasRoom(line, words[at + 1])))
  )
}

const readLine = (html: string): string =>
  html.replace(/<[^<>]*>/g, '').replace(/&#?\w+;/g, (it) => (it === '&gt;' ? '>' : '"'))

function runsOn(line: string, next: string, width: number): boolean {
  const { length } = line.trim()
  return (
    length >= Math.max(SHORTEST_FULL_LINE, width - LONGEST_WORD) &&
    Math.abs(line.search(/\S/) - next.search(/\S/)) <= INDENT &&
    !LINE_START.test(next.trim()) &&
    !CHORD.test(next.trim()) &&
    !NAME_BELOW.test(`${line.trim()}\n${next}`)
  )
}
