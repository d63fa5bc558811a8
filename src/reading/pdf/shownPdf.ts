import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import type { AppSidePdfGate } from '#/pdf-frame/messages'
import { makeStore } from '#/store/state/makeStore'

/** A PDF that is not read as text. */
export const isShownAsPages = (
  doc: Pick<Document, 'category' | 'source_specific_data'> | null | undefined,
): boolean => doc?.category === Category.PDF && !doc.source_specific_data?.pdf?.viewAsHtml

export interface ShownPdf {
  gate: AppSidePdfGate
  pageCount: number
}

/** For the sheets beside the view; null until its first page is drawn. */
export const shownPdfState = makeStore<{ pdf: ShownPdf | null }>({ pdf: null })

export const useShownPdf = (): ShownPdf | null => shownPdfState(({ pdf }) => pdf)
