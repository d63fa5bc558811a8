/*
 * Joins the state of the summary generation in the store with the summary of one document.
 * `useGeneration` gives the flag and the prompt, and `useSummary` adds the document's text and a
 * function that starts a generation with that prompt.
 */
import { useEffect } from 'react'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import { type Prompt, PromptScopeType, PromptType } from '#/foundations/promptTypes'
import { globalState } from '#/store/state/globalState'
import { generateSummary } from '#/whisperkind/actions/generateSummary'
import { useOverrideOrRealPrompt } from '#/whisperkind/prompts/promptHooks'
import { resetMarkOfOtherDocument } from '#/whisperkind/summary/summaryState'

interface Summary {
  summary: string
  generate: () => Promise<void>
  isGenerating: boolean
  isGenerated: boolean
  summarizePrompt: Prompt
}

/** For where a summary can be asked for. What only shows one, as a row does, takes `getSummaries`. */
export function useSummary(doc: Document | null | undefined): Summary {
  const generation = useGeneration(doc?.id)
  const summaries = doc && getSummaries(doc)
  return {
    ...generation,
    summary: summaries?.summary ?? '',
    isGenerated: Boolean(summaries?.generatedSummary),
    generate: () => generateSummary(doc, generation.summarizePrompt),
  }
}

export function useGeneration(docId: string | undefined) {
  // Runs on mounting and when the id changes. Going from document A to B takes down a flag that
  // was set for A, while opening A again leaves it.
  useEffect(() => resetMarkOfOtherDocument(docId), [docId])
  return {
    isGenerating: globalState((state) => state.isDocumentSummaryGenerating),
    summarizePrompt: useOverrideOrRealPrompt(
      PromptScopeType.Automatic,
      PromptType.SummarizeDocument,
    ),
  }
}
