import { useEffect, useState } from 'react'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import { makeLogger } from '#/foundations/logger'
import { type Prompt, PromptScopeType, PromptType } from '#/foundations/promptTypes'
import { globalState } from '#/store/state/globalState'
import { generateSummary, getGeneratedSummary } from '#/whisperkind/actions/generateSummary'
import { useOverrideOrRealPrompt } from '#/whisperkind/prompts/promptHooks'
import { resetMarkOfOtherDocument } from '#/whisperkind/summary/summaryState'

const logger = makeLogger('whisperkind/hooks')

interface Summary<Text> {
  summary: Text
  generate: () => Promise<void>
  isGenerating: boolean
  isGenerated: boolean
  summarizePrompt: Prompt
}

/** For where a summary can be asked for. What only shows one, as a row does, takes `getSummaries`. */
export function useSummary(doc: Document | null | undefined): Summary<string> {
  const generation = useGeneration(doc?.id)
  const summaries = doc && getSummaries(doc)
  return {
    ...generation,
    summary: summaries?.summary ?? '',
    isGenerated: Boolean(summaries?.generatedSummary),
    generate: () => generateSummary(doc, generation.summarizePrompt),
  }
}

/** A summary that is shown and not stored. */
export function useGenerateSummary(doc: Document): Summary<string | null> {
  const generation = useGeneration(doc.id)
  const [generated, setGenerated] = useState<{ docId: string; text: string | null }>()
  const summary = generated?.docId === doc.id ? generated.text : null
  const generate = async () => {
    let text: string | null = null
    try {
      text = await getGeneratedSummary(doc, generation.summarizePrompt)
    } catch (error) {
      logger.error('Failed to generate summary', { error })
    }
    setGenerated({ docId: doc.id, text })
  }
  return { ...generation, summary, isGenerated: summary !== null, generate }
}

function useGeneration(docId: string | undefined) {
  useEffect(() => resetMarkOfOtherDocument(docId), [docId])
  return {
    isGenerating: globalState((state) => state.isDocumentSummaryGenerating),
    summarizePrompt: useOverrideOrRealPrompt(
      PromptScopeType.Automatic,
      PromptType.SummarizeDocument,
    ),
  }
}
