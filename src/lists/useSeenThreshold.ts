import { useCallback, useState } from 'react'

/** Renewed more often than this, the threshold would only make the same query again. */
const MIN_THRESHOLD_AGE_MS = 500

/** What is seen or unseen after this moment stays in its list, until the moment is renewed. */
export function useSeenThreshold(): [threshold: number, renew: () => void] {
  const [threshold, setThreshold] = useState(Date.now)
  const renew = useCallback(
    () =>
      setThreshold((current) =>
        Date.now() - current > MIN_THRESHOLD_AGE_MS ? Date.now() : current,
      ),
    [],
  )
  return [threshold, renew]
}
