import { useEffect } from 'react'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { captureException } from '#/platform/crashReporter'
import { globalState } from '#/store/state/globalState'
import { updatePropertyInState } from '#/store/state/updateState'
import type { FocusedHighlight } from '#/whisperkind/sheets/useFocusedHighlight'

/**
 * Keeps the highlight's text and what stands around it ready for a prompt. Any action that ends clears
 * both, so they are then prepared again.
 */
export function usePreparedHighlight(highlight: FocusedHighlight | null): void {
  const { id, markdown, location } = highlight ?? {}
  const isCleared = globalState(({ gptPrompt }) => gptPrompt === null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the clearing is a reason to prepare
  useEffect(() => {
    if (!id || !markdown) {
      return
    }
    let isCurrent = true
    if (globalState.getState().gptPrompt?.selection !== markdown) {
      prepare(markdown)
    }
    if (!location) {
      // Made on the pages of a PDF: the reading page knows nothing of it.
      return
    }
    contentFrame.getSurroundingTextForHighlight(id).then(
      (surroundings) => isCurrent && prepare(markdown, surroundings),
      (error) =>
        captureException(new Error('Failed to fetch surrounding context'), {
          highlightId: id,
          error,
        }),
    )
    return () => {
      isCurrent = false
    }
  }, [id, markdown, location, isCleared])
}

/** A prompt that was picked while the page was being asked stays. */
function prepare(selection: string, surroundings?: string): void {
  const { gptPrompt } = globalState.getState()
  void updatePropertyInState(
    'gptPrompt',
    {
      prompt: '',
      ...(gptPrompt?.selection === selection && gptPrompt),
      selection,
      expandedSelection: selection,
      surroundingParagraphContents: surroundings || selection,
    },
    { eventName: 'cmd-palette-gpt-opening', userInteraction: 'keyup' },
  )
}
