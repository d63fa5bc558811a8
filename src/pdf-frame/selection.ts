import { minBy, sortBy } from 'lodash-es'
import type { PDFPageView } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import { findCompounds } from '#/foundations/text/endPdfLine'
import { findLineNumbers } from '#/foundations/text/findLineNumbers'
import type { LinePiece } from '#/foundations/text/linePieces'
import { readPdfLines } from '#/foundations/text/readPdfLine'
import { gate } from '#/pdf-frame/gate'
import type { SelectedText } from '#/pdf-frame/messages'
import { getDrawnPlaces } from '#/pdf-frame/readingOrder'
import { findRunningHeads } from '#/pdf-frame/runningHeads'
import { cleanText, joinIntoLines, type Run } from '#/pdf-frame/selectedLines'
import { container, getPageViewAround, toPdfPoint } from '#/pdf-frame/viewer'

/** Selecting is the browser's own, on the unseen text that lies over each page's picture. */

export const hasSelection = (): boolean => Boolean(getSelection()?.toString().trim())

/** No mouse is held quite still. */
const TREMBLE = 4
/** Between two columns. */
const GUTTER = 12

/** A word that was searched for is a text of its own within its line. */
function listTexts(layer: Element): Text[] {
  const walker = document.createTreeWalker(layer, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) {
    texts.push(walker.currentNode as Text)
  }
  return texts
}

/** The letter that is meant by a point between lines or beside them. */
function findLetterNear({ target, clientX: x, clientY: y }: MouseEvent) {
  const layer = target instanceof Element ? target.closest('.textLayer') : null
  const pieces = (layer ? listTexts(layer) : []).map((text) => {
    const range = new Range()
    range.selectNode(text)
    const { left, top, right, bottom } = range.getBoundingClientRect()
    const beside = Math.max(left - x, 0, x - right)
    const below = Math.max(top - y, 0, y - bottom)
    return { text, left, right, middle: (top + bottom) / 2, beside, below }
  })
  // Of two columns, it tells in which the point lies.
  const over = minBy(
    pieces.filter(({ beside }) => beside === 0),
    'below',
  )
  const line = pieces.filter(
    ({ left, right, beside, below }) =>
      below === 0 && (!over || beside < GUTTER || (left < over.right && right > over.left)),
  )
  const nearest =
    minBy(line, 'beside') ?? over ?? minBy(pieces, ({ beside, below }) => beside + below)
  if (!nearest) {
    return undefined
  }
  const { text, left, right, middle, beside } = nearest
  const found = beside === 0 ? document.caretPositionFromPoint(x, middle) : null
  const isRightToLeft = text.parentElement!.closest<HTMLElement>('[dir]')?.dir === 'rtl'
  const isAtEnd = x > (left + right) / 2 !== isRightToLeft
  const offset = found?.offsetNode === text ? found.offset : isAtEnd ? text.length : 0
  return { text, offset, x, y }
}

/**
 * Where a mouse is pressed or let go in a blank, browsers select other lines than those between, or the rest of the page.
 * While it moves, they would go on from their own beginning.
 */
function correctSelectionByMouse(): void {
  let begun: ReturnType<typeof findLetterNear>
  document.addEventListener('mousedown', (event) => {
    const isPlain = event.button === 0 && event.detail === 1 && !event.shiftKey
    begun = isPlain ? findLetterNear(event) : undefined
  })
  document.addEventListener('mouseup', (event) => {
    const hasMoved =
      begun && Math.hypot(event.clientX - begun.x, event.clientY - begun.y) >= TREMBLE
    const end = hasMoved && findLetterNear(event)
    if (begun && end) {
      getSelection()!.setBaseAndExtent(begun.text, begun.offset, end.text, end.offset)
    }
  })
}

export function reportSelection(): void {
  correctSelectionByMouse()
  let exists = false
  document.addEventListener('selectionchange', () => {
    if (exists !== hasSelection()) {
      exists = !exists
      void gate.emit('selection-changed', { exists })
    }
  })
}

export async function takeSelection(): Promise<SelectedText[]> {
  const selection = getSelection()
  if (!selection?.rangeCount) {
    return []
  }
  const range = selection.getRangeAt(0)
  // Only those near by: reading the whole file takes seconds.
  // biome-ignore lint/performance/useDomNodeTextContent: it has no ends of lines
  const compounds = findCompounds(container.innerText)
  const pages = [...container.querySelectorAll('.textLayer')]
    .filter((layer) => range.intersectsNode(layer))
    .map((layer) => ({ layer, view: getPageViewAround(layer)! }))
  const heads =
    pages.length > 1
      ? await findRunningHeads(pages.map(({ view }) => Number(view.id)))
      : new Set<Node>()
  const parts = pages
    .map(({ layer, view }) => describe(range, layer, view, { compounds, heads }))
    .filter(({ text, boxes }) => text && boxes.length > 0)
  selection.removeAllRanges()
  return parts
}

interface SelectedPiece extends LinePiece {
  /** In the order in which the pieces were drawn. */
  place: number | undefined
  range: Range
  span: HTMLElement
}

/** Text node by text node: the range's own list of rectangles has those of the elements too. */
function describe(
  selected: Range,
  layer: Element,
  view: PDFPageView,
  { compounds, heads }: { compounds: Set<string>; heads: Set<Node> },
): SelectedText {
  const walker = document.createTreeWalker(layer, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
  const unread = new Set<Node>([...findLineNumbersOf(layer), ...heads])
  const places = getDrawnPlaces(view)
  const lines: SelectedPiece[][] = [[]]
  for (let node = walker.nextNode(); node; node = walker.nextNode()) {
    if (!selected.intersectsNode(node) || unread.has(node.parentElement!)) {
      continue
    }
    if (node instanceof HTMLBRElement) {
      lines.push([])
    } else if (node instanceof Text) {
      const range = new Range()
      range.setStart(node, node === selected.startContainer ? selected.startOffset : 0)
      range.setEnd(node, node === selected.endContainer ? selected.endOffset : node.length)
      const span = node.parentElement!
      // A word that was searched for is an element within its piece.
      const place = places.get(span.closest('[dir]')!)
      lines.at(-1)!.push({ ...toPiece(span, range.toString()), place, range, span })
    }
  }
  const drawn = lines.map((line) => sortBy(line, 'place'))
  const text = cleanText(readPdfLines(drawn, layer.textContent).join('\n'), compounds)
  const runs = drawn
    .flat()
    .filter(({ text }) => text.trim())
    .map(({ range, span }) => measure(range, span, view))
  return { page: Number(view.id), text, boxes: joinIntoLines(runs) }
}

function toPiece(span: HTMLElement, text = span.textContent): LinePiece {
  const { left, width, bottom, height } = span.getBoundingClientRect()
  return { text, isRightToLeft: span.dir === 'rtl', left, width, bottom: -bottom, height }
}

function findLineNumbersOf(layer: Element): Set<Element> {
  const spans = [...layer.querySelectorAll<HTMLElement>('span:not(:has(span))')]
  const pieces = spans.map((span) => ({ ...toPiece(span), span }))
  return new Set([...findLineNumbers(pieces)].map(({ span }) => span))
}

function measure(range: Range, span: HTMLElement, view: PDFPageView): Run {
  const { left, top, right, bottom } = range.getBoundingClientRect()
  const [x1, y1] = toPdfPoint(view, left, top)
  const [x2, y2] = toPdfPoint(view, right, bottom)
  const degrees = Number.parseFloat(getComputedStyle(span).getPropertyValue('--rotate')) || 0
  return {
    box: [Math.min(x1, x2), Math.min(y1, y2), Math.max(x1, x2), Math.max(y1, y2)],
    isSideways: Math.abs(Math.round(degrees / 90)) % 2 === 1,
  }
}
