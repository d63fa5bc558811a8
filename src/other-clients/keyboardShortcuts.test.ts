// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import {
  resetKeyboardShortcutsFromState,
  useKeyboardLayout,
} from '#/other-clients/keyboardShortcuts'
import { getDefaultGlobalState } from '#/store/state/defaultState'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

test('shortcuts are reset where there are any', () => {
  // `structuredClone` throws on functions, so `update` is blanked first. The copy keeps the reset
  // from touching the defaults themselves.
  const state = structuredClone({ ...getDefaultGlobalState(), update: undefined }) as GlobalState
  resetKeyboardShortcutsFromState(state)
  // A reset with nothing to reset must not leave an empty record behind.
  expect(state.persistent).not.toHaveProperty('customKeyboardShortcuts')
  Object.assign(state.persistent, {
    customKeyboardShortcuts: { Archive: 'e' },
    keyboardShortcutsBlackList: ['Later'],
  })
  resetKeyboardShortcutsFromState(state)
  expect(state.persistent).toMatchObject({
    customKeyboardShortcuts: {},
    keyboardShortcutsBlackList: [],
  })
})

test('a keyboard is an American one until another is chosen', () => {
  const { result } = renderHook(() => useKeyboardLayout())
  expect(result.current).toBe('QwertyUS')
  const { persistent } = globalState.getState()
  // The other persistent values are spread in, since `persistent` is handed over as a whole. `act`
  // lets the hook render again before the next line reads it.
  act(() => globalState.setState({ persistent: { ...persistent, keyboardLayout: 'German' } }))
  expect(result.current).toBe('German')
})
