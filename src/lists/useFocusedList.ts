import { useFocusEffect } from '@react-navigation/native'
import { useCallback } from 'react'
import type { FilteredView, MangoQuery } from '#/foundations/stateTypes'
import type { DocumentListData } from '#/lists/listQuery'
import { useCurrentlyReadingDocumentId } from '#/reading/opening/openDocumentState'
import {
  setFocusedDocumentListQuery,
  updateFocusedMobileListState,
  updateMobileCurrentFocusedDocumentListId,
} from '#/store/lists/focusedList'
import { setFocusedDocumentId } from '#/store/transientState'
import type { DocumentListRouteParams } from '#/ui/routes'

/** While the screen shows, actions taken elsewhere go by its list. */
export function useFocusedList({
  list: { listId, routeName },
  params: { isFeedView = false, isFilteredView = false, filterQuery },
  mangoQuery,
  savedView,
}: {
  list: Pick<DocumentListData, 'listId' | 'routeName'>
  params: DocumentListRouteParams
  mangoQuery?: MangoQuery
  savedView?: FilteredView
}): void {
  // An open document lies over the screen, and may have been opened from another list.
  const isDocumentOpen = useCurrentlyReadingDocumentId() !== null
  useFocusEffect(
    useCallback(() => {
      if (mangoQuery && !isDocumentOpen) {
        void setFocusedDocumentListQuery(mangoQuery)
      }
    }, [mangoQuery, isDocumentOpen]),
  )
  useFocusEffect(
    useCallback(() => {
      void updateMobileCurrentFocusedDocumentListId(listId)
    }, [listId]),
  )
  useFocusEffect(
    useCallback(() => {
      void updateFocusedMobileListState({
        isFeedView,
        isFilteredView,
        savedFilterView: savedView,
        routeName,
        filterQuery,
      })
    }, [isFeedView, isFilteredView, savedView, routeName, filterQuery]),
  )
  useFocusEffect(
    useCallback(() => {
      void setFocusedDocumentId(null, { userInteraction: 'unknown' })
    }, []),
  )
}
