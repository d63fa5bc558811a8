import { useFocusEffect } from '@react-navigation/native'
import { type RefObject, useCallback } from 'react'
import type { DocumentListRef } from '#/lists/DatabasePoweredDocumentList'

/** The list that a person looked at last; sheets scroll it after they changed it. */
let activeDocumentList: DocumentListRef | null = null

export function useDocumentListScrollRef(listRef: RefObject<DocumentListRef | null>): void {
  useFocusEffect(
    useCallback(() => {
      activeDocumentList = listRef.current
    }, [listRef]),
  )
}

export const useActiveDocumentListRef = (): DocumentListRef | null => activeDocumentList
