import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { runInThisContext } from 'node:vm'
import { readPdfEngine } from '../../scripts/readPdfEngine.mjs'
import { findLineNumbers } from '../../src/foundations/text/findLineNumbers'
import type { LinePiece } from '../../src/foundations/text/linePieces'
import { moveMarginNotes } from '../../src/foundations/text/moveMarginNotes'
import {
  isPrintedPage,
  type Matrix,
  orderPrintedPage,
  type TextItem,
} from '../../src/foundations/text/orderPrintedPage'
import { joinAccents } from '../../src/foundations/text/pdfAccents'
import { continueRtlLine, findBase, readPdfLines } from '../../src/foundations/text/readPdfLine'
import { type PageLine, removeRunningHeads } from '../../src/foundations/text/removeRunningHeads'
import type { PdfLine } from '../library/documentTypes'
import { escapeHtml } from '../pages/escapeHtml'
import { countWords } from '../saving/countWords'
import { findLanguage } from '../saving/findLanguage'
import { tidyLine } from '../saving/tidyLine'
import { UnreadableFileError } from '../saving/UnreadableFileError'
import { type Block, joinParagraphs } from './joinParagraphs'
import { type DrawnText, markTyped, readTyped, type TypedPiece } from './readTyped'
import { markStamps } from './stamps'

export interface PdfText {
  title: string
  author: string
  language: string
  html: string
  wordCount: number
  lines: PdfLine[]
  /** How many letters are before each page, and in the whole text. */
  pageStarts: number[]
  /** To be compared with that of another day, once `leaveOutStamps` has been through it. */
  stamped: string
}

interface PdfInfo {
  Title?: string
  Author?: string
  Creator?: string
  Producer?: string
  Language?: string | null
}

/** As it loads, the library puts its own in their place, which take half a second for a book's text. */
const NATIVE_JSON = { parse: JSON.parse, stringify: JSON.stringify }

const PRESENTATION =
  'a?pr[eéäæ][sz]enta\\S*|bemutató|esitys|sunusu|презентац\\S*|演示文稿|簡報|プレゼンテーション|프레젠테이션'

const NUMBERED =
  'document|dokument|documento|layout|slide|folie|diapositiv[aeo]|dia|slajd|lysbilde|snímek|slayt|слайд|幻灯片|投影片|スライド|슬라이드'

const UNNAMED =
  'untitled( document)?|unbenannt(es dokument)?|ohne titel|((document|documento) )?(sans titre|s[ie][nm] t[ií]tulo|senza titolo)' +
  '|naamloos( document)?|(dokument )?bez (nazwy|tytułu|názvu)|без (имени|названия)|無題|无标题|無標題|제목 없음'

/** Publishers number their papers, or name the file of the pages that were set. */
const OF_PUBLISHER = 'PII: ?[-\\w()]+|doi: ?10\\.\\S+|[a-z]+[.\\d]*\\d \\d+\\.\\.\\d+'

/** What programs call everything that was not given a name, or the file that it was printed from. */
const NO_TITLE = new RegExp(
  `^((${UNNAMED})([- ]?\\d+)?|(${NUMBERED}) ?\\d+|${OF_PUBLISHER}|about:blank|\\(anonymous\\)` +
    '|full page photo|scanned (document|from an? .*multifunction.*)|Microsoft (Word|PowerPoint|Excel) - .*' +
    `|PowerPoint[- ]?(${PRESENTATION})|(${PRESENTATION})( \\S+){0,2} PowerPoint` +
    '|.*\\.(docx?|dotx?|rtf|od[tp]|pptx?|xlsx?|indd|qx[dp]|pub|tex|dvi|html?|pdf))$',
  'i',
)

/**
 * The running text of a PDF, with its larger lines as headings. A locked one has none here: the
 * reader gives its password to the app.
 *
 * @throws UnreadableFileError
 */
export async function readPdf(bytes: Uint8Array): Promise<PdfText> {
  // Slow to load, and most starts need none of it.
  const { getDocument, normalizeUnicode } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  startEngine()
  // The library takes the bytes for itself, so it gets a copy.
  const loading = getDocument({
    data: Uint8Array.from(bytes),
    cMapUrl: findCharacterMaps(),
    verbosity: 0,
  })
  try {
    const pdf = await loading.promise.finally(() => Object.assign(JSON, NATIVE_JSON))
    const info = (await pdf.getMetadata()).info as PdfInfo
    const order = isPrintedPage(info) ? orderPrintedPage : moveMarginNotes<DrawnText>
    const lines: PageLine[][] = []
    for (let number = 1; number <= pdf.numPages; number += 1) {
      // A damaged page costs only its own text.
      const page = await pdf.getPage(number).catch(() => undefined)
      // Letters that are drawn as one would come apart in the wrong order before a line is turned round.
      const text = await page?.getTextContent({ disableNormalization: true }).catch(() => undefined)
      if (page) {
        const items = order(text ? markTyped(text) : [])
        addTypedTexts(items, await page.getAnnotations().catch(() => []))
        const read = (text: string) => normalizeUnicode(text).replace(NEEDLESS_HYPHENS, '')
        lines.push(
          joinLines(items).map(({ text, typed, ...line }) => ({
            ...line,
            page: number,
            text: read(text),
            typed: typed && read(typed),
          })),
        )
      }
    }
    if (lines.length === 0) {
      throw new Error('No page can be read.')
    }
    const { Title: title = '', Author: author = '', Language: language } = info
    const text = removeRunningHeads(lines)
    const blocks = joinParagraphs(text)
    const words = blocks.map(({ text }) => text).join(' ')
    return {
      title: tidyLine(title).replace(NO_TITLE, ''),
      author: tidyLine(author),
      language: findLanguage(words, language),
      html: blocks.map(writeBlock).join('\n'),
      wordCount: countWords(words),
      lines: placeLines(blocks),
      pageStarts: findPageStarts(blocks, pdf.numPages),
      stamped: markStamps(text),
    }
  } catch (error) {
    if ((error as Error).name === 'PasswordException') {
      return {
        title: '',
        author: '',
        language: '',
        html: '',
        wordCount: 0,
        lines: [],
        pageStarts: [],
        stamped: '',
      }
    }
    throw new UnreadableFileError('The PDF is damaged or cut short.', { cause: error })
  } finally {
    await loading.destroy()
  }
}

/** The library takes the one that it finds among the globals. */
function startEngine(): void {
  if (!('pdfjsWorker' in globalThis)) {
    const program = readPdfEngine()
      .replaceAll('import.meta.url', '""')
      .replace(/^export .*$/m, '')
    runInThisContext(`(() => {"use strict";${program}\n})()`, 'pdfEngine.js')
  }
}

/** Chinese, Japanese and Korean texts may only number their characters, and leave it to the reader which these are. */
function findCharacterMaps(): string {
  const library = createRequire(import.meta.url).resolve('pdfjs-dist/package.json')
  return join(dirname(library), 'cmaps/')
}

/** Only at the end of a line a soft hyphen tells something. */
const NEEDLESS_HYPHENS = /\u00ad(?!$)/g

const ADDRESS = /(https?:\/\/[^\s<>"”]+)/

const writePart = (text: string): string => escapeHtml(text.replaceAll('\n', ' '))

function writeBlock({ tag, text }: Block): string {
  const lines = tag === 'pre' ? text.split('\n') : [text]
  return `<${tag}>${lines.map(writeLinks).join('\n')}</${tag}>`
}

function writeLinks(text: string): string {
  const parts = text.split(ADDRESS).map((part, index, parts) => {
    // An address at the end of a line may go on in the next.
    if (index % 2 === 0 || /^\S* *\n/.test(parts[index + 1]!)) {
      return writePart(part)
    }
    const end = findEndOfAddress(part)
    const address = writePart(part.slice(0, end))
    // LaTeX may draw the accent in place of the sign.
    const target = address.replaceAll('˜', '~')
    return `<a href="${target}">${address}</a>${writePart(part.slice(end))}`
  })
  return parts.join('')
}

/** What ends the sentence doesn't belong to it, nor does a closing bracket without its opening one. */
function findEndOfAddress(address: string): number {
  const count = (brackets: RegExp) => address.match(brackets)?.length ?? 0
  let unopened = count(/[)\]]/g) - count(/[([]/g)
  let end = address.length
  for (; end > 0; end--) {
    const last = address[end - 1]!
    const isClosing = /[)\]]/.test(last)
    if (isClosing ? unopened <= 0 : !/[.,;:!?'’]/.test(last)) {
      break
    }
    unopened -= Number(isClosing)
  }
  return end
}

interface Annotation {
  rect: number[]
  fieldType?: string
  fieldValue?: string | string[] | null
  options?: { exportValue: string; displayValue: string }[]
  password?: boolean
  /** The lines of a note that is typed onto the page. */
  textContent?: string[]
}

/** What was filled in follows the words beside its field. Other notes come last, so that they cut no sentence. */
function addTypedTexts(items: DrawnText[], annotations: Annotation[]): void {
  for (const { rect, fieldType, fieldValue, options, password, textContent } of annotations) {
    const isField = fieldType === 'Tx' || fieldType === 'Ch'
    const values = [(isField ? fieldValue : textContent) ?? []].flat()
    const str = values
      .map((value) => options?.find((it) => it.exportValue === value)?.displayValue ?? value)
      .join(' ')
    if (!str.trim() || password) {
      continue
    }
    const [left, foot, , top] = rect as [number, number, number, number]
    const beside = items.findLast(
      ({ str, transform: [, , , , x, y] }) =>
        isField && str.trim() && x! < left && y! >= foot && y! < top,
    )
    if (beside) {
      const transform = [...beside.transform.slice(0, 4), left, beside.transform[5]!]
      items.splice(items.indexOf(beside) + 1, 0, { ...beside, str: ` ${str}`, transform })
      beside.hasEOL = false
    } else {
      const last = items.at(-1)
      if (last) {
        last.hasEOL = true
      }
      items.push({ str, dir: 'ltr', transform: [1, 0, 0, 1, left, foot], width: 0, hasEOL: true })
    }
  }
}

const SIGN = /^[\p{sc=Han}\u3001-\u30ff\uff00-\uffef]\s*$/u

/** The room of a text in a column that is read from top to bottom. */
function findRoom({ str, transform, width }: TextItem) {
  const [along, side, , , left, base] = transform as Matrix
  const height = Math.hypot(transform[2]!, transform[3]!)
  const isTurned = side < -Math.abs(along)
  const top = isTurned ? base : base + height * 0.9
  return {
    isSign: SIGN.test(str),
    isTurned,
    left,
    top,
    end: top - (isTurned ? width : height),
    height,
  }
}

/** Browsers print such columns sign by sign, and words of other scripts on their side. */
function isBelow(above: TextItem, item: TextItem): boolean {
  const [last, next] = [findRoom(above), findRoom(item)]
  const gap = (last.end - next.top) / next.height
  return (
    (last.isSign ? next.isSign || next.isTurned : last.isTurned && next.isSign) &&
    Math.abs(last.left - next.left) < next.height * 0.2 &&
    gap > -0.4 &&
    gap < 0.8
  )
}

/** The lines of a page that was not laid straight on the scanner rise or fall, each word from the one before it. */
const MOST_LEAN = 0.1

function toPiece({ str, dir, transform, width, pitch }: DrawnText): TypedPiece {
  const [along, across, , , left, base] = transform as Matrix
  const lean = across / along
  const bottom = Math.abs(lean) < MOST_LEAN ? base - left * lean : base
  const height = Math.hypot(transform[2]!, transform[3]!)
  return { text: str, isRightToLeft: dir === 'rtl', left, width, bottom, height, pitch }
}

function joinLines(items: DrawnText[]): Omit<PageLine, 'page'>[] {
  const lines: TypedPiece[][] = []
  const pieces = joinAccents(items.map(toPiece))
  const lineNumbers = findLineNumbers(pieces)
  let isNew = true
  let last: TextItem | undefined
  for (const [index, item] of items.entries()) {
    const { str, hasEOL } = item
    const piece = pieces[index]!
    if (lineNumbers.has(piece)) {
      continue
    }
    if (!str && last && findRoom(last).isTurned) {
      // It would begin a line of its own, and end the column.
      continue
    }
    const { bottom, height } = piece
    const line = lines.at(-1)
    const isBeside = ({ bottom: base, height: size }: LinePiece) =>
      Math.abs(base - bottom) <= 2 ||
      // The number of a note is raised, that in "CO₂" lowered.
      (height < size && bottom > base - height && bottom < base + size / 2)
    const isSame = (line: TypedPiece[]) =>
      isBeside(findBase(line)) || findBase([...line.slice(0, 2), piece]) === piece
    if (line && ((!isNew && isSame(line)) || (last && isBelow(last, item)))) {
      line.push(piece)
    } else if (!line || !continueRtlLine(line, piece)) {
      lines.push([piece])
    }
    isNew = hasEOL
    last = str.trim() ? item : last
  }
  const pageText = items.map(({ str }) => str).join('')
  joinInitials(lines, pageText)
  return readPdfLines(lines, pageText)
    .map((text, index) => {
      const line = lines[index]!
      const { height: size, left, bottom } = findBase(line)
      const right = Math.max(...line.map((it) => it.left + it.width))
      const typed = readTyped(line)
      return { text, size, left, right, bottom, isSpread: isSpread(line), typed }
    })
    .filter(({ text }) => text.trim())
}

function isSpread(line: LinePiece[]): boolean {
  const drawn = line.filter(({ text }) => text.trim()).sort((one, other) => one.left - other.left)
  return drawn.slice(1).some(({ left, height }, index) => {
    const last = drawn[index]!
    return left - last.left - last.width > height * 2
  })
}

/** A text may begin with one letter as high as several lines, which programs draw before or after everything else. */
function joinInitials(lines: LinePiece[][], pageText: string): void {
  for (const line of lines) {
    const [initial, other] = line.filter(({ text }) => text.trim())
    if (!initial || other || !/^\P{L}?\p{Lu}$/u.test(initial.text)) {
      continue
    }
    const getTop = ({ bottom, height }: LinePiece) => bottom + height * 0.7
    const next = lines
      .map(([first]) => first!)
      .find(
        (first) =>
          goesOnFrom(initial.text, first.text) &&
          first.height < initial.height * 0.6 &&
          first.left > initial.left &&
          first.left < initial.left + initial.height * 1.2 &&
          Math.abs(getTop(first) - getTop(initial)) < first.height,
      )
    if (next) {
      const [word] = /^\p{L}+/u.exec(next.text)!
      const isWord = /[AI]$/.test(initial.text) && pageText.includes(` ${word} `)
      next.text = initial.text + (isWord ? ' ' : '') + next.text
      initial.text = ''
    }
  }
}

/** "J" and "ackals", or "O" and "NCE upon". A list from A to Z has whole words beside its letters. */
const goesOnFrom = (initial: string, text: string): boolean =>
  /^(\p{Ll}|\p{Lu}{2,}(?!\p{Ll}))/u.test(text) &&
  text[0]!.toLowerCase() !== initial.at(-1)!.toLowerCase()

function placeLines(blocks: Block[]): PdfLine[] {
  let start = 0
  return blocks.flatMap(({ text, lines }) => {
    const before = start
    start += text.length + 1
    return lines.map(
      ({ line: { page, bottom }, start, end }): PdfLine => [
        Number(`${page}${1_000_000 - Math.round(bottom)}`),
        before + end - Math.round((end - start) / 2),
      ],
    )
  })
}

/** A page without words begins where the next words do. */
function findPageStarts(blocks: Block[], pageCount: number): number[] {
  const starts: number[] = []
  let length = 0
  for (const { text, lines, isNote } of blocks) {
    for (const { line, start } of isNote ? [] : lines) {
      while (starts.length < line.page) {
        starts.push(length + start)
      }
    }
    length += text.length + 1
  }
  const end = Math.max(0, length - 1)
  return [...starts, ...Array(pageCount + 1 - starts.length).fill(end)]
}
