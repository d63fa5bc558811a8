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
  const generated = getDocumentOverrideOrReal(document, 'generated_summary')
  // One that was written while there was no generated one stands in the place of both.
  const isWritten = generated === document.overrides?.summary
  const generatedSummary = isWritten ? undefined : generated || undefined
  const extractedSummary = getDocumentOverrideOrReal(document, 'summary') || undefined
  return {
    generatedSummary,
    extractedSummary,
    summary: generatedSummary ?? extractedSummary ?? '',
  }
}
