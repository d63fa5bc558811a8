/*
 * Answers questions about what a value or a document is, mainly from its category, and lists the
 * sort keys a person may choose. The predicates read only the fields they need and change nothing.
 * Those with a type guard also narrow the type for the caller, so the test and the declared type
 * have to be changed together.
 */
import { Category, SortKey } from '#/foundations/documents/documentEnums'
import { isFirstClassDocument, isHTMLElement } from '#/foundations/documents/documentPredicates'
import type { Document, Highlight, Note } from '#/foundations/documents/documentTypes'
import { NonSyncingParentDocumentProperties } from '#/foundations/documents/nonSyncingProperties'

/** What a person can pick to sort a list by. */
export const DisplayableSortKeys: SortKey[] = Object.values(SortKey).filter(
  (key) => key !== SortKey.UpdatedAt,
)

export const AllNonSyncingDocumentProperties = [
  ...NonSyncingParentDocumentProperties,
  'selected',
] as const

/** Books are not among them. */
export const isFileDocument = (doc: Pick<Document, 'category'>): boolean =>
  doc.category === Category.PDF

export const isHighlight = (doc: Document): doc is Highlight => doc.category === Category.Highlight

export const isDocumentWithParent = (doc: Document): doc is Highlight | Note =>
  doc.category === Category.Highlight || doc.category === Category.Note

export const isDocumentWithEmptyStateInstructionsSidebar = isFirstClassDocument

export const isDocumentWithParsedDocId = isFirstClassDocument

export function isDocument(value: unknown): value is Document {
  // Null and primitives are turned away first, since the destructuring below would throw on null.
  // Functions pass this step and are judged by their fields.
  if (!value || (typeof value !== 'object' && typeof value !== 'function')) {
    return false
  }
  // Only the presence of both fields counts; the category is not compared with the known ones.
  const { category, id } = value as Partial<Document>
  return Boolean(category) && Boolean(id)
}

/**
 * Any truthy bookstore entry is enough, and the category is not looked at. A missing document
 * gives false.
 */
export const isBookstoreEpub = (
  doc: Pick<Document, 'source_specific_data'> | null | undefined,
): boolean => Boolean(doc?.source_specific_data?.bookstore)

const MEDIA_SESSION_ACTIONS = new Set<string>([
  'nexttrack',
  'pause',
  'play',
  'previoustrack',
  'seekbackward',
  'seekforward',
  'seekto',
  'skipad',
  'stop',
])

export const isMediaSessionAction = (text: string): boolean => MEDIA_SESSION_ACTIONS.has(text)

/**
 * Counts chunk containers at any depth below the node, without the node itself. One container
 * gives false, two give true.
 */
export const isContentRootWithMultipleChunks = (
  node: Node | null | undefined,
): node is HTMLElement =>
  isHTMLElement(node) && node.querySelectorAll('.qv-chunk-container').length > 1
