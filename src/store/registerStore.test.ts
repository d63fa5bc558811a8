// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { useDatabaseHookSwitch } from '#/database/live/hookSwitches'
import { networkDetector } from '#/foundations/network/networkDetector'
import { setAreAllDatabaseHooksDisabled } from '#/store/databaseHooksSwitch'
import { registerStore } from '#/store/registerStore'
import { setProfile } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

// The database hooks read their switches from below the store, so the test changes the store and
// looks at the switches.
test('the rooms below follow the store, and the store follows the network', async () => {
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  registerStore()
  const { result } = renderHook(() => [
    useDatabaseHookSwitch('areAllDatabaseHooksDisabled'),
    useDatabaseHookSwitch('isPersistentQueryCacheDisabled'),
  ])
  // Before a profile is set, the hooks are on and the persistent cache is off; it takes an
  // explicit false in the profile to turn the cache on.
  expect(result.current).toEqual([false, true])
  await act(() => setAreAllDatabaseHooksDisabled(true))
  await act(() => setProfile({ disable_persistent_query_cache: false }))
  expect(result.current).toEqual([true, false])

  // The network status may reach the store later, hence the wait. Comparing with the detector
  // itself makes the test independent of the machine's connection.
  await vi.waitFor(() => {
    const { isOnline, networkStatus } = globalState.getState()
    expect({ isOnline, networkStatus }).toEqual({
      isOnline: networkDetector.isOnline,
      networkStatus: networkDetector.status,
    })
  })
})
