import {
  getDocumentDisplayTitle,
  getDocumentOverrideOrReal,
  getDocumentReadingProgress,
} from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'

export interface Metadata {
  title: string
  author: string
  summary: string
  /** In percent. */
  docProgress: number
}

export const getMetadata = (doc: Document): Metadata => ({
  title: getDocumentDisplayTitle(doc, ''),
  author: getDocumentOverrideOrReal(doc, 'author') || '',
  summary: getSummaries(doc).summary,
  docProgress: getDocumentReadingProgress(doc),
})

/** What there is to store; nothing when all is as it was. */
export function getMetadataChanges(doc: Document, edited: Metadata) {
  const current = getMetadata(doc)
  const changes = {
    ...(edited.title !== current.title && { title: edited.title }),
    ...(edited.author !== current.author && { author: edited.author }),
    ...(edited.summary !== current.summary && {
      [getSummaries(doc).generatedSummary ? 'generated_summary' : 'summary']: edited.summary,
    }),
    ...(edited.docProgress !== current.docProgress && { docProgress: edited.docProgress }),
  }
  return Object.keys(changes).length > 0 ? changes : undefined
}

/** The button beside the progress starts over what was begun, and ends what wasn't. */
export const getNextProgress = (docProgress: number): number => (docProgress > 0 ? 0 : 100)
