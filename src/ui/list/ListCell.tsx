import { type Ref, useCallback } from 'react'
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native'
import { useLiveValueRef } from '#/foundations/hooks'

/**
 * A list's cell, which is used again for other rows. A browser tells of a new size so late that the
 * row it was measured for may be gone; the size then counts for the row that the cell holds now.
 */
export function ListCell({ onLayout, ...rest }: ViewProps & { ref?: Ref<View> }) {
  const latestOnLayout = useLiveValueRef(onLayout)
  const tellSize = useCallback((event: LayoutChangeEvent) => latestOnLayout.current?.(event), [])
  return <View {...rest} onLayout={tellSize} />
}
