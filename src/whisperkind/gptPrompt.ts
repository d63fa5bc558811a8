import type { GptPrompt } from '#/store/state/stateTree'
import { updatePropertyInState, updateState } from '#/store/state/updateState'

/** The prompt that is being composed, on its way from sheet to sheet. */

const BLANK: GptPrompt = {
  prompt: '',
  systemPrompt: '',
  selection: '',
  expandedSelection: '',
  surroundingParagraphContents: '',
}

/** In the store when this returns. */
export function setPrompt(prompt: string, systemPrompt?: string): string {
  void updateState(
    (state) => {
      state.gptPrompt = { ...(state.gptPrompt ?? BLANK), prompt, systemPrompt }
    },
    { eventName: 'gpt-prompt-manual', userInteraction: 'unknown' },
  )
  return prompt
}

export async function clearPrompt(): Promise<void> {
  await updatePropertyInState('gptPrompt', null, {
    eventName: 'gpt-prompt',
    userInteraction: 'unknown',
  })
}
