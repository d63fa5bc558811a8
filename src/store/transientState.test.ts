/*
 * Checks the two guards on focus: an open appearance panel holds the focused document unless the
 * caller forces the change, and a resize under way holds the focused highlight. Before each test
 * the state is reset and the side-effects handler is registered as one that returns an empty
 * object.
 */
import { beforeEach, expect, test } from 'vitest'
import { focusedHighlightIdState, globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import {
  setFocusedDocumentId,
  setFocusedHighlightId,
  setHighlightResizeState,
  unsetFocusedHighlightIdIfSafe,
} from '#/store/transientState'

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('an open dropdown holds the focus in the list behind it', async () => {
  await setFocusedDocumentId('a', { userInteraction: 'tap' })
  globalState.setState({ isAppearancePanelShown: true })
  await setFocusedDocumentId('b', { userInteraction: 'scroll' })
  expect(globalState.getState().focusedDocumentId).toBe('a')
  await setFocusedDocumentId('b', { forceIfDropdownOpen: true })
  expect(globalState.getState().focusedDocumentId).toBe('b')
  globalState.setState({ isAppearancePanelShown: false })
  // With the panel closed, the same call needs no force.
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
  // Puts back the state taken before the drag, whose status has to be 'inactive' for the focus to
  // be released.
  await setHighlightResizeState(highlightResizeState)
  unsetFocusedHighlightIdIfSafe()
  expect(getFocused()).toBeNull()
})
