import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'

/** Document keys that belong to the device's copy only and never reach the server. */

export const CommonNonSyncingProperties = [
  '_presentKeys',
  'contentParsingStatus',
  'contentRequestLoadingStatus',
  'lastSeenStatusUpdateAt',
  'localOnly',
  'transientData',
] as const

export const NonSyncingParentDocumentProperties = [
  ...CommonNonSyncingProperties,
  'content',
  'links',
  'searchPreviewText',
  'tts',
  'ttsParsingStatus',
] as const

/** The `content` of a highlight or a note is the user's own text and does sync. */
export const NonSyncingChildDocumentProperties = [
  ...CommonNonSyncingProperties,
  'selected',
] as const

/** Removes in place what the server never sees. */
export function removeNonSyncingProperties<D extends Partial<Document>>(document: D): D {
  const isChild = document.category === Category.Highlight || document.category === Category.Note
  const properties = isChild
    ? NonSyncingChildDocumentProperties
    : NonSyncingParentDocumentProperties
  for (const property of properties) {
    delete (document as Record<string, unknown>)[property]
  }
  return document
}
