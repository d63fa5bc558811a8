import { AnnotationEditorType } from 'pdfjs-dist/legacy/build/pdf.mjs'
import { getBounds, type PdfPlace } from '#/foundations/documents/pdfBoxes'
import type { Rgb } from '#/pdf-frame/messages'
import { getCorners } from '#/pdf-frame/selectedLines'
import { getPdf } from '#/pdf-frame/viewer'
import { bytesToBase64 } from '#/platform/files/base64'

/** By this the library knows an annotation as a new one. */
const KEY_PREFIX = 'pdfjs_internal_editor_'
const OPACITY = 0.5

/** A PDF is changed by adding to its end, so only that end has to travel to the app. */
export async function getAnnotationsAppendix(
  highlights: (PdfPlace & { note?: string })[],
  color: Rgb,
): Promise<string> {
  const pdf = getPdf()
  const placed = highlights.filter(({ page, boxes }) => page <= pdf.numPages && boxes.length > 0)
  if (placed.length === 0) {
    return ''
  }
  const keys = placed.map(({ page, boxes, note }, index) => {
    const rect = getBounds(boxes)
    pdf.annotationStorage.setValue(KEY_PREFIX + index, {
      annotationType: AnnotationEditorType.HIGHLIGHT,
      pageIndex: page - 1,
      color,
      opacity: OPACITY,
      rotation: 0,
      rect,
      quadPoints: boxes.flatMap(getCorners),
      outlines: boxes.map(([x1, y1, x2, y2]) => [x1, y1, x2, y1, x2, y2, x1, y2]),
      popup: note ? { contents: note, rect } : undefined,
    })
    return KEY_PREFIX + index
  })
  try {
    const copy = await pdf.saveDocument()
    const { length } = await pdf.getDownloadInfo()
    return bytesToBase64(copy.subarray(length))
  } finally {
    for (const key of keys) {
      pdf.annotationStorage.remove(key)
    }
  }
}
