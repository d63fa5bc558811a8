import { useRef } from 'react'
import type { DigestEntries } from '#/digest/daily/digestEntries'
import {
  setDailyDigestProgressDone,
  updateDailyDigestProgressIndex,
} from '#/digest/dailyDigestState'
import { markDocumentAsFirstOpened } from '#/documents/documentActions'
import { globalState } from '#/store/state/globalState'
import { setFocusedDocumentId } from '#/store/transientState'

const SETTLE_DELAY_MS = 200

/** Gives what notes that the pager has come to rest on a page. */
export function useSettling({ entries, places }: Pick<DigestEntries, 'entries' | 'places'>) {
  const lastPage = useRef<number>(undefined)
  return (page: number) => {
    if (page === lastPage.current) {
      return
    }
    lastPage.current = page
    updateDailyDigestProgressIndex(places[page] ?? places.at(-1)!)
    // Also when the screen has gone by then: the pages were seen.
    setTimeout(() => {
      // The end card lies further down than a page would, and may count as the one after.
      const previous = entries[Math.max(Math.min(page, entries.length) - 1, 0)]!
      void markDocumentAsFirstOpened(previous)
      if (page >= entries.length) {
        setDailyDigestProgressDone()
      }
      // An open sheet goes on acting on the document that it was opened for.
      if (!globalState.getState().cmdPalette.isOpen) {
        void setFocusedDocumentId(entries[page] ?? null, { userInteraction: 'scroll' })
      }
    }, SETTLE_DELAY_MS)
  }
}
