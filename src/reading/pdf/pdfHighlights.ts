/*
 * Translates between highlights in the library and annotations on PDF pages. One way, it finds
 * where a stored highlight is to be drawn; the other way, it turns selected text into highlight
 * documents that carry an XFDF annotation. Nothing is drawn from here, as stored highlights reach
 * the pages through PdfContentFramePuppeteer.
 */
import { escape as escapeHtml } from 'lodash-es'
import { upsertDocument } from '#/documents/create/createDocument'
import {
  Category,
  ContentParsingStatus,
  ContentRequestLoadingStatus,
} from '#/foundations/documents/documentEnums'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { getBounds } from '#/foundations/documents/pdfBoxes'
import { getPdfPlace } from '#/foundations/documents/pdfPlaces'
import { ulid } from '#/foundations/ulid'
import type { DrawnHighlight, Rgb, SelectedText } from '#/pdf-frame/messages'
import { writeXfdf } from '#/reading/pdf/xfdf'

export const getAnnotationStrokeColor = (isInverted: boolean): Rgb =>
  isInverted ? [193, 157, 24] : [255, 191, 12]

/** Orders highlights by page, then downwards; other clients count the same way. */
export const getPdfHighlightOffset = (page: number, bottom: number): number =>
  Number.parseInt(`${page}${1_000_000 - bottom}`, 10)

/**
 * A list of one or none, so that callers can drop highlights without a place by using flatMap.
 */
export function toDrawnHighlight(highlight: Highlight): DrawnHighlight[] {
  const place = getPdfPlace(highlight)
  return place ? [{ id: highlight.id, ...place }] : []
}

/** An annotation belongs to one page, so a selection over several makes a highlight on each. */
export async function highlightSelection(parentId: string, parts: SelectedText[]): Promise<void> {
  // Stored one after another: a failure ends the loop, and the parts before it stay stored.
  for (const part of parts) {
    // One id is for the document, the other for the annotation; writeXfdf receives both.
    const highlightId = ulid().toLowerCase()
    const pdfId = ulid().toLowerCase()
    const color = getAnnotationStrokeColor(false)
    // The second bound is the lower edge, and heights grow upwards, so subtracting it makes lower
    // text sort later. Page 3 at 512.25 gives 3999487.75, cut to 3999487.
    await createPDFHighlight({
      highlightId,
      highlightText: part.text,
      offset: getPdfHighlightOffset(part.page, getBounds(part.boxes)[1]),
      parentId,
      pdfData: writeXfdf(part, { name: pdfId, highlightId, color }),
      pdfId,
      pdfPageNum: part.page,
    })
  }
}

export async function createPDFHighlight(details: {
  highlightId: string
  highlightText: string
  offset: number
  parentId: string
  pdfData: string
  pdfId: string
  pdfPageNum: number
}): Promise<Highlight> {
  const now = Date.now()
  // Only html is escaped; content and markdown keep the text as it was selected.
  const highlight: Highlight = {
    id: details.highlightId,
    category: Category.Highlight,
    parent: details.parentId,
    children: [],
    content: details.highlightText,
    html: escapeHtml(details.highlightText),
    markdown: details.highlightText,
    location: '',
    offset: details.offset,
    saved_at: now,
    saved_at_history: [now],
    source_specific_data: {
      pdf_highlight: { data: details.pdfData, id: details.pdfId, page: details.pdfPageNum },
    },
  }
  await upsertDocument(
    highlight,
    {
      contentRequestLoadingStatus: ContentRequestLoadingStatus.Loaded,
      contentParsingStatus: ContentParsingStatus.Success,
    },
    { eventName: 'highlight-created', userInteraction: 'unknown' },
  )
  return highlight
}
