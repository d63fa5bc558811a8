import { useEffect, useState } from 'react'
import { updateDocumentLocation } from '#/documents/locations'
import { DocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { contentFrame, useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { findNextDocId } from '#/reading/opening/nextDocument'
import { useDidNavigateFromExternalApp } from '#/reading/opening/openDocumentState'
import { useReadOn } from '#/reading/opening/useReadOn'
import { type PageReadiness, usePush } from '#/reading/page/pageState'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'

const logger = makeLogger('useEndOfReading')

/** The next document is on its way by then. */
const MOVE_AFTER_MS = 100

/** The button below the text: archives the document and goes on to the next one of the list. */
export function useEndOfReading(doc: Document | null, { isReady, isLoaded }: PageReadiness): void {
  const docId = doc?.id
  const nextDocId = useNextDocId(docId)
  const readOn = useReadOn()
  // In such lists, reading to the end has marked the document as seen, which is all it takes. Where no list tells,
  // a post that nobody has saved is no more than seen either.
  // Without a document nobody asks, and the screen need not be drawn at each change of tab.
  const isInSeenMode = globalState(
    ({ mobileFocusedListState: { isFeedView, savedFilterView, routeName } }) =>
      docId !== undefined &&
      (isFeedView ||
        savedFilterView?.splitBy === SplitByKey.Seen ||
        routeName === FilteredViewScreen.SplitBySeenStatusUnseen ||
        (!routeName && doc?.triage_status === DocumentLocation.Feed)),
  )

  const label = `${isInSeenMode ? 'Mark seen' : 'Archive'}${nextDocId ? ' and next' : ''}`
  usePush(isReady && isLoaded, () => contentFrame.updateEndOfReadingText(label), [label])

  useContentFrameEventListener('go_to_next_doc_or_exit', () => {
    // A second touch comes while the page still shows the document before.
    if (!docId || !isLoaded) {
      return
    }
    const takeOut = () => {
      if (!isInSeenMode) {
        setTimeout(() => archive(docId), MOVE_AFTER_MS)
      }
    }
    void readOn(docId, takeOut, true)
  })
}

function archive(docId: string): void {
  updateDocumentLocation(docId, DocumentLocation.Archive, { userInteraction: 'unknown' }).catch(
    (error) => logger.error('Could not archive', { docId, error }),
  )
}

function useNextDocId(docId: string | undefined): string | undefined {
  const isWanted = !useDidNavigateFromExternalApp()
  const [next, setNext] = useState<{ after: string; id?: string }>()
  useEffect(() => {
    if (docId && isWanted) {
      void findNextDocId(docId).then((id) => setNext({ after: docId, id }))
    }
  }, [docId, isWanted])
  // An answer for the document before is none for this one.
  return isWanted && next?.after === docId ? next?.id : undefined
}
