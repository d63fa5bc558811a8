import { debounce } from 'lodash-es'
import { useEffect, useMemo, useRef } from 'react'
import { markDocumentAsFirstOpened } from '#/documents/documentActions'
import { useLiveValueRef } from '#/foundations/hooks'
import type { ListedDocument } from '#/lists/listedDocument'

const REST_BEFORE_SEEN_MS = 100
const MARK_DELAY_MS = 20

type SeenDocument = Pick<ListedDocument, 'id' | 'firstOpenedAt'>

/**
 * Gives what marks the documents from the one shown last up to a page, once the scrolling rests. What comes
 * in above them has not been on the screen.
 */
export function useMarkAsSeen(documents: SeenDocument[]) {
  const latest = useLiveValueRef(documents)
  const shown = useRef<{ id?: string; page: number }>({ page: 0 })
  useEffect(() => {
    const { id, page } = shown.current
    if (!documents.some((it) => it.id === id)) {
      shown.current.id = documents[page]?.id
    }
  }, [documents])

  return useMemo(
    () =>
      debounce((page: number) => {
        const lastIndex = latest.current.findIndex(({ id }) => id === shown.current.id)
        const lastPage = lastIndex < 0 ? shown.current.page : lastIndex
        const [first, last] = [Math.min(lastPage, page), Math.max(lastPage, page)]
        for (const { id, firstOpenedAt } of latest.current.slice(first, last + 1)) {
          if (!firstOpenedAt) {
            setTimeout(() => void markDocumentAsFirstOpened(id), MARK_DELAY_MS)
          }
        }
        shown.current = { id: latest.current[page]?.id, page }
      }, REST_BEFORE_SEEN_MS),
    [],
  )
}
