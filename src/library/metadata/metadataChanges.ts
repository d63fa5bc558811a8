import {
  getDocumentDisplayTitle,
  getDocumentOverrideOrReal,
  getDocumentReadingProgress,
} from '#/foundations/documents/documentAccessors'
import { getSummaries } from '#/foundations/documents/summaries'
import type { EditedDocument } from '#/library/metadata/useEditedDocument'

export interface Metadata {
  title: string
  author: string
  summary: string
  /** In percent. */
  docProgress: number
}

export const getMetadata = (doc: EditedDocument): Metadata => ({
  title: getDocumentDisplayTitle(doc, ''),
  author: getDocumentOverrideOrReal(doc, 'author') || '',
  summary: getSummaries(doc).summary,
  docProgress: getDocumentReadingProgress(doc),
})

/** Keyboards add a blank after a word that they suggest, and Enter a line break. */
const toOneLine = (text: string): string => text.trim().replace(/\s*[\r\n]\s*/g, ' ')

/**
 * What there is to store; nothing when all is as it was. `edits` holds only what the person touched:
 * the rest may have been changed elsewhere meanwhile.
 */
export function getMetadataChanges(doc: EditedDocument, edits: Partial<Metadata>) {
  const current = getMetadata(doc)
  const title = toOneLine(edits.title ?? '')
  const author = toOneLine(edits.author ?? '')
  const summary = edits.summary?.trim() ?? current.summary
  const { docProgress } = { ...current, ...edits }
  const changes = {
    ...(title && title !== current.title && { title }),
    ...(author && author !== current.author && { author }),
    ...(summary !== current.summary && {
      // In any case: one can be generated later, or has been already without this device knowing.
      generated_summary: summary,
      ...(!getSummaries(doc).generatedSummary && { summary }),
    }),
    ...(docProgress !== current.docProgress && { docProgress }),
  }
  return Object.keys(changes).length > 0 ? changes : undefined
}

/** The button beside the progress starts over what was begun, and ends what wasn't. */
export const getNextProgress = (docProgress: number): number => (docProgress > 0 ? 0 : 100)
