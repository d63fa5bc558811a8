/*
 * Keeps the last reported connection state for `getNetworkState` and passes each new report on to
 * the listeners.
 */
import type { NetworkMonitor, NetworkState } from '#/platform/networkMonitor/types'

const listeners = new Set<(state: NetworkState) => void>()
let state: NetworkState = { isConnected: false, isInternetReachable: false }

export function reportNetwork(isOnline: boolean): void {
  state = { isConnected: isOnline, isInternetReachable: isOnline }
  for (const listener of listeners) {
    listener(state)
  }
}

export const getNetworkState: NetworkMonitor['getNetworkState'] = async () => state

/**
 * A new listener hears nothing until the next report; the current state has to be asked for.
 */
export const onNetworkStateChange: NetworkMonitor['onNetworkStateChange'] = (listener) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}
