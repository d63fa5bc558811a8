import { delay } from '#/foundations/delay'
import { SubMenu } from '#/foundations/screenEnums'
import { globalState } from '#/store/state/globalState'
import { setFocusedHighlightId } from '#/store/transientState'

/**
 * Focusing another highlight closes the sheets of the one before; only after that can the new one's
 * sheet be opened.
 */
export async function openHighlightSheet(id: string, open: () => Promise<void>): Promise<void> {
  setFocusedHighlightId(id)
  await delay()
  await open()
}

const HIGHLIGHT_SHEETS: SubMenu[] = [
  SubMenu.HighlightNote,
  SubMenu.HighlightTags,
  SubMenu.HighlightGptPrompt,
  SubMenu.InputGptPrompt,
]

export const isHighlightSheetOpen = (): boolean =>
  globalState.getState().cmdPalette.openSubmenus.some((sheet) => HIGHLIGHT_SHEETS.includes(sheet))
