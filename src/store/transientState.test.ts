import { beforeEach, expect, test } from 'vitest'
import { focusedHighlightIdState, globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import {
  addRouteToNavigationStack,
  setAppearancePanelOpen,
  setFocusedDocumentId,
  setFocusedHighlightId,
  setHighlightIdToOpenAt,
  setHighlightResizeState,
  unsetFocusedHighlightIdIfSafe,
} from '#/store/transientState'

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('an open dropdown holds the focus in the list behind it', async () => {
  await setFocusedDocumentId('a', { userInteraction: 'tap' })
  await setAppearancePanelOpen(true, {})
  await setFocusedDocumentId('b', { userInteraction: 'scroll' })
  expect(globalState.getState().focusedDocumentId).toBe('a')
  await setFocusedDocumentId('b', { forceIfDropdownOpen: true })
  expect(globalState.getState().focusedDocumentId).toBe('b')
  await setAppearancePanelOpen(false, {})
  await setFocusedDocumentId('c', {})
  expect(globalState.getState().focusedDocumentId).toBe('c')
})

test('a highlight that is being resized keeps the focus', async () => {
  const { highlightResizeState } = globalState.getState()
  const getFocused = () => focusedHighlightIdState.getState().focusedHighlightId
  setFocusedHighlightId('a')
  await setHighlightResizeState({ ...highlightResizeState, status: 'actively-resizing' })
  unsetFocusedHighlightIdIfSafe()
  expect(getFocused()).toBe('a')
  await setHighlightResizeState(highlightResizeState)
  unsetFocusedHighlightIdIfSafe()
  expect(getFocused()).toBeNull()
})

test('the last five routes are kept, and the newest that is no filter page', async () => {
  for (const route of ['/1', '/2', '/3', '/4', '/filter/5', '/filter/6']) {
    await addRouteToNavigationStack(route)
  }
  expect(globalState.getState()).toMatchObject({
    filterPreviousRoute: '/4',
    routeStack: ['/2', '/3', '/4', '/filter/5', '/filter/6'],
  })
})

test('asking twice for the same highlight can be told apart', async () => {
  await setHighlightIdToOpenAt('a', { shouldIncrementTriggerCount: true })
  await setHighlightIdToOpenAt('a', { shouldIncrementTriggerCount: true })
  expect(globalState.getState().highlightIdToOpenAtTriggerCount).toBe(2)
  await setHighlightIdToOpenAt(null, {})
  expect(globalState.getState()).not.toHaveProperty('highlightIdToOpenAtTriggerCount')
})
