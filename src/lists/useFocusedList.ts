import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import type { FilteredView, MangoQuery } from '#/foundations/stateTypes'
import type { DocumentListData } from '#/lists/listQuery'
import {
  documentOmbrelNavigationState,
  useCurrentlyReadingDocumentId,
} from '#/reading/opening/openDocumentState'
import {
  setFocusedDocumentListQuery,
  setListOnScreen,
  updateFocusedMobileListState,
} from '#/store/lists/focusedList'
import { globalState } from '#/store/state/globalState'
import type { ListOnScreen } from '#/store/state/stateTree'
import { setFocusedDocumentId } from '#/store/transientState'
import type { DocumentListRouteParams } from '#/ui/routes'

/** Makes the list the one on screen, for exactly as long as it can be seen. */
export function useFocusedList({
  list: { listId, routeName },
  params: { isFeedView = false, isFilteredView = false, isOverDocument = false, filterQuery },
  mangoQuery = null,
  savedView: savedFilterView,
}: {
  list: Pick<DocumentListData, 'listId' | 'routeName'>
  params: DocumentListRouteParams
  mangoQuery?: MangoQuery | null
  savedView?: FilteredView
}): void {
  const isCovered = useCurrentlyReadingDocumentId() !== null && !isOverDocument
  useFocusEffect(
    useCallback(() => {
      if (!isCovered) {
        const facts = { isFeedView, isFilteredView, savedFilterView, routeName, filterQuery }
        return showList({ ...facts, listId, mangoQuery })
      }
    }, [
      isCovered,
      isFeedView,
      isFilteredView,
      savedFilterView,
      routeName,
      filterQuery,
      listId,
      mangoQuery,
    ]),
  )
  useFocusEffect(
    useCallback(() => {
      void setFocusedDocumentId(null, { userInteraction: 'unknown' })
    }, []),
  )
}

const NO_LIST = { isFeedView: false, isFilteredView: false, routeName: '', mangoQuery: null }

/** Returns what takes it off the screen again. */
function showList(list: ListOnScreen): () => void {
  void setListOnScreen(list)
  focusList(list)
  return () => {
    // The next screen may have come before this one hears that it has gone.
    if (globalState.getState().listOnScreen === list) {
      void setListOnScreen(null)
      focusList(NO_LIST)
    }
  }
}

/** An open document keeps the list that it was opened from. */
function focusList(list: Omit<ListOnScreen, 'listId'>): void {
  if (documentOmbrelNavigationState.getState().currentlyReadingId === null) {
    void setFocusedDocumentListQuery(list.mangoQuery)
    void updateFocusedMobileListState(list)
  }
}
