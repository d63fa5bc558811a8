/*
 * Has the server summarize a document and, where a store function is given, saves the text with
 * it. generateSummary is summarize with such a function; summarize alone hands back the text, or
 * null after a failure that it has reported.
 */
import { getDocument } from '#/documents/stateGetters'
import type { Document } from '#/foundations/documents/documentTypes'
import type { Prompt } from '#/foundations/promptTypes'
import {
  closeSheets,
  reportFailure,
  requestAnswer,
  requireDocument,
} from '#/whisperkind/actions/requests'
import {
  resetDocumentSummaryGeneration,
  startDocumentSummaryGeneration,
  stopDocumentSummaryGeneration,
  updateGeneratedDocumentSummary,
} from '#/whisperkind/summary/summaryState'

type Doc = Pick<Document, 'id'> | null | undefined

export async function generateSummary(doc: Doc, prompt: Prompt): Promise<void> {
  requireDocument(doc)
  // Read before the request, so that a summary written during the wait can be told from this one
  // and kept.
  const own = (await getDocument(doc.id))?.overrides?.generated_summary
  await summarize(doc, prompt, (docId, summary) =>
    updateGeneratedDocumentSummary(docId, summary, own),
  )
}

export async function summarize(
  doc: Doc,
  { template, system, model }: Prompt,
  store?: (docId: string, summary: string) => Promise<unknown>,
): Promise<string | null> {
  requireDocument(doc)
  void closeSheets()
  try {
    await startDocumentSummaryGeneration('unknown', doc.id)
    const { gpt3: summary } = await requestAnswer('/ombrel/api/completion', {
      template: { prompt: template, systemPrompt: system, model, documentId: doc.id },
    })
    // Inside the try, so a failed save is reported as a failed summary and null is returned.
    await store?.(doc.id, summary)
    await stopDocumentSummaryGeneration('unknown')
    return summary
  } catch (error) {
    await reportFailure(error, 'Failed to generate summary')
    await resetDocumentSummaryGeneration('unknown')
    return null
  }
}
