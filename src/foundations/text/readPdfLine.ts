import { sortBy, sum } from 'lodash-es'
import {
  CLOSING_MARK,
  isBlankOrMark,
  joinTexts,
  type LinePiece,
  MIN_BLANK,
  NO_GAP,
  RTL,
  RTL_CHARACTER,
} from './linePieces'
import { joinAccents } from './pdfAccents'
import { placeSigns } from './placeSigns'
import { SMALL_SIGNS } from './smallSigns'

const LTR_LETTER = `(?![${RTL}])\\p{L}`
const IN_BRACKETS = `\\([^${RTL}()]*\\)`
const LTR_WORDS =
  `(?:\\p{Nd}[^${RTL}\\p{L}\\s]*)?${LTR_LETTER}` +
  `(?:(?:[^${RTL}()]|${IN_BRACKETS})*(?:${LTR_LETTER}|\\p{Nd}|${IN_BRACKETS}))?`

const RTL_PART = new RegExp(`([${RTL}](?:[${RTL}\\P{L}]*[${RTL}])?)`, 'gu')
const LTR_PART = new RegExp(`(${LTR_WORDS}|\\p{Sc}?\\p{Nd}+(?:[-.,:/]\\p{Nd}+)*[%\\p{Sc}]?)`, 'u')
/** Here the first of two years stands on the right, and so does the number before its sign. */
const LTR_PART_IN_ARABIC = new RegExp(
  `(${LTR_WORDS}|\\p{Nd}+(?:[.,:/\\u066b\\u066c]\\p{Nd}+)*)`,
  'u',
)
const ARABIC = /[\u0600-\u08ff\ufb50-\ufefc]/
const getLtrPart = (text: string): RegExp => (ARABIC.test(text) ? LTR_PART_IN_ARABIC : LTR_PART)

/** How a letter looks beside its neighbours, or with its vowel. */
const LETTER_FORMS = /[\ufb1d-\ufdff\ufe70-\ufefc]/g
const BRACKETS = '()[]{}<>«»‹›'

/** Wider than any blank. */
const FAR = 1.5

/** In heights of the letters. */
const getStep = (from: LinePiece, to: LinePiece): number =>
  Math.abs(from.bottom - to.bottom) / to.height

/** The library may see the new line only after its first vowel. */
export const beginsRtlLine = (line: LinePiece[], piece: LinePiece): boolean =>
  line.length > 0 && RTL_CHARACTER.test(piece.text) && getStep(line.at(-1)!, piece) > 0.5

/**
 * Adds a piece to a line that the library took for ended, as it does where a vowel stands higher or lower than its
 * letter, and at the blanks of slanted words. A line without Hebrew or Arabic is left alone.
 */
export function continueRtlLine<Piece extends LinePiece>(line: Piece[], piece: Piece): boolean {
  const last = line.findLast(({ text }) => text)
  const step = last ? getStep(last, piece) : 1
  if (!last || step > 0.5 || ![piece, ...line].some(({ text }) => RTL_CHARACTER.test(text))) {
    return false
  }
  if (step < NO_GAP && ![last, piece].some(isBlankOrMark)) {
    line.push({ ...last, text: ' ' })
  }
  line.push(piece)
  return true
}

/** From 0 to 1, and half where there are no letters. */
function getRtlShare(text: string): number {
  const letters = text.match(/\p{L}/gu) ?? []
  return letters.length > 0
    ? letters.filter((letter) => RTL_CHARACTER.test(letter)).length / letters.length
    : 0.5
}

/** Lines so close are of one paragraph, in heights of their letters. */
const MAX_LINE_STEP = 1.6

/** Above 0 where a comma or a full stop stands at the left end of a line, below where one stands at the right. */
function getMarksAtEnds(line: LinePiece[]): number {
  const drawn = line
    .filter((piece) => !isBlankOrMark(piece))
    .sort((one, other) => one.left - other.left)
    .map(({ text, isRightToLeft }) => turn(text, isRightToLeft).trim())
    .join('')
  return (
    Number(CLOSING_MARK.test(drawn.at(0) ?? '')) - Number(CLOSING_MARK.test(drawn.at(-1) ?? ''))
  )
}

/** Some programs make letters bold by drawing them several times, hardly apart. */
const dropRepeated = (line: LinePiece[]): LinePiece[] =>
  line.filter(({ text, left, bottom, height }, index) => {
    const last = line[index - 1]
    const isRepeated =
      text.trim() &&
      text === last?.text &&
      Math.hypot(left - last.left, bottom - last.bottom) < height * 0.1
    return !isRepeated
  })

const isRaised = (line: LinePiece, piece: LinePiece): boolean =>
  piece.height < line.height && piece.bottom > line.bottom + piece.height * 0.2

const isNumber = ({ text }: LinePiece): boolean => /^\s*\d+\s*$/.test(text)

/** Where a line begins with the raised number of a verse or a note, what follows tells its height. */
export function findBase(line: LinePiece[]): LinePiece {
  const start = line.findIndex(({ text }) => text.trim())
  const next = line.find(({ text }, index) => index > start && text.trim())
  return next && isNumber(line[start]!) && isRaised(next, line[start]!) ? next : line[0]!
}

/** Behind a number it would make another one of it: 1663¹ is a year with a note, and 10³ is not 103. */
const raiseNumbers = (line: LinePiece[]): LinePiece[] =>
  line.map((piece, index) =>
    index > 0 && isRaised(findBase(line), piece) && /\d$/.test(line[index - 1]!.text)
      ? {
          ...piece,
          text: piece.text.replace(/^[-−]?\d+/, (it) =>
            it.replace(/./g, (sign) => SMALL_SIGNS['^'].get(sign)!),
          ),
        }
      : piece,
  )

/** It would make another word of the one before it. A shorter one may be a unit, as in "km²". */
const isNumberOfNote = (base: LinePiece, last: LinePiece, piece: LinePiece): boolean =>
  isRaised(base, piece) && /^\d/.test(piece.text) && /\p{L}{4}$/u.test(last.text)

/** The number of a verse stands before its first word, that of an isotope before a letter or two. */
const isAfterNumberOfVerse = (line: LinePiece[], index: number): boolean =>
  isNumber(line[index - 1]!) &&
  isRaised(findBase(line), line[index - 1]!) &&
  (/^\p{L}{3}/u.test(line[index]!.text) ||
    /(^|[.;:!?”])\s*$/.test(joinTexts(line.slice(0, index - 1))))

/** The library sees no blank between two drawings of their own, such as the fields of a form. */
function addBlanks(line: LinePiece[]): LinePiece[] {
  // Hebrew and Arabic may be drawn letter by letter to the left.
  const isLtr = !RTL_CHARACTER.test(joinTexts(line))
  return line.flatMap((piece, index) => {
    const last = line[index - 1]
    const isDrawnBefore =
      last && isLtr && piece.text.trim() && last.left - piece.left - piece.width > piece.height
    const isApart =
      last &&
      (isDrawnBefore ||
        piece.left - last.left - last.width > piece.height ||
        isNumberOfNote(findBase(line), last, piece) ||
        isAfterNumberOfVerse(line, index))
    return isApart && !/\s$/.test(last.text) && !/^\s/.test(piece.text)
      ? [{ ...last, text: ' ' }, piece]
      : piece
  })
}

/** Beside or between its lines may stand the same in another language, as in contracts and on tickets. */
function goesOn(last: LinePiece[], line: LinePiece[]): boolean {
  const [before, first] = [last[0], line[0]]
  const isBelow = (one: LinePiece) =>
    last.some((it) => it.left < one.left + one.width && one.left < it.left + it.width)
  return (
    before !== undefined &&
    first !== undefined &&
    getStep(before, first) < MAX_LINE_STEP &&
    line.some(isBelow) &&
    RTL_CHARACTER.test(joinTexts(last)) === RTL_CHARACTER.test(joinTexts(line))
  )
}

/**
 * Lines that follow each other on a page. Where no sentence ends tells from which side a paragraph is read, its letters
 * do; but the more English the page, the more of the paragraph may be a quotation.
 */
function findDirections<Piece extends LinePiece>(lines: Piece[][], pageText: string) {
  const paragraphs: Piece[][][] = []
  const paragraphOf = lines.map((line) => {
    const paragraph = paragraphs.findLast((it) => goesOn(it.at(-1)!, line)) ?? []
    if (paragraph.length === 0) {
      paragraphs.push(paragraph)
    }
    paragraph.push(line)
    return paragraph
  })
  const rtlShareOfPage = getRtlShare(pageText)
  const rtlParagraphs = new Set(
    paragraphs.filter((paragraph) => {
      const text = paragraph.map(joinTexts).join('')
      return (
        RTL_CHARACTER.test(text) &&
        (sum(paragraph.map(getMarksAtEnds)) || getRtlShare(text) + rtlShareOfPage - 1) >= 0
      )
    }),
  )
  return lines.map((line, index) => ({ line, isRtl: rtlParagraphs.has(paragraphOf[index]!) }))
}

export function readPdfLines(lines: LinePiece[][], pageText: string): string[] {
  const directions = findDirections(
    lines.map((line) => addBlanks(raiseNumbers(joinAccents(placeSigns(dropRepeated(line)))))),
    pageText,
  )
  const read = (turnBracket: (character: string) => string) =>
    directions.map(({ line, isRtl }) => readLine(line, isRtl, turnBracket))
  const asDrawn = read(mirror)
  // Some programs name a bracket by its shape, others by what it does.
  const asNamed = RTL_CHARACTER.test(pageText) ? read((character) => character) : asDrawn
  return countBrackets(asNamed) > countBrackets(asDrawn) ? asNamed : asDrawn
}

/** Where a line was drawn from the right, only the gaps show where a word ends. */
export function addRtlBlanks<Piece extends LinePiece>(line: Piece[]): Piece[] {
  if (!RTL_CHARACTER.test(joinTexts(line))) {
    return line
  }
  let end = Infinity
  return placeSigns(line).flatMap((piece, index, line) => {
    const last = line[index - 1]
    const width = piece.height * MIN_BLANK
    const left = end - width
    end = Math.min(end, piece.left)
    const isApart =
      last &&
      piece.left + piece.width < left &&
      ![last, piece].some(isBlankOrMark) &&
      !/\s$/.test(last.text) &&
      !/^\s/.test(piece.text)
    return isApart ? [{ ...last, text: ' ', left, width }, piece] : piece
  })
}

/** The pieces of each line as they are read, however they were drawn. */
export const orderPdfLines = <Piece extends LinePiece>(
  lines: Piece[][],
  pageText: string,
): Piece[][] =>
  findDirections(lines, pageText).map(({ line, isRtl }) =>
    RTL_CHARACTER.test(joinTexts(line)) ? orderPieces(sortBy(line, 'left'), isRtl) : line,
  )

/** From their order on the page. A run of words or figures that goes the other way is kept together. */
function orderPieces<Piece extends LinePiece>(line: Piece[], isRtl: boolean): Piece[] {
  const texts = line.map(({ text, isRightToLeft }) => turn(text, isRightToLeft))
  const text = texts.join('')
  const parts = text.split(isRtl ? getLtrPart(text) : RTL_PART)
  const partAt = parts.flatMap((part, index) => Array<number>(part.length).fill(index))
  const runs: { part: number; pieces: Piece[] }[] = []
  let end = 0
  let right = -Infinity
  for (const [index, piece] of line.entries()) {
    const core = texts[index]!.trim() || texts[index]!
    const start = end + texts[index]!.indexOf(core)
    end += texts[index]!.length
    const part = partAt[start]!
    const isWithin = part % 2 === 1 && partAt[start + core.length - 1] === part
    // The cells of a table are no run.
    const isFar = isRtl && piece.left - right > piece.height * FAR
    right = core.trim() ? piece.left + piece.width : right
    if (isWithin && !isFar && runs.at(-1)?.part === part) {
      runs.at(-1)!.pieces.push(piece)
    } else {
      runs.push({ part: isWithin ? part : -1, pieces: [piece] })
    }
  }
  return isRtl
    ? runs.reverse().flatMap(({ pieces }) => pieces)
    : runs.flatMap(({ part, pieces }) => (part < 0 ? pieces : orderPieces(pieces, true)))
}

const countBrackets = (lines: string[]): number =>
  lines.join(' ').match(/[([«][^()[\]«»]*[)\]»]/g)?.length ?? 0

/** What was drawn on to the right without a jump, as it stands on the page. */
interface Part {
  drawn: string
  left: number
  right: number
  /** Blanks and marks since the last piece with letters. */
  rest: LinePiece[]
}

/**
 * Most programs draw a line of Hebrew or Arabic from the left, word by word or letter by letter, and the pieces
 * come as they were drawn. Others draw it from the right, or only each run of letters between two numbers.
 */
function readLine(
  pieces: LinePiece[],
  isRtl: boolean,
  turnBracket: (character: string) => string,
): string {
  const text = joinTexts(pieces)
  if (!RTL_CHARACTER.test(text)) {
    return text
  }
  const begin = (): Part => ({ drawn: '', left: Infinity, right: -Infinity, rest: [] })
  const parts = [begin()]
  let last: LinePiece | undefined
  for (const piece of pieces) {
    const { left, width, height } = piece
    let part = parts.at(-1)!
    if (isBlankOrMark(piece)) {
      part.rest.push(piece)
      continue
    }
    const isFar = isRtl && left - part.right > height * FAR
    if (last && (left < last.left || isFar)) {
      part.rest = part.rest.filter(({ text }) => text.trim() || !isFar)
      part = begin()
      parts.push(part)
    } else {
      // Marks are drawn before their letter. The library takes the way back from them for a blank, too.
      const isBlank = (it: LinePiece) => !it.text.trim() && left - it.left > it.height * NO_GAP
      part.drawn += (part.rest.some(isBlank) ? ' ' : '') + joinTexts(part.rest).replace(/\s/g, '')
    }
    part.drawn += turn(piece.text, piece.isRightToLeft)
    part.left = Math.min(part.left, left)
    part.right = Math.max(part.right, left + width)
    part.rest = []
    last = piece
  }
  if (isRtl) {
    parts.sort((one, other) => other.left - one.left)
  }
  const minBlank = (last?.height ?? 0) * MIN_BLANK
  return parts
    .map(({ drawn, left, rest }, index) => {
      const end = joinTexts(rest)
      const isApart = left - (parts[index + 1]?.right ?? left) > minBlank && !/\s/.test(end)
      return turn(drawn, isRtl, turnBracket) + end + (isApart ? ' ' : '')
    })
    .join('')
    .replace(LETTER_FORMS, (form) => form.normalize('NFKC').trim())
}

/** From the order of reading to that on the page, and back. */
function turn(text: string, isRtl: boolean, change = (character: string) => character): string {
  if (!isRtl) {
    return text.replace(RTL_PART, (part) => turn(part, true, change))
  }
  return text
    .split(getLtrPart(text))
    .map((part, index) => (index % 2 ? part : [...part].reverse().map(change).join('')))
    .reverse()
    .join('')
}

/** A bracket that opens on the right is drawn as one that closes on the left. */
function mirror(character: string): string {
  const index = BRACKETS.indexOf(character)
  return index < 0 ? character : BRACKETS[index ^ 1]!
}
