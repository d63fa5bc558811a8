import { getDirection } from '#/foundations/text/getDirection'
import { TEXT_OFFSET_X } from '#/glintcards/canvas/constants'
import { OWN_ASTERISK } from '#/glintcards/ownAsterisks'

/** Breaks a highlight's Markdown into lines, and those into runs of one style. */

export interface HighlightTextBlock {
  startX: number
  endX: number
  /** After a line feed it begins with `LINE_BREAK`. */
  text: string
  lineNumber: number
  style: { bold?: boolean; italic?: boolean }
}

type Canvas = Pick<HTMLCanvasElement, 'getContext'>
type Measure = (text: string) => number

export const LINE_BREAK = '\r\n'
/** A longer run of letters is an address, or a script without spaces: it may break at each word, or else anywhere. */
const LONGEST_WORD = 24

// A label may hold brackets, as "[1]" does, and a highlight begin behind the first of them. An address may
// hold parentheses in pairs, as the names of encyclopedia pages do.
const LINK =
  /\[((?:[^[\]]|\[[^[\]]*\])*\]?)\]\((?:https?|ftp|mailto|tel):(?:[^\s()]|\([^\s()]*\))+\)/gi
// Behind a letter, "![" ends a sentence and begins a link, unless there is nothing in it.
const IMAGE = /(?:(^|[\s[])!\[((?:[^[\]]|\[[^[\]]*\])+)\]|!\[\])\([^()]*(?:\([^()]*\)[^()]*)*\)/g
/** Between paragraphs, its description is for who can't see it; in a line, a picture stands for letters. */
const IMAGE_ALONE = new RegExp(`^(?=!)${IMAGE.source}$`, 'gm')
/** Stands for an image until the blanks around it are gone, too. */
const WORDLESS_IMAGE = '\uE001'
const IMAGES_BEFORE_LINE = /^(?:\uE001\s*)+/gm
const IMAGE_IN_LINE = / *\uE001(?=[\s.,;:!?)]|$)|\uE001/g
const BOLD_ITALIC = /\*\*\*(\S.*?)\*\*\*/gs
const BOLD = /\*\*(\S.*?)\*\*/gs
const ITALIC = /\*(\S.*?)\*/gs

/** The space, ideographs, the long dash, and the commas of other scripts. */
const SEPARATOR =
  /([\u0312-\u0315\u0326]|[ \u4E00-\u9FCC\u2014\u{1144D}\u{1DA87}\u02BB\u02BD\u060C\u055D\u07F8\u1363\u1802\u1808\u2E32\u2E34\u2E41\u2E49\u3001\uFE10\uFE11\uFE50\uFE51\uFF0C\uFF64\u00B7\uA4FE\uA60D\uA6F5\u201A\uFF1B])/u

/** Without styles, for the search of the font size. */
export function scanForTextBlocks(
  canvas: Canvas,
  markdown: string,
  maxTextWidth: number,
  font: string,
): HighlightTextBlock[] {
  return scanForBlocks(removeMarks(markdown).text, maxTextWidth, measureIn(canvas, font))
}

/** The very same lines, cut where the style changes; so marks inside marks can't shift the text. */
export function scanAllHighlightTextBlocks(
  canvas: Canvas,
  markdown: string,
  maxTextWidth: number,
  font: string,
): HighlightTextBlock[] {
  const measure = measureIn(canvas, font)
  const { text, styles } = removeMarks(markdown)
  let position = 0
  return scanForBlocks(text, maxTextWidth, measure).flatMap((line) => {
    const runs: Pick<HighlightTextBlock, 'text' | 'style'>[] = []
    for (const character of line.text.match(/\r\n|./gs) ?? []) {
      const style = styles[position++]!
      const run = runs.at(-1)
      if (run && run.style.bold === style.bold && run.style.italic === style.italic) {
        run.text += character
      } else {
        runs.push({ text: character, style })
      }
    }
    let endX = line.startX
    return runs.map((run) => {
      const startX = endX
      endX += measure(run.text)
      return { ...run, startX, endX, lineNumber: line.lineNumber }
    })
  })
}

/** A paragraph runs in the direction of its first letter; one that has none, in that of the whole text. */
export function listDirections(blocks: HighlightTextBlock[]): ('ltr' | 'rtl')[] {
  const text = blocks.map((block) => block.text).join('')
  const directions = text
    .split(LINE_BREAK)
    .map((paragraph) => getDirection(/\p{L}/u.test(paragraph) ? paragraph : text))
  let paragraph = 0
  return blocks.map((block) => {
    if (block.text.startsWith(LINE_BREAK)) {
      paragraph++
    }
    return directions[paragraph]!
  })
}

function measureIn(canvas: Canvas, font: string): Measure {
  const context = canvas.getContext('2d')
  if (!context) {
    throw new Error('scanBlocks: context not found')
  }
  context.font = font
  return (text) => context.measureText(text).width
}

/** The bare text, and a style for each of its code units. */
function removeMarks(markdown: string) {
  let text = markdown
    .replace(IMAGE_ALONE, WORDLESS_IMAGE)
    .replace(IMAGE, (_, before = '', description = WORDLESS_IMAGE) => before + description)
    .replace(LINK, '$1')
    .replaceAll('\r', '')
    // As wide as in the page; a canvas draws one blank for it.
    .replaceAll('\t', '  ')
    .replace(IMAGES_BEFORE_LINE, '')
    .replace(IMAGE_IN_LINE, '')
    .trimEnd()
    .replace(BOLD_ITALIC, '$1')
  let styles = Array.from({ length: text.length }, () => ({ bold: false, italic: false }))
  for (const [span, name, markLength] of [
    [BOLD, 'bold', 2],
    [ITALIC, 'italic', 1],
  ] as const) {
    const marks = new Set<number>()
    text = text.replace(span, (whole, inside: string, start: number) => {
      for (let offset = 0; offset < whole.length; offset++) {
        styles[start + offset]![name] = true
        if (offset < markLength || offset >= markLength + inside.length) {
          marks.add(start + offset)
        }
      }
      return inside
    })
    styles = styles.filter((_, position) => !marks.has(position))
  }
  return { text: text.replaceAll(OWN_ASTERISK, '*'), styles }
}

function scanForBlocks(text: string, maxTextWidth: number, measure: Measure): HighlightTextBlock[] {
  const room = maxTextWidth - TEXT_OFFSET_X + measure('M')
  const isTooWide = (piece: string) => piece.length > LONGEST_WORD && measure(piece) >= room
  const pieces = text
    .split(SEPARATOR)
    .flatMap((piece) => piece.split(/(\n)/))
    .flatMap((piece) => (isTooWide(piece) ? segment(piece, 'word') : piece))
    .flatMap((piece) => (isTooWide(piece) ? segment(piece, 'grapheme') : piece))

  const blocks: HighlightTextBlock[] = []
  let lineNumber = 0
  let run = ''
  const endLine = () => {
    if (run) {
      const startX = TEXT_OFFSET_X
      blocks.push({ startX, endX: startX + measure(run), text: run, lineNumber, style: {} })
    }
    lineNumber += 1
  }
  for (const piece of pieces) {
    if (piece !== '\n' && (!piece || measure(run + piece) < room)) {
      run += piece
    } else {
      endLine()
      run = piece === '\n' ? LINE_BREAK : piece
    }
  }
  endLine()
  return blocks
}

/** As a person counts them: an emoji or a letter with its accents is one, and Thai has words without blanks. */
const segment = (text: string, granularity: 'word' | 'grapheme'): string[] =>
  Array.from(new Intl.Segmenter(undefined, { granularity }).segment(text), (it) => it.segment)
