import type { PDFDocumentProxy, PDFPageProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'
import type { PDFPageView } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import type { TextContent, TextItem } from 'pdfjs-dist/types/src/display/api'
import { type LinePiece, RTL_CHARACTER } from '#/foundations/text/linePieces'
import { moveMarginNotes } from '#/foundations/text/moveMarginNotes'
import { isPrintedPage, orderPrintedPage } from '#/foundations/text/orderPrintedPage'
import {
  addRtlBlanks,
  beginsRtlLine,
  continueRtlLine,
  orderPdfLines,
} from '#/foundations/text/readPdfLine'

/**
 * A selection and a search go along the pieces of a page's text. Most programs draw a line of Hebrew or Arabic from the
 * left, browsers a heading after its page and LaTeX a note within a sentence, so the viewer is given the pieces in the
 * order in which they are read.
 */

interface Piece extends LinePiece {
  item: TextItem
}

/** Of each piece, where it stood among all as they were drawn. */
const places = new WeakMap<PDFPageProxy, number[]>()

export async function giveTextInOrder(pdf: PDFDocumentProxy): Promise<void> {
  const [page, { info }] = await Promise.all([pdf.getPage(1), pdf.getMetadata()])
  const isPrinted = isPrintedPage(info)
  const pages: PDFPageProxy = Object.getPrototypeOf(page)
  const { streamTextContent } = pages
  pages.streamTextContent = function (options) {
    const parts: TextContent[] = []
    return streamTextContent.call(this, options).pipeThrough(
      new TransformStream<TextContent, TextContent>({
        transform: (part) => void parts.push(part),
        flush: (controller) =>
          orderText(this, parts, isPrinted).forEach((part) => void controller.enqueue(part)),
      }),
    )
  }
}

function orderText(page: PDFPageProxy, parts: TextContent[], isPrinted: boolean): TextContent[] {
  const all = parts.flatMap(({ items }) => items)
  const drawn = all.filter((item) => 'str' in item)
  const ordered = orderRtlLines(page, (isPrinted ? orderPrintedPage : moveMarginNotes)(drawn))
  if (ordered === drawn) {
    return parts
  }
  // The names of pictures are written into the marks.
  const marks = all.filter((item) => !('str' in item))
  const styles = Object.assign({}, ...parts.map(({ styles }) => styles))
  return [{ ...parts[0]!, styles, items: [...marks, ...ordered] }]
}

function orderRtlLines(page: PDFPageProxy, items: TextItem[]): TextItem[] {
  const text = items.map(({ str }) => str).join('')
  if (!RTL_CHARACTER.test(text)) {
    return items
  }
  const drawn = joinLines(items).map(addRtlBlanks)
  const placeOf = new Map(drawn.flat().map((piece, place) => [piece, place]))
  const lines = orderPdfLines(drawn, text)
  places.set(
    page,
    lines.flat().map((piece) => placeOf.get(piece)!),
  )
  return lines.flatMap((line) =>
    line.map((piece, index) => ({ ...toItem(piece), hasEOL: index === line.length - 1 })),
  )
}

function joinLines(items: TextItem[]): Piece[][] {
  const lines: Piece[][] = [[]]
  for (const item of items) {
    const line = lines.at(-1)!
    const piece = toPiece(item)
    if (!item.str) {
      // It only ends a line.
    } else if (line.length === 0 && continueRtlLine(lines.at(-2) ?? [], piece)) {
      lines.pop()
    } else if (beginsRtlLine(line, piece)) {
      lines.push([piece])
    } else {
      line.push(piece)
    }
    if (item.hasEOL) {
      lines.push([])
    }
  }
  return lines
}

type Transform = [number, number, number, number, number, number]

/** Measured along its line, which may run up the page. */
function toPiece(item: TextItem): Piece {
  const [a, b, c, d, x, y] = item.transform as Transform
  const size = Math.hypot(a, b) || 1
  return {
    text: item.str,
    isRightToLeft: item.dir === 'rtl',
    left: (x * a + y * b) / size,
    width: item.width,
    bottom: (y * a - x * b) / size,
    height: Math.hypot(c, d),
    item,
  }
}

/** A blank between two pieces has the item of the one before it, and a place of its own. */
function toItem({ text, left, width, item }: Piece): TextItem {
  const [a, b, c, d, x, y] = item.transform as Transform
  const step = (left - toPiece(item).left) / (Math.hypot(a, b) || 1)
  return { ...item, str: text, width, transform: [a, b, c, d, x + a * step, y + b * step] }
}

/** Where each element of a page's text stood among them as they were drawn; none where the order is the same. */
export function getDrawnPlaces({ pdfPage, textLayer }: PDFPageView): Map<Node, number> {
  const order = places.get(pdfPage!) ?? []
  const elements = textLayer?.highlighter.textDivs ?? []
  return new Map(order.map((place, index) => [elements[index]!, place]))
}
