import { isSplitBySeen } from '#/filters-compiler/selectors'
import { getQueryOfView } from '#/filters-compiler/viewConstants'
import type { MangoQuery, StateUpdateOptions } from '#/foundations/stateTypes'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import type { GlobalState, ListOnScreen, MobileFocusedListState } from '#/store/state/stateTree'
import { updatePropertyInState, updateState } from '#/store/state/updateState'

/**
 * Two lists matter outside their screen. Sheets and bulk actions go by the list on screen. Reading
 * and listening go on through the focused list, which stays in force beneath an open document.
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

/** Only for the screen of a list itself. */
export async function setListOnScreen(list: ListOnScreen | null): Promise<void> {
  await updateState((state) => {
    state.listOnScreen = list
  }, makeOptions('list-on-screen-updated'))
}

/** What a bulk action would change. */
export const useQueryOnScreen = (): MangoQuery | null =>
  globalState(({ listOnScreen }) => listOnScreen?.mangoQuery ?? null)

/** Of a saved view, or of a list that nobody has saved. */
export const getFilterQueryOnScreen = ({ listOnScreen }: GlobalState): string | undefined =>
  getQueryOfView(listOnScreen?.savedFilterView) || listOnScreen?.filterQuery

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

/** For a document that is opened past the screen of its list, of which only the query is known by then. */
export async function focusFormerList(query: MangoQuery | null): Promise<void> {
  const { SplitByNothing, SplitBySeenStatusUnseen } = FilteredViewScreen
  const routeName = query ? (isSplitBySeen(query) ? SplitBySeenStatusUnseen : SplitByNothing) : ''
  await setFocusedDocumentListQuery(query)
  await updateFocusedMobileListState({ isFeedView: false, isFilteredView: false, routeName })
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
