/*
 * Asks the server for a list of passages and has the open page highlight them. The text that comes
 * back is parsed as JSON and handed to the page by an event, and the ids that the page returns
 * decide which toast is shown. The loading status and the prepared prompt are global state, so the
 * finally block resets them whatever the outcome.
 */
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document, DocumentTags } from '#/foundations/documents/documentTypes'
import type { Prompt } from '#/foundations/promptTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { setMobileSubmenuOpen } from '#/store/sheets'
import { focusedHighlightIdState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { setGPTPromptLoadingStatus, unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import {
  type CompletionRequest,
  type CompletionResponse,
  closeSheets,
  counted,
  post,
  reportFailure,
  requireDocument,
  showNotebook,
} from '#/whisperkind/actions/requests'
import { clearPrompt } from '#/whisperkind/gptPrompt'

const TAG_NAME = '👻 ai highlighted'

/** The action's own sheet shows nothing, until a highlight is touched: then it holds that one's note. */
const getOwnSheet = () =>
  focusedHighlightIdState.getState().focusedHighlightId ? undefined : SubMenu.HighlightNote

/** The rendered template is the answer here: a list of passages, which the open page looks for. */
export async function generateHighlights(
  doc: Pick<Document, 'id'> | null | undefined,
  { template, system }: Prompt,
): Promise<void> {
  // Stands before the try, so a missing document throws to the caller and makes no toast.
  requireDocument(doc)
  // One that was chosen before would put its note into the sheet that opens here.
  unsetFocusedHighlightIdIfSafe()
  await closeSheets()
  try {
    await setGPTPromptLoadingStatus(true)
    await setMobileSubmenuOpen(SubMenu.HighlightNote, true)
    const response = await post('/ombrel/api/completion/', {
      template: { prompt: template, systemPrompt: system, documentId: doc.id },
    } satisfies CompletionRequest)
    // Off already here, before the page does its work; the call in finally serves the paths that
    // throw earlier.
    await setGPTPromptLoadingStatus(false)
    if (!response.ok) {
      createToast({ content: 'GPT failed, see network response', category: 'error' })
      return
    }
    const { prompt, warnings = [] }: CompletionResponse = await response.json()
    for (const content of warnings) {
      createToast({ content, category: 'warning' })
    }
    const highlights: unknown = JSON.parse(prompt)
    // An empty list passes: finding nothing is no failure.
    if (!Array.isArray(highlights) || highlights.some((text) => typeof text !== 'string')) {
      throw new Error('The answer is no list of texts')
    }
    const tags: DocumentTags = {
      [TAG_NAME]: { name: TAG_NAME, type: 'automatic', created: Date.now() },
    }
    const answers: (string[] | null)[] = await appEventEmitter.emitAsync(
      'highlightMatchingTextBlocks',
      { highlights, parent: doc.id, tags, userInteraction: 'unknown' },
    )
    // An empty array is truthy, so it counts as an answer with 0 highlights. Answers of null, or
    // no listener at all, leave nothing to find.
    const made = answers.find(Boolean)
    if (!made) {
      throw new Error('The document is no longer open')
    }
    showNotebook(doc.id, getOwnSheet())
    createToast(
      made.length > 0
        ? { content: `Generated ${counted(made.length, 'highlight')}`, category: 'success' }
        : { content: "Couldn't find any meaningful highlights", category: 'info' },
    )
  } catch (error) {
    await reportFailure(error, 'Failed extracting highlights')
  } finally {
    await setGPTPromptLoadingStatus(false)
    // Reached after failures and the early return too. The sheet is worked out afresh, since a
    // highlight may have been touched meanwhile.
    showNotebook(doc.id, getOwnSheet())
    await clearPrompt()
  }
}
