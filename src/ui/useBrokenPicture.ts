import { useEffect, useState } from 'react'
import { onNetworkStateChange } from '#/platform/networkMonitor'

/**
 * Whether the picture at that address has failed, and what its `onError` calls. What failed for want of a
 * connection is asked for again when there is one.
 */
export function useBrokenPicture(uri: string | null | undefined): [boolean, () => void] {
  const [brokenUri, setBrokenUri] = useState<string | null>()
  const isBroken = Boolean(uri) && brokenUri === uri
  useEffect(
    () =>
      isBroken
        ? onNetworkStateChange(({ isConnected }) => isConnected && setBrokenUri(undefined))
        : undefined,
    [isBroken],
  )
  return [isBroken, () => setBrokenUri(uri)]
}
