import { type RefObject, useCallback } from 'react'
import { type LayoutChangeEvent, View, type ViewProps } from 'react-native'
import { useLiveValueRef } from '#/foundations/hooks'
import { useCellOrder } from '#/ui/list/useCellOrder'
import { useLastSize } from '#/ui/list/useLastSize'

interface ListCellProps extends ViewProps {
  ref: RefObject<View | null>
  /** Of the row that it holds now. */
  index: number
}

/**
 * A list's cell, which is used again for other rows. A browser tells of a new size so late that the
 * row it was measured for may be gone; the size then counts for the row that the cell holds now.
 */
export function ListCell({ ref, index, onLayout, ...rest }: ListCellProps) {
  const latestOnLayout = useLiveValueRef(onLayout)
  const tellSize = useCallback((event: LayoutChangeEvent) => latestOnLayout.current?.(event), [])
  useCellOrder(ref, index)
  useLastSize(ref)
  const data = { dataSet: { index } } as object
  return <View {...rest} {...data} ref={ref} onLayout={tellSize} />
}
