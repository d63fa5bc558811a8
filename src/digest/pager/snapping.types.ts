import type { RefObject } from 'react'
import type { ScrollViewProps } from 'react-native'

export interface PagedList {
  getScrollableNode(): unknown
  scrollToOffset(target: { offset: number; animated: boolean }): void
}

interface SnappingOptions {
  /** Before the wheel or a key turns the page. */
  onTurn?: () => void
  onSettle?: (offset: number) => void
  /** Where the shown card stands since others came in above it; the list is put there. */
  movedPage?: number
}

/** Makes a list go from one offset to the next, one a flick. Gives properties for that list. */
export type UseSnapping = (
  list: RefObject<PagedList | null>,
  offsets: number[],
  options: SnappingOptions,
) => Omit<ScrollViewProps, 'maintainVisibleContentPosition'>
