import { Parser } from 'htmlparser2'
import { chunk, escape as escapeXml } from 'lodash-es'
import type { Box, Rgb, SelectedText } from '#/pdf-frame/messages'
import { getBounds, getCorners } from '#/pdf-frame/selectedLines'

/** XFDF (ISO 19444-1) is how all clients store a highlight on a PDF's page. Its pages count from 0. */

const writeNumbers = (numbers: number[]) => numbers.map((it) => Number(it.toFixed(3))).join(',')

export function writeXfdf(
  { page, boxes, text }: SelectedText,
  { name, highlightId, color }: { name: string; highlightId: string; color: Rgb },
): string {
  const hex = color.map((part) => part.toString(16).padStart(2, '0')).join('')
  const customData = escapeXml(JSON.stringify({ corvalen_id: highlightId }))
  return (
    '<?xml version="1.0" encoding="UTF-8"?>' +
    '<xfdf xmlns="http://ns.adobe.com/xfdf/" xml:space="preserve"><annots>' +
    `<highlight page="${page - 1}" rect="${writeNumbers(getBounds(boxes))}" color="#${hex}"` +
    ` flags="print" name="${escapeXml(name)}" coords="${writeNumbers(boxes.flatMap(getCorners))}">` +
    `<contents>${escapeXml(text)}</contents><trn-custom-data bytes="${customData}"/>` +
    '</highlight></annots></xfdf>'
  )
}

/** Of any kind of annotation: its lines where it names them, else its area. */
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
