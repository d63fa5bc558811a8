import type { Library } from '../library/library'
import { promptSet } from './promptSet'
import type { PromptText } from './runPrompt'

/** As the account's owner has reworded it, else as it is built in. */
export function automaticPrompt(
  library: Library,
  type: 'SUMMARIZE_DOCUMENT' | 'TAG_DOCUMENT',
): PromptText {
  const { prompts } = promptSet.data.find((scope) => scope.type === 'AUTOMATIC')!
  const builtIn = prompts.find((prompt) => prompt.type === type)!
  const own = library.state.settings.overriddenPrompts2?.['AUTOMATIC']?.[type]
  return { template: own?.template ?? builtIn.template, system: own?.system ?? builtIn.system }
}
