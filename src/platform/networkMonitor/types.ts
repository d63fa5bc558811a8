export interface NetworkState {
  isConnected: boolean
  /** Null while it is not yet known. */
  isInternetReachable: boolean | null
}

export interface NetworkMonitor {
  getNetworkState(): Promise<NetworkState>
  /** Returns the function that ends the subscription. */
  onNetworkStateChange(listener: (state: NetworkState) => void): () => void
}
