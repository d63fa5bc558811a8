import { registerDatabaseHookSwitches } from '#/database/live/hookSwitches'
import {
  setActiveSchemaMigration as databaseSetActiveSchemaMigration,
  tellOfFailedWrite,
} from '#/database/upperRoomCalls'
import { networkDetector } from '#/foundations/network/networkDetector'
import { setNetworkStatus } from '#/store/networkStatus'
import { setActiveSchemaMigration } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'
import { getDisablePersistentQueryCache } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/**
 * Gives the rooms below what they need of the store. Runs at start-up, after the syncing room has
 * provided the side effects of writes.
 */
export function registerStore(): void {
  registerDatabaseHookSwitches({
    get: (name) => getDatabaseHookSwitches(globalState.getState())[name],
    subscribe: (listener) =>
      globalState.subscribe(
        (state) => Object.values(getDatabaseHookSwitches(state)).join(),
        () => listener(),
      ),
  })
  databaseSetActiveSchemaMigration.register(setActiveSchemaMigration)
  tellOfFailedWrite.register((error) => {
    // From the other half of the app it comes without its class.
    const isFull = error instanceof Error && error.name === 'DiskFullError'
    const content = isFull ? 'Not saved: no storage left' : 'The change could not be saved'
    createToast({ content, category: 'error' })
  })
  networkDetector.keepCopy(setNetworkStatus)
}

const getDatabaseHookSwitches = (state: GlobalState) => ({
  areAllDatabaseHooksDisabled: state.areAllDatabaseHooksDisabled,
  isPersistentQueryCacheDisabled: getDisablePersistentQueryCache(state),
})
