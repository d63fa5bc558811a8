/*
 * Reads the network state from expo-network, once or at each change, and brings both into the
 * app's own shape.
 */
import * as Network from 'expo-network'
import type { NetworkMonitor, NetworkState } from './types'

/**
 * A missing connection flag counts as offline, a missing reachability as not yet known.
 */
const toState = (state: Network.NetworkState): NetworkState => ({
  isConnected: state.isConnected ?? false,
  isInternetReachable: state.isInternetReachable ?? null,
})

export const getNetworkState: NetworkMonitor['getNetworkState'] = async () =>
  toState(await Network.getNetworkStateAsync())

export const onNetworkStateChange: NetworkMonitor['onNetworkStateChange'] = (listener) => {
  const subscription = Network.addNetworkStateListener((state) => listener(toState(state)))
  return () => subscription.remove()
}
