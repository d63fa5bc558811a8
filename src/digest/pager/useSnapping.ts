import type { NativeScrollEvent, NativeSyntheticEvent } from 'react-native'
import type { UseSnapping } from '#/digest/pager/snapping.types'

export const useSnapping: UseSnapping = (_list, offsets, onSettle) => {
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
