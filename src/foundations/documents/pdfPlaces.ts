import { Parser } from 'htmlparser2'
import { chunk } from 'lodash-es'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { type Box, getBounds, type PdfPlace } from '#/foundations/documents/pdfBoxes'

/** None for a highlight that was made in the text, or whose record says too little. */
export function getPdfPlace(highlight: Document): PdfPlace | undefined {
  const { id, page, data } = (highlight as Highlight).source_specific_data?.pdf_highlight ?? {}
  return id && typeof page === 'number' && Number.isInteger(page) && page >= 1
    ? { page, boxes: readBoxes(typeof data === 'string' ? data : '') }
    : undefined
}

/** Of any kind of XFDF annotation: its lines where it names them, else its area. */
export function readBoxes(xfdf: string): Box[] {
  const boxes: Box[] = []
  const onopentag = (name: string, { page, coords, rect }: Record<string, string>) => {
    // A popup is the window of another annotation's note.
    if (page !== undefined && name !== 'popup') {
      const lines = readAreas(coords, 8)
      boxes.push(...(lines.length > 0 ? lines : readAreas(rect, 4)))
    }
  }
  new Parser({ onopentag }, { xmlMode: true }).end(xfdf)
  return boxes
}

function readAreas(text: string | undefined, numbersEach: number): Box[] {
  return chunk((text ?? '').split(',').map(Number.parseFloat), numbersEach)
    .filter((numbers) => numbers.length === numbersEach && numbers.every(Number.isFinite))
    .map((numbers) => getBounds(chunk(numbers, 2).map(([x, y]) => [x!, y!, x!, y!])))
}
