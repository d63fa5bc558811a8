import { useEffect } from 'react'
import { type TakenList, takeList } from '#/documents/bulk/takeList'
import { useQueryOnScreen } from '#/store/lists/focusedList'
import { useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'

let offeredList: Promise<TakenList> | undefined

/**
 * Takes the list on screen as a menu over it opens, which may itself mark or move the documents. Answers
 * whether there is one.
 */
export function useOfferOfList(): boolean {
  const isMenuOpen = useMobileSubmenuOpen()
  const hasList = useQueryOnScreen() !== null
  // biome-ignore lint/correctness/useExhaustiveDependencies(hasList): the list may come after the menu
  useEffect(() => {
    const query = globalState.getState().listOnScreen?.mangoQuery
    if (isMenuOpen && query) {
      offeredList = takeList(query)
      // Told to whoever goes on to the bulk actions.
      offeredList.catch(() => {})
    }
  }, [isMenuOpen, hasList])
  return hasList
}

export const getOfferedList = (): Promise<TakenList> | undefined => offeredList
