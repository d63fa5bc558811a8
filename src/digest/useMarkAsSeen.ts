import { debounce } from 'lodash-es'
import { useMemo } from 'react'
import { markDocumentAsFirstOpened } from '#/documents/documentActions'
import { useLiveValueRef } from '#/foundations/hooks'
import type { ListedDocument } from '#/lists/listedDocument'

const REST_BEFORE_SEEN_MS = 100
const MARK_DELAY_MS = 20

type SeenDocument = Pick<ListedDocument, 'id' | 'firstOpenedAt'>

/** Gives what marks the documents from one page to another, once the scrolling rests. */
export function useMarkAsSeen(documents: SeenDocument[]) {
  const latest = useLiveValueRef(documents)
  return useMemo(() => {
    // By then others may stand on these pages.
    const passed = new Set<string>()
    const markPassed = debounce(() => {
      for (const { id, firstOpenedAt } of latest.current) {
        if (passed.has(id) && !firstOpenedAt) {
          setTimeout(() => void markDocumentAsFirstOpened(id), MARK_DELAY_MS)
        }
      }
      passed.clear()
    }, REST_BEFORE_SEEN_MS)
    return (from: number, to: number) => {
      const [first, last] = [from, to].map((page) => latest.current[page]?.id)
      if (Math.abs(to - from) > 1) {
        // No finger turns so many: the list has followed its card past others that came in above, and
        // the place it told before was that of another card.
        if (first) passed.delete(first)
      } else if (first) {
        passed.add(first)
      }
      if (last) passed.add(last)
      markPassed()
    }
  }, [])
}
