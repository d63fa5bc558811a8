import { registerDatabaseHookSwitches } from '#/database/hookSwitches'
import { setActiveSchemaMigration as databaseSetActiveSchemaMigration } from '#/database/upperRoomCalls'
import { networkDetector } from '#/foundations/networkDetector'
import { globalState } from '#/store/globalState'
import { setNetworkStatus } from '#/store/networkStatus'
import { setActiveSchemaMigration } from '#/store/settings'
import type { GlobalState } from '#/store/stateTree'
import { getDisablePersistentQueryCache } from '#/store/updateState'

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
  networkDetector.keepCopy(setNetworkStatus)
}

const getDatabaseHookSwitches = (state: GlobalState) => ({
  areAllDatabaseHooksDisabled: state.areAllDatabaseHooksDisabled,
  isPersistentQueryCacheDisabled: getDisablePersistentQueryCache(state),
})
