/*
 * Checks two promises of the focused list: focusing the same list twice leaves the state as it
 * was, and a stored list query is only given back when its text parses to an object with a
 * selector.
 */
import { beforeEach, expect, test } from 'vitest'
import {
  getCurrentlyReadingListQuery,
  setFocusedDocumentListQuery,
  updateFocusedMobileListState,
} from '#/store/lists/focusedList'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('focusing the same list again changes nothing', async () => {
  const focus = async () => {
    await setFocusedDocumentListQuery({ selector: { category: 'article' } })
    await updateFocusedMobileListState({ isFeedView: false, isFilteredView: true, routeName: 'x' })
    return globalState.getState()
  }
  const first = await focus()
  expect(first.mobileFocusedListState).toMatchObject({ routeName: 'x' })
  // The second round passes new but equal objects. toBe compares by identity, so even an equal
  // copy of the state would fail here.
  expect(await focus()).toBe(first)
})

// Of the texts that give null, 'null' and '7' parse but are no objects, and the cut-off one makes
// JSON.parse throw. Undefined is turned away before any parsing.
test.each([
  [JSON.stringify({ selector: { a: 1 } }), { selector: { a: 1 } }],
  ['null', null],
  ['{"selector', null],
  ['7', null],
  [undefined, null],
])('the stored list query %s gives %j', async (currentlyReadingListQuery, query) => {
  await updateState(
    (state) => void Object.assign(state.persistent, { currentlyReadingListQuery }),
    {
      eventName: 'test',
    },
  )
  expect(getCurrentlyReadingListQuery()).toEqual(query)
})
