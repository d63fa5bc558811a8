import { useCallback, useMemo } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'

/** Less than the row of a document. */
const NEAR_TOP = 160

/** Rows that come in above must not move what is being looked at, but at the top they are to be seen. */
export function useSteadyRows() {
  // The list reads this whenever its rows change, so it is altered in place; a test holds it to that.
  const maintainVisibleContentPosition = useMemo(() => ({ disabled: true }), [])
  const onScroll = useCallback(
    ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
      maintainVisibleContentPosition.disabled = nativeEvent.contentOffset.y < NEAR_TOP
    },
    [maintainVisibleContentPosition],
  )
  return { maintainVisibleContentPosition, onScroll }
}
