import { getDocumentOverrideOrReal } from '#/foundations/documentAccessors'
import { isDocumentWithSummary } from '#/foundations/documentPredicates'
import type { Document } from '#/foundations/documentTypes'

/** The summary that was generated goes before the one that the document brought along. */
export function getSummaries(document: Document): {
  generatedSummary?: string
  extractedSummary?: string
  summary: string
} {
  if (!isDocumentWithSummary(document)) {
    return { summary: '' }
  }
  const generatedSummary = getDocumentOverrideOrReal(document, 'generated_summary') || undefined
  const extractedSummary = getDocumentOverrideOrReal(document, 'summary') || undefined
  return {
    generatedSummary,
    extractedSummary,
    summary: generatedSummary ?? extractedSummary ?? '',
  }
}
