import type { RefObject } from 'react'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'

/** A phone's list does all of it by itself. */
export function useListInBrowser(
  _listRef: RefObject<DocumentListRef | null>,
  _onScrollBeginDrag: () => void,
): void {}
