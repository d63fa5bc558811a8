/*
 * Lists the prompts for the focused document and starts the action of the one that is pressed.
 * `Prompts` gathers them from several scopes and leaves out those that make highlights where none
 * can be made. `run` closes the sheet and puts the prompt into the store. It then opens the input
 * sheet if the template asks for a text, or else calls the generator that fits the prompt's
 * response action.
 */
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  type Prompt,
  PromptResponseAction,
  PromptReturnType,
  PromptScopeType,
  PromptType,
} from '#/foundations/promptTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { openInputGptSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { VisiblePanel } from '#/store/window/visiblePanel'
import { addGptOutputToNote } from '#/whisperkind/actions/addGptOutputToNote'
import { generateHighlights } from '#/whisperkind/actions/generateHighlights'
import { generateSummary } from '#/whisperkind/actions/generateSummary'
import { generateTags } from '#/whisperkind/actions/generateTags'
import { setPrompt } from '#/whisperkind/gptPrompt'
import { getInputLabel } from '#/whisperkind/prompts/inputMarker'
import {
  useFlatOverrideOrRealPromptScopes,
  useOverrideOrRealPrompt,
} from '#/whisperkind/prompts/promptHooks'
import { isListed, PromptList, WhisperkindSheet } from '#/whisperkind/sheets/WhisperkindSheet'

interface WhisperkindDocumentSheetProps {
  /** Highlights can only be made in the page of an open document. */
  openDocumentId: string | null
}

/** The prompts for the whole of the focused document. */
export function WhisperkindDocumentSheet(props: WhisperkindDocumentSheetProps) {
  return (
    <WhisperkindSheet sheet={SubMenu.DocumentGptPrompt}>
      <Prompts {...props} />
    </WhisperkindSheet>
  )
}

function Prompts({ openDocumentId }: WhisperkindDocumentSheetProps) {
  const [doc] = useFocusedPartialDocument(['id', 'category'])
  // While no document is loaded, its id is undefined and not equal to a null `openDocumentId`, so
  // highlights are not offered.
  const canHighlight = doc?.id === openDocumentId && doc?.category !== Category.PDF
  // The hooks run on each render whatever `canHighlight` says, and the list is narrowed
  // afterwards: React needs the same hooks in the same order each time.
  const prompts = [
    ...useFlatOverrideOrRealPromptScopes(
      PromptScopeType.Document,
      PromptScopeType.Automatic,
    ).filter(isListed),
    useOverrideOrRealPrompt(PromptScopeType.DocumentSpecial, PromptType.HighlightDocument),
  ].filter(
    ({ responseAction }) =>
      canHighlight || responseAction !== PromptResponseAction.CreateHighlights,
  )
  // A press has no effect as long as there is no document to work on.
  return <PromptList prompts={prompts} onPress={(prompt) => doc && void run(doc, prompt)} />
}

async function run(doc: Pick<Document, 'id'>, prompt: Prompt): Promise<void> {
  const { template, system, model, responseAction, returnType } = prompt
  void setMobileSubmenuOpen(SubMenu.DocumentGptPrompt, false)
  // This must come before the input sheet opens, as that sheet takes the prompt from the store
  // when it mounts.
  setPrompt(template, system)
  if (getInputLabel(template)) {
    return openInputGptSubMenu()
  }
  if (responseAction === PromptResponseAction.AppendToNote) {
    // The object carries only the two prompts and no selection, and null stands in the place of
    // the highlight, because the question is about the whole document.
    const gptPrompt = { prompt: template, systemPrompt: system }
    await addGptOutputToNote(doc, gptPrompt, null, template, system, model)
    return
  }
  if (responseAction === PromptResponseAction.UpdateSummary) {
    appEventEmitter.emit('document-sidebar:setVisiblePanel', VisiblePanel.Info)
    return generateSummary(doc, prompt)
  }
  // The order matters: the two actions above take prompts that return text, and with this check
  // before them those prompts would be refused.
  if (returnType === PromptReturnType.Text) {
    throw new Error(`Return type "text" is not supported for response action: ${responseAction}`)
  }
  if (responseAction === PromptResponseAction.CreateHighlights) {
    return generateHighlights(doc, prompt)
  }
  if (responseAction === PromptResponseAction.CreateTags) {
    return generateTags(doc, prompt)
  }
  // A prompt that has no response action ends here, too.
  throw new Error(`Unknown response action: ${responseAction}`)
}
