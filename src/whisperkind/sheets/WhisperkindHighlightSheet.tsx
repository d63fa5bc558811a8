/*
 * Lists the prompts for the focused highlight and sends the one that is pressed. While the sheet
 * is mounted, `usePreparedHighlight` keeps the highlight's text and its surroundings in the
 * store's `gptPrompt`. Picking a prompt adds the template and the system prompt to that same
 * object. It then goes to `addGptOutputToNote`, or stays in the store for the input sheet if the
 * template asks for a text.
 */
import { getDocumentLanguage } from '#/foundations/documents/documentAccessors'
import { type Prompt, PromptScopeType } from '#/foundations/promptTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { getWords } from '#/foundations/text/text'
import { useFocusedPartialDocument } from '#/store/documentHooks'
import { openInputGptSubMenu, setMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { addGptOutputToNote } from '#/whisperkind/actions/addGptOutputToNote'
import { setPrompt } from '#/whisperkind/gptPrompt'
import { getInputLabel } from '#/whisperkind/prompts/inputMarker'
import { useFlatOverrideOrRealPromptScopes } from '#/whisperkind/prompts/promptHooks'
import {
  type FocusedHighlight,
  useFocusedHighlight,
} from '#/whisperkind/sheets/useFocusedHighlight'
import { usePreparedHighlight } from '#/whisperkind/sheets/usePreparedHighlight'
import { isListed, PromptList, WhisperkindSheet } from '#/whisperkind/sheets/WhisperkindSheet'

const FEWEST_WORDS_OF_A_PASSAGE = 5

/** The prompts for the focused highlight. Every answer goes into its note. */
export function WhisperkindHighlightSheet() {
  const highlight = useFocusedHighlight()
  usePreparedHighlight(highlight)
  return (
    <WhisperkindSheet sheet={SubMenu.HighlightGptPrompt}>
      {highlight ? <Prompts highlight={highlight} /> : null}
    </WhisperkindSheet>
  )
}

function Prompts({ highlight }: { highlight: FocusedHighlight }) {
  const [doc] = useFocusedPartialDocument(['id', 'category', 'language', 'overrides'])
  const language = getDocumentLanguage(doc) || 'unknown'
  // Its Markdown has the addresses of links, too.
  const { content } = highlight
  // A highlight of three words gets the prompts of the Word scope, and one of five or more those
  // of Passage. If the content is empty, the test is falsy and Passage is taken as well.
  const isWord = content && getWords(content, language).length < FEWEST_WORDS_OF_A_PASSAGE
  const prompts = useFlatOverrideOrRealPromptScopes(
    isWord ? PromptScopeType.Word : PromptScopeType.Passage,
  )
  const run = ({ template, system, model }: Prompt) => {
    void setMobileSubmenuOpen(SubMenu.HighlightGptPrompt, false)
    setPrompt(template, system)
    if (getInputLabel(template)) {
      void openInputGptSubMenu()
    } else if (template) {
      // Read only now, after `setPrompt`, so that it holds the picked template together with the
      // prepared selection.
      const { gptPrompt } = globalState.getState()
      void addGptOutputToNote(doc, gptPrompt, highlight, template, system, model)
    }
  }
  return <PromptList prompts={prompts.filter(isListed)} onPress={run} />
}
