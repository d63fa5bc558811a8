import { useCallback, useState } from 'react'
import { pollLatestStateFromUserAction } from '#/lists/pollLatestStateFromUserAction'

/** What a pull does: asks the server for news, and is refreshing until they are there. */
export function useRefresh(): { isRefreshing: boolean; refresh: () => void } {
  const [isRefreshing, setIsRefreshing] = useState(false)
  const refresh = useCallback(() => {
    setIsRefreshing(true)
    // Whether the server was reached shows elsewhere.
    const stop = () => setIsRefreshing(false)
    pollLatestStateFromUserAction().then(stop, stop)
  }, [])
  return { isRefreshing, refresh }
}
