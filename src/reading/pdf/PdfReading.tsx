/*
 * Runs everything around a PDF whose pages are on screen: it publishes the pdf in shownPdfState,
 * turns events of the gate into app actions, and app events into calls on the gate. Reading
 * progress goes both ways, as page changes are saved after a short delay and a page stored from
 * elsewhere makes the view follow. Unmounting undoes it: the shared state and the table of
 * contents are emptied, a waiting position is saved and the default orientation is set again.
 */
import { useNavigation } from '@react-navigation/native'
import { debounce } from 'lodash-es'
import { useEffect, useMemo, useRef } from 'react'
import { Pressable, StyleSheet } from 'react-native'
import type { PlaceBeforeAnew } from '#/documents/overrides'
import type { Document } from '#/foundations/documents/documentTypes'
import { ForegroundEventName } from '#/foundations/foregroundEventName'
import { useLiveValueRef } from '#/foundations/hooks'
import { useAppEvent } from '#/foundations/useAppEvent'
import type { PdfEvents } from '#/pdf-frame/messages'
import { unlockOrientation } from '#/platform/screenOrientation'
import { isHighlightSheetOpen } from '#/reading/annotationBar/openHighlightSheet'
import { useIsDocumentOmbrelTopOfStack } from '#/reading/opening/useIsDocumentOmbrelTopOfStack'
import { followLink } from '#/reading/page/followLink'
import { setMobileTableOfContents } from '#/reading/page/tableOfContents'
import { convertPdftronTableOfContentToOurStructure } from '#/reading/pdf/outline'
import { PdfContentFramePuppeteer } from '#/reading/pdf/PdfContentFramePuppeteer'
import { PdfSelectionBar } from '#/reading/pdf/PdfSelectionBar'
import { logPdfFailure, usePdfEvent } from '#/reading/pdf/pdfEvents'
import { shareAnnotatedCopy } from '#/reading/pdf/shareAnnotatedCopy'
import { type ShownPdf, shownPdfState } from '#/reading/pdf/shownPdf'
import { savePosition } from '#/reading/progress/savePosition'
import { setCmdPaletteOpen } from '#/store/sheets'
import { unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import { setDefaultOrientation } from '#/ui/window/orientation'

/**
 * The delay starts over with each change: turning to pages 4, 5 and 6 less than 300 ms apart saves
 * only page 6.
 */
const SAVE_DELAY_MS = 300

export interface PdfReadingCallbacks {
  setHtmlLoaded: (isLoaded: boolean) => void
  onTap: () => void
  onScroll: (direction: PdfEvents['scrolled']) => void
}

/** All that goes on while the pages are shown. */
export function PdfReading({
  pdf,
  doc,
  path,
  setHtmlLoaded,
  onTap,
  onScroll,
}: PdfReadingCallbacks & { pdf: ShownPdf; doc: Document; path: string }) {
  const { gate } = pdf
  const navigation = useNavigation()
  // Read through a ref so that a new callback from the parent doesn't rerun the effect, whose
  // cleanup would set the shown pdf to null for a moment.
  const latestSetHtmlLoaded = useLiveValueRef(setHtmlLoaded)
  useEffect(() => {
    shownPdfState.setState({ pdf })
    latestSetHtmlLoaded.current(true)
    return () => {
      shownPdfState.setState({ pdf: null })
      latestSetHtmlLoaded.current(false)
    }
  }, [pdf])
  useOutline(pdf)
  useSavedPage(pdf, doc)
  useFreeOrientation()

  usePdfEvent(gate, 'tapped', onTap)
  usePdfEvent(gate, 'scrolled', (direction) => {
    // While the highlight sheet is open the focused highlight is left alone, so scrolling doesn't
    // take it away from the sheet.
    if (!isHighlightSheetOpen()) {
      unsetFocusedHighlightIdIfSafe()
    }
    onScroll(direction)
  })
  usePdfEvent(gate, 'link-tapped', (url) => {
    const openDiscoverScreen = () =>
      navigation.navigate('LoggedInRootContainer', { screen: 'DiscoverMarlowickItems' })
    followLink(url, doc, openDiscoverScreen).catch(logPdfFailure)
  })
  useAppEvent(ForegroundEventName.GoToPdfPage, (page: number) =>
    gate.methods.goToPage(page).catch(logPdfFailure),
  )
  // App events aren't bound to one document, hence the comparison of ids. Beginning anew passes no
  // page and so leads to page 1; undoing it leads to the page that comes with the event.
  const leadTo = ({ docId, pageNumber = 1 }: Pick<PlaceBeforeAnew, 'docId' | 'pageNumber'>) => {
    if (docId === doc.id) {
      gate.methods.goToPage(pageNumber, { isReading: false }).catch(logPdfFailure)
    }
  }
  useAppEvent('document-begun-anew', (docId: string) => leadTo({ docId }))
  useAppEvent('document-begun-anew-undone', leadTo)
  useAppEvent(ForegroundEventName.GoToNextPdfPage, () =>
    gate.methods.turnPage(1).catch(logPdfFailure),
  )
  useAppEvent(ForegroundEventName.GoToPrevPdfPage, () =>
    gate.methods.turnPage(-1).catch(logPdfFailure),
  )
  useAppEvent(ForegroundEventName.DownloadPdf, () => {
    void shareAnnotatedCopy(gate, doc, path)
    void setCmdPaletteOpen(false, { userInteraction: 'tap' })
  })

  // The shield lies over the lowest tenth of the pages and catches touches there, but passes a
  // press to onTap, so a tap still counts. The selection bar comes after it and is therefore drawn
  // above it.
  return (
    <>
      <PdfContentFramePuppeteer gate={gate} docId={doc.id} />
      <Pressable accessible={false} tabIndex={-1} style={styles.shield} onPress={onTap} />
      <PdfSelectionBar gate={gate} docId={doc.id} />
    </>
  )
}

function useOutline({ gate }: ShownPdf): void {
  useEffect(() => {
    // An outline may arrive after unmounting or for an earlier gate. Without this flag it would
    // fill the table of contents that the cleanup has just emptied.
    let isShown = true
    gate.methods.getOutline().then((outline) => {
      if (isShown) {
        void setMobileTableOfContents(convertPdftronTableOfContentToOurStructure(outline))
      }
    }, logPdfFailure)
    return () => {
      isShown = false
      void setMobileTableOfContents([])
    }
  }, [gate])
}

function useSavedPage(
  { gate, pageCount }: ShownPdf,
  { id: docId, ttsPosition, currentScrollPosition }: Document,
): void {
  const page = useRef<number>(undefined)
  const savedPage = currentScrollPosition?.pageNumber
  /** The saved page, and those that follow it as soon as they are stored. */
  const ownPages = useRef([savedPage])
  const save = useMemo(
    () =>
      debounce((pageNumber: number) => {
        // Noted before it is stored, so that the same page coming back through the document is
        // known as our own and isn't followed. As for the depth, page 5 of 20 gives 0.25 and the
        // last page gives 1.
        ownPages.current.push(pageNumber)
        void savePosition(docId, { scrollDepth: pageNumber / pageCount, pageNumber })
      }, SAVE_DELAY_MS),
    [docId, pageCount],
  )
  // Whoever takes up another device goes on where they have read to on the last one.
  useEffect(() => {
    // Say the list is [3], and pages 4 and 5 are saved, which makes it [3, 4, 5]. When the
    // document reports 4, the list is cut to [4, 5] and the view stays, though the reader is
    // already on 5. When it reports 9, which isn't listed, the list becomes [9] and the view
    // follows. On mounting, the saved page is the list's first entry, so nothing moves.
    const index = ownPages.current.indexOf(savedPage)
    ownPages.current = index < 0 ? [savedPage] : ownPages.current.slice(index)
    if (index < 0 && savedPage) {
      gate.methods.follow(savedPage).catch(logPdfFailure)
    }
  }, [gate, savedPage])
  usePdfEvent(gate, 'page-changed', (pageNumber) => {
    page.current = pageNumber
    save(pageNumber)
  })
  // Before the first page-changed event the page is unknown, and scrolling saves nothing.
  usePdfEvent(gate, 'scrolled', () => {
    // Who reads on after the voice is no longer where that was, also on the same page.
    if (ttsPosition && page.current) {
      save(page.current)
    }
  })
  // Runs on unmounting and also when the document or page count changes, so a page turned within
  // the last 300 ms is still saved for the document it belongs to.
  useEffect(() => () => void save.flush(), [save])
}

/** A wide page reads better on a phone that is turned. */
function useFreeOrientation(): void {
  const isOnTop = useIsDocumentOmbrelTopOfStack()
  useEffect(() => {
    if (isOnTop) {
      unlockOrientation().catch(logPdfFailure)
      return () => void setDefaultOrientation()
    }
  }, [isOnTop])
}

const styles = StyleSheet.create({
  // Swipes from the lower edge are meant for the system.
  shield: { position: 'absolute', left: 0, right: 0, bottom: 0, height: '10%', cursor: 'auto' },
})
