import type { Category } from '#/foundations/documents/documentEnums'

/** The document that stands in the page, from its `init` to its `destroy`. */
export interface OpenDocument {
  /** All highlights are drawn and selected within it. */
  container: HTMLElement
  docId: string | undefined
  category: Category | undefined
  /** Links in Markdown are made absolute with it. */
  documentUrl: string | null
  shouldProgressivelyRender: boolean
}

let openDocument: OpenDocument | undefined

export const getOpenDocument = (): OpenDocument | undefined => openDocument

export function getOpenDocumentOrThrow(): OpenDocument {
  if (!openDocument) {
    throw new Error('Not initialized')
  }
  return openDocument
}

export function setOpenDocument(document: OpenDocument | undefined): void {
  openDocument = document
}
