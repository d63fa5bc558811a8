/*
 * Generates a summary on request and keeps it in component state alone. The hook takes the prompt
 * from `useGeneration`, passes it to `getGeneratedSummary`, and remembers the text together with
 * the document's id.
 */
import { useState } from 'react'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import type { Prompt } from '#/foundations/promptTypes'
import { summarize } from '#/whisperkind/actions/generateSummary'
import { useGeneration } from '#/whisperkind/summary/summaryHooks'

/** Stores nothing. Null after a failure, which the person has been told of. */
export const getGeneratedSummary = (
  doc: Pick<Document, 'id'> | null | undefined,
  prompt: Prompt,
): Promise<string | null> => summarize(doc, prompt)

const logger = makeLogger('whisperkind/hooks')

/** A summary that is shown and not stored. */
export function useGenerateSummary(doc: Document) {
  const generation = useGeneration(doc.id)
  const [generated, setGenerated] = useState<{ docId: string; text: string | null }>()
  // Text made for another document counts as none, so changing documents needs no reset.
  const summary = generated?.docId === doc.id ? generated.text : null
  const generate = async () => {
    let text: string | null = null
    try {
      text = await getGeneratedSummary(doc, generation.summarizePrompt)
    } catch (error) {
      logger.error('Failed to generate summary', { error })
    }
    // Runs after a failure too, with null, which clears an older summary. The id is that of the
    // document `generate` was created for, even if another is shown by now.
    setGenerated({ docId: doc.id, text })
  }
  return { ...generation, summary, isGenerated: summary !== null, generate }
}
