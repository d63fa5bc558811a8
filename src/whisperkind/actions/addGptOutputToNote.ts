import { afterOtherNoteWrites } from '#/documents/highlights/afterOtherNoteWrites'
import { updateHighlight, updateHighlightNote } from '#/documents/highlights/highlights'
import { getNoteFromHighlight } from '#/documents/stateGetters'
import { updateDocument } from '#/documents/updateDocument'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { delay } from '#/foundations/delay'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import { DefaultModel, type PromptModel } from '#/foundations/promptTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { openDocNoteSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import type { GptPrompt } from '#/store/state/stateTree'
import { createToast } from '#/store/toasts'
import {
  setFocusedDocumentId,
  setFocusedHighlightId,
  setGPTPromptLoadingStatus,
} from '#/store/transientState'
import {
  closeSheets,
  isOtherSheetOpen,
  reportFailure,
  requestAnswer,
  requireDocument,
  showNotebook,
} from '#/whisperkind/actions/requests'
import { clearPrompt } from '#/whisperkind/gptPrompt'

/** Kept with a highlight whose note has got an answer. */
export interface WhisperkindHighlightData {
  templatedPrompt: string
  renderedPrompt: string
}

/**
 * Puts the answer at the head of the highlight's note, else of the document's. The note can be typed in
 * meanwhile, so it is read only when the answer has come. Tells whether one has.
 */
export async function addGptOutputToNote(
  doc: Pick<Document, 'id'> | null | undefined,
  gptPrompt: GptPrompt | null,
  highlight?: Pick<Highlight, 'id' | 'parent' | 'markdown'> | null,
  prompt = gptPrompt?.prompt,
  systemPrompt = gptPrompt?.systemPrompt,
  model: PromptModel = DefaultModel,
): Promise<boolean> {
  requireDocument(doc)
  await closeSheets()
  if (!prompt) {
    throw new Error('No prompt found')
  }
  try {
    await setGPTPromptLoadingStatus(true)
    if (highlight) {
      setFocusedHighlightId(highlight.id)
    }
    await setMobileSubmenuOpen(highlight ? SubMenu.HighlightNote : SubMenu.DocNote, true)
    const completion = await requestAnswer('/ombrel/api/completion/', {
      template: {
        prompt,
        systemPrompt,
        model,
        documentId: highlight ? highlight.parent : doc.id,
        highlightId: highlight?.id,
        ...getPassage(gptPrompt, highlight?.markdown),
      },
    })
    const answer = completion.gpt3.trim()
    if (highlight) {
      const prompts = { templatedPrompt: prompt, renderedPrompt: completion.prompt }
      await addToHighlightNote(highlight, answer, prompts)
    } else {
      await addToDocumentNote(doc.id, answer)
    }
    return true
  } catch (error) {
    await reportFailure(error, 'Failed to create document note')
    return false
  } finally {
    await setGPTPromptLoadingStatus(false)
    await clearPrompt()
  }
}

/** Any action that ends meanwhile clears what was prepared for a highlight, so its words are its own. */
function getPassage(gptPrompt: GptPrompt | null, words: string | undefined) {
  if (words && words !== gptPrompt?.selection) {
    return { selection: words, expandedSelection: words, focusIndicator: words }
  }
  return {
    selection: gptPrompt?.selection,
    expandedSelection: gptPrompt?.expandedSelection,
    focusIndicator: gptPrompt?.surroundingParagraphContents,
  }
}

const putBefore = (answer: string, note: string | undefined) =>
  note ? `${answer}\n\n${note}` : answer

const addToHighlightNote = (
  { id, parent }: Pick<Highlight, 'id' | 'parent'>,
  answer: string,
  whisperkind: WhisperkindHighlightData,
) =>
  afterOtherNoteWrites(id, async (highlight) => {
    if (!highlight) {
      // Another highlight has taken it up, or it was deleted.
      await addToDocumentNote(parent, answer)
      return
    }
    const note = putBefore(answer, (await getNoteFromHighlight(highlight)).trim())
    await updateHighlightNote(highlight, note, { isUndoable: false, userInteraction: 'gpt' })
    createToast({ content: 'GPT added to highlight', category: 'success' })
    await updateHighlight(id, {
      source_specific_data: { ...highlight.source_specific_data, whisperkind },
    })
    appEventEmitter.emit('whisperkind:highlight', id)
  })

/** The note's sheet would show that of another document, or take the place of a sheet that is in use. */
function isElsewhere(id: string): boolean {
  const { focusedDocumentId } = globalState.getState()
  return (
    (focusedDocumentId !== null && focusedDocumentId !== id) || isOtherSheetOpen(SubMenu.DocNote)
  )
}

async function addToDocumentNote(id: string, answer: string): Promise<void> {
  // Who is writing there goes on: the answer appears above.
  const isTypedIn = (await appEventEmitter.emitAsync('is-note-typed-in', id)).includes(true)
  if (!isTypedIn && globalState.getState().focusedDocumentId === id) {
    // The sidebar takes the sheet's place. What is typed there is saved at its closing, which must come first.
    await setMobileSubmenuOpen(SubMenu.DocNote, false)
    await delay(1)
  }
  await updateDocument(
    id,
    (doc) => {
      doc.notes = putBefore(answer, doc.notes)
    },
    { eventName: 'document-note-updated', userInteraction: 'gpt' },
  )
  const toast = { content: 'GPT added to document note', category: 'success' } as const
  if (isTypedIn || isElsewhere(id)) {
    createToast(toast)
    return
  }
  showNotebook(id, SubMenu.DocNote)
  createToast({
    ...toast,
    buttonText: 'View',
    onButtonClick: () => {
      if (!isElsewhere(id)) {
        void setFocusedDocumentId(id, { userInteraction: null })
        void openDocNoteSubMenu()
      }
    },
  })
}
