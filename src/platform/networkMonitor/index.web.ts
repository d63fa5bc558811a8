/*
 * Gives the browser's online flag as the network state, on request and at each online or offline
 * event.
 */
import type { NetworkMonitor, NetworkState } from './types'

function readState(): NetworkState {
  // Node, where tests run, has no navigator.
  const isOnline = globalThis.navigator?.onLine ?? true
  // One flag serves for both, so reachability is never null here.
  return { isConnected: isOnline, isInternetReachable: isOnline }
}

export const getNetworkState: NetworkMonitor['getNetworkState'] = async () => readState()

export const onNetworkStateChange: NetworkMonitor['onNetworkStateChange'] = (listener) => {
  const report = () => listener(readState())
  globalThis.addEventListener?.('online', report)
  globalThis.addEventListener?.('offline', report)
  // Removal works only with the same function object that was added.
  return () => {
    globalThis.removeEventListener?.('online', report)
    globalThis.removeEventListener?.('offline', report)
  }
}
