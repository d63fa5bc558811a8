import { Category, SortKey } from '#/foundations/documents/documentEnums'
import type { Maybe, MaybeNode, WithCategory } from '#/foundations/documents/documentPredicates'
import {
  categories,
  isFirstClassDocument,
  isHTMLElement,
} from '#/foundations/documents/documentPredicates'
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

const WITH_PARENT = categories(Category.Highlight, Category.Note)

/** Books are not among them. */
export const isFileDocument = (doc: WithCategory): boolean => doc.category === Category.PDF

export const isHighlight = (doc: Document): doc is Highlight => doc.category === Category.Highlight

export const isDocumentWithParent = (doc: Document): doc is Highlight | Note =>
  WITH_PARENT.has(doc.category)

export const isDocumentWithEmptyStateInstructionsSidebar = isFirstClassDocument

export const isDocumentWithParsedDocId = isFirstClassDocument

export function isDocument(value: unknown): value is Document {
  if (!value || (typeof value !== 'object' && typeof value !== 'function')) {
    return false
  }
  const { category, id } = value as Partial<Document>
  return Boolean(category) && Boolean(id)
}

export const isBookstoreEpub = (doc: Maybe<'source_specific_data'>): boolean =>
  Boolean(doc?.source_specific_data?.bookstore)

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

export const isContentRootWithMultipleChunks = (node: MaybeNode): node is HTMLElement =>
  isHTMLElement(node) && node.querySelectorAll('.qv-chunk-container').length > 1
