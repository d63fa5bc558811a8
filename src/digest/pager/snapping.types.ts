import type { RefObject } from 'react'
import type { ScrollViewProps } from 'react-native'

export interface PagedList {
  getScrollableNode(): unknown
  scrollToOffset(target: { offset: number; animated: boolean }): void
}

/** Makes a list go from one offset to the next, one a flick. Gives properties for that list. */
export type UseSnapping = (
  list: RefObject<PagedList | null>,
  offsets: number[],
  onSettle?: (offset: number) => void,
) => Omit<ScrollViewProps, 'maintainVisibleContentPosition'>
