import { buildSettings } from '#/foundations/build/buildSettings'
import * as device from '#/platform/networkMonitor'
import type { NetworkMonitor } from '#/platform/networkMonitor/types'

/** Whether the server may be in reach: the device's word, unless no network is needed. */
export const networkMonitor: NetworkMonitor = buildSettings.isServerOnThisMachine
  ? {
      getNetworkState: async () => ({ isConnected: true, isInternetReachable: true }),
      onNetworkStateChange: () => () => {},
    }
  : device
