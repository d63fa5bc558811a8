import type { NetworkMonitor, NetworkState } from './types'

/** A server on this very machine can be reached without any network. */
function isServedFromThisMachine(): boolean {
  return /^(127\.|localhost$|\[::1\]$)/.test(globalThis.location?.hostname ?? '127.0.0.1')
}

function readState(): NetworkState {
  const isOnline = isServedFromThisMachine() || navigator.onLine
  return { isConnected: isOnline, isInternetReachable: isOnline }
}

export const getNetworkState: NetworkMonitor['getNetworkState'] = async () => readState()

export const onNetworkStateChange: NetworkMonitor['onNetworkStateChange'] = (listener) => {
  const report = () => listener(readState())
  globalThis.addEventListener?.('online', report)
  globalThis.addEventListener?.('offline', report)
  return () => {
    globalThis.removeEventListener?.('online', report)
    globalThis.removeEventListener?.('offline', report)
  }
}
