import { useEffect, useState } from 'react'
import { networkMonitor } from '#/foundations/network/networkMonitor'

/** Asked once; false until the device has answered. */
export function useIsOnline(): boolean {
  const [isOnline, setIsOnline] = useState(false)
  useEffect(() => {
    networkMonitor.getNetworkState().then(
      ({ isConnected, isInternetReachable }) =>
        setIsOnline(isConnected && isInternetReachable !== false),
      () => {
        // A device that can't tell counts as offline.
      },
    )
  }, [])
  return isOnline
}
