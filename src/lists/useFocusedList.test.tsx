// @vitest-environment happy-dom
import { NavigationContext } from '@react-navigation/native'
import { act, renderHook, waitFor } from '@testing-library/react'
import type { ComponentProps } from 'react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { useFocusedList } from '#/lists/useFocusedList'
import { setCurrentlyReadingDocumentAndId } from '#/reading/opening/openDocumentState'
import { focusFormerList } from '#/store/lists/focusedList'
import { globalState } from '#/store/state/globalState'

/**
 * Stands in for a focused screen. `useFocusEffect` runs its effects at once as `isFocused` is
 * true, and since the listeners are never called, the screen never loses focus. What changes in
 * the test therefore comes from the open document alone.
 */
const shownScreen = {
  isFocused: () => true,
  addListener: () => () => {},
} as unknown as ComponentProps<typeof NavigationContext.Provider>['value']

test('the list on screen is in force again when a document opened from elsewhere is closed', async () => {
  await startTestLibrary()
  const mangoQuery = { selector: { triage_status: 'later' } }
  // Differs from `mangoQuery`, so that the checks can tell which of the two lists is in force.
  const listOfDocument = { selector: { triage_status: 'feed' } }
  const getQuery = () => globalState.getState().focusedDocumentListQuery

  renderHook(
    () => useFocusedList({ list: { listId: 'L', routeName: 'later' }, params: {}, mangoQuery }),
    {
      wrapper: ({ children }) => (
        <NavigationContext.Provider value={shownScreen}>{children}</NavigationContext.Provider>
      ),
    },
  )
  await waitFor(() => expect(getQuery()).toEqual(mangoQuery))
  expect(globalState.getState()).toMatchObject({
    listOnScreen: { listId: 'L', mangoQuery },
    mobileFocusedListState: { routeName: 'later', isFeedView: false },
  })

  // As the bar does that leads back to a document.
  await act(async () => {
    // The list goes first, while no document is open. Once 'doc' is open the hook counts as
    // covered and its cleanup clears `listOnScreen`, but `focusList` leaves the query alone, so
    // `listOfDocument` stays instead of turning null.
    await focusFormerList(listOfDocument)
    await setCurrentlyReadingDocumentAndId(null, 'doc')
  })
  expect(getQuery()).toEqual(listOfDocument)
  expect(globalState.getState()).toMatchObject({
    listOnScreen: null,
    mobileFocusedListState: { routeName: 'splitByNothing' },
  })
  // With no document open the list is no longer covered, so the effect runs again and puts its own
  // query back.
  await act(() => setCurrentlyReadingDocumentAndId(null, null))
  await waitFor(() => expect(getQuery()).toEqual(mangoQuery))
})
