/*
 * Turns a selection and its highlight's name, id and colour into an XFDF string with a single
 * highlight.
 */
import { escape as escapeXml } from 'lodash-es'
import { getBounds } from '#/foundations/documents/pdfBoxes'
import type { Rgb, SelectedText } from '#/pdf-frame/messages'
import { getCorners } from '#/pdf-frame/selectedLines'

/** XFDF (ISO 19444-1) is how all clients store a highlight on a PDF's page. Its pages count from 0. */

const writeNumbers = (numbers: number[]) => numbers.map((it) => Number(it.toFixed(3))).join(',')

/**
 * `page` counts from 1, so page 1 is written as 0.
 */
export function writeXfdf(
  { page, boxes, text }: SelectedText,
  { name, highlightId, color }: { name: string; highlightId: string; color: Rgb },
): string {
  // [255, 0, 10] becomes ff000a; without the padding, 10 would give the lone digit a.
  const hex = color.map((part) => part.toString(16).padStart(2, '0')).join('')
  // The JSON stands inside a quoted attribute, so its own quotes must be escaped.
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
