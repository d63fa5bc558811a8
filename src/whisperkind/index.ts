/** What other rooms may use of the assistant, beside its sheets and its switch. */

export { getSummaries } from '#/foundations/documents/summaries'
export {
  DefaultModel,
  PromptModel,
  PromptResponseAction,
  PromptReturnType,
  PromptScope1,
  PromptScopeType,
  PromptsVersion,
  PromptType,
} from '#/foundations/promptTypes'
export { addGptOutputToNote } from '#/whisperkind/actions/addGptOutputToNote'
export { generateHighlights } from '#/whisperkind/actions/generateHighlights'
export { generateSummary } from '#/whisperkind/actions/generateSummary'
export { generateTags } from '#/whisperkind/actions/generateTags'

export {
  useFlatOverrideOrRealPromptScopes,
  useOverrideOrRealPrompt,
  useTransformedPrompts as transformPrompts,
} from '#/whisperkind/prompts/promptHooks'
export { useDefaultPrompts } from '#/whisperkind/prompts/useDefaultPrompts'
export { useSummary } from '#/whisperkind/summary/summaryHooks'
