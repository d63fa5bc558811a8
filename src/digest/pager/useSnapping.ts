import { useEffect } from 'react'
import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import type { UseSnapping } from '#/digest/pager/snapping.types'

/** By then a list that has followed its card by itself tells again how a finger moves it. */
const FOLLOWING_MS = 300

export const useSnapping: UseSnapping = (list, offsets, { onSettle, movedPage }) => {
  const movedOffset = movedPage === undefined ? undefined : offsets[movedPage]
  useEffect(() => {
    if (movedOffset !== undefined) {
      // The list follows a card by itself, but not when as many cards left as came in.
      const timer = setTimeout(
        () => list.current?.scrollToOffset({ offset: movedOffset, animated: false }),
        FOLLOWING_MS,
      )
      return () => clearTimeout(timer)
    }
  }, [list, movedOffset])

  const settle = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) =>
    onSettle?.(nativeEvent.contentOffset.y)
  return {
    snapToOffsets: offsets,
    snapToAlignment: 'start',
    snapToEnd: false,
    decelerationRate: 'fast',
    disableIntervalMomentum: true,
    onScrollEndDrag: settle,
    onMomentumScrollEnd: settle,
  }
}
