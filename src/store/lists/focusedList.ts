import { isEqual } from 'lodash-es'
import type { FilteredView, MangoQuery, StateUpdateOptions } from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import type { MobileFocusedListState } from '#/store/state/stateTree'
import { CancelStateUpdate, updatePropertyInState, updateState } from '#/store/state/updateState'

/**
 * The document list that a person works in. Actions taken elsewhere (bulk actions, the next
 * document, listening) go by it; it stays in force until another list takes its place.
 */

const makeOptions = (eventName: string): StateUpdateOptions => ({
  eventName,
  isUndoable: false,
  shouldCreateUserEvent: false,
  userInteraction: 'unknown',
})

export async function setFocusedDocumentListQuery(query: MangoQuery | null): Promise<void> {
  await updatePropertyInState(
    'focusedDocumentListQuery',
    query,
    makeOptions('current-document-ids-list-query-updated'),
  )
}

export async function updateMobileCurrentFocusedDocumentListId(listId: string): Promise<void> {
  await updatePropertyInState(
    'mobileCurrentFocusedDocumentListId',
    listId,
    makeOptions('current-focused-document-list-updated'),
  )
}

export async function updateFocusedMobileListState({
  isFeedView,
  isFilteredView,
  savedFilterView,
  routeName,
  filterQuery,
}: MobileFocusedListState): Promise<void> {
  await updatePropertyInState(
    'mobileFocusedListState',
    { isFeedView, isFilteredView, savedFilterView, routeName, filterQuery },
    makeOptions('mobile-focused-list-state-updated'),
  )
}

export async function updateFocusedMobileListStateFilteredView({
  savedFilteredView,
}: {
  savedFilteredView: FilteredView | undefined
}): Promise<void> {
  await updateState((state) => {
    if (isEqual(state.mobileFocusedListState.savedFilterView, savedFilteredView)) {
      throw new CancelStateUpdate()
    }
    state.mobileFocusedListState.savedFilterView = savedFilteredView
  }, makeOptions('mobile-focused-list-state-saved-filtered-view-updated'))
}

/** The list from which the document that is being read was opened. */
export function getCurrentlyReadingListQuery(): MangoQuery | null {
  const { currentlyReadingListQuery } = globalState.getState().persistent
  if (typeof currentlyReadingListQuery !== 'string') {
    return null
  }
  try {
    const query: unknown = JSON.parse(currentlyReadingListQuery)
    return isMangoQuery(query) ? query : null
  } catch {
    // Written by another client; without it only the step to the next document is missing.
    return null
  }
}

function isMangoQuery(value: unknown): value is MangoQuery {
  return typeof value === 'object' && value !== null && 'selector' in value
}
