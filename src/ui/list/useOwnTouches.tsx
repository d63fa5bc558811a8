import type { FlashListProps } from '@shopify/flash-list'
import { useCallback, useRef } from 'react'
import { CellContent } from '#/ui/list/CellContent'

type Listening<Item> = Pick<FlashListProps<Item>, 'renderItem' | 'onScrollBeginDrag'>

/** What a list is given, so that a touch on a row reaches no other one. */
export function useOwnTouches<Item extends { id: string }>({
  renderItem,
  onScrollBeginDrag,
}: Listening<Item>): Listening<Item> {
  const touched = useRef(new Set<string>()).current
  const renderContent: Listening<Item>['renderItem'] = useCallback(
    (cell) => (
      <CellContent id={cell.item.id} touched={touched}>
        {renderItem?.(cell)}
      </CellContent>
    ),
    [renderItem, touched],
  )
  return {
    renderItem: renderContent,
    onScrollBeginDrag(event) {
      touched.clear()
      onScrollBeginDrag?.(event)
    },
  }
}
