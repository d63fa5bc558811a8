import type { NetworkStatus } from '#/foundations/network/networkDetector'
import { updateState } from '#/store/state/updateState'

/** Keeps the copy of the network status that screens select from the store. */
export async function setNetworkStatus(
  networkStatus: NetworkStatus,
  isOnline: boolean,
): Promise<void> {
  await updateState(
    (state) => {
      state.isOnline = isOnline
      state.networkStatus = networkStatus
    },
    {
      eventName: 'network-status-changed',
      isUndoable: false,
      shouldCreateUserEvent: false,
      userInteraction: null,
    },
  )
}
