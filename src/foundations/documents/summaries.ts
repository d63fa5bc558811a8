import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import { isDocumentWithSummary } from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'

export type SummarizedDocument = Pick<
  Document,
  'category' | 'summary' | 'generated_summary' | 'overrides'
>

/** The summary that was generated goes before the one that the document brought along. */
export function getSummaries(document: SummarizedDocument): {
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
