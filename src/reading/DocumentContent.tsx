/*
 * Shows the open document as text in the webview or, when it is shown as pages, in the PDF view,
 * and decides what taps, scrolling and finished selections do. The webview stays mounted in both
 * cases and gets null as its document while a PDF is up. The focused highlight id is shared
 * through a store: webview callbacks set or clear it, a tap clears it, and each change goes out
 * again as events. A selection that needs a button to become a highlight is kept in a hook, which
 * tells when the bar shows and does the highlighting.
 */
import { isEqual } from 'lodash-es'
import { memo, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PageEvents, SelectionInfo } from '#/content-frame/messages'
import { checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight } from '#/documents/highlights/highlights'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document, WebviewChunkSet } from '#/foundations/documents/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { useCanHighlight } from '#/reading/annotationBar/canHighlight'
import { useHighlightResizeState } from '#/reading/annotationBar/highlightResizeState'
import { ManualHighlightBarPopover } from '#/reading/annotationBar/ManualHighlightBarPopover'
import { openHighlightSheet } from '#/reading/annotationBar/openHighlightSheet'
import { OmbrelWebview } from '#/reading/page/OmbrelWebview'
import { useIsAutoHighlightingEnabled } from '#/reading/page/pageInputs'
import { VolumeButtonsForPagination } from '#/reading/page/VolumeButtonsForPagination'
import { PDFView } from '#/reading/pdf/PDFView'
import { isShownAsPages } from '#/reading/pdf/shownPdf'
import { useSetPDFParsingStatus } from '#/reading/pdf/useSetPDFParsingStatus'
import {
  closeAllMobileSubmenus,
  openHighlightGptSubMenu,
  openHighlightSubMenu,
} from '#/store/sheets'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import { setFocusedHighlightId, unsetFocusedHighlightIdIfSafe } from '#/store/transientState'
import { BehindSheets } from '#/ui/sheet/BehindSheets'

/**
 * The component is memoized with a deep comparison, so a new but equal document or chunk set
 * causes no new render. Functions are compared by identity, so the callbacks have to stay the same
 * between renders of the parent for this to help.
 */
interface DocumentContentProps {
  doc: Document | null
  chunks: WebviewChunkSet
  setChunkContentState: (chunkId: string, state: 'loaded' | 'unloaded') => void
  selectionExists: boolean
  setSelectionExists: (exists: boolean) => void
  onOpeningFailed: () => void
  /** For the PDF view, which reports no depths. */
  setHtmlLoaded: (isLoaded: boolean) => void
  onDocumentLoaded: (depths: PageEvents['doc-content-loaded']) => void
  toggleBottomMenu: (isOpen?: boolean) => void
  setIsMenuManuallyShown: (isShown: boolean) => void
  /** A tap that doesn't open the menu. */
  onTapOnText: () => void
}

/** The document itself, and what taps on it do. */
export const DocumentContent = memo(function DocumentContent({
  doc,
  selectionExists,
  setSelectionExists,
  toggleBottomMenu,
  setIsMenuManuallyShown,
  onTapOnText,
  setHtmlLoaded,
  ...webviewProps
}: DocumentContentProps) {
  // Raised after a webview error. A changed key makes React drop the failed webview and mount a
  // new one.
  const [webviewKey, setWebviewKey] = useState(0)
  const selection = useManualSelection(doc?.id, setSelectionExists)
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  const isListening = globalState(({ tts }) => tts !== null)
  useHighlightActivation()
  const isPdfView = isShownAsPages(doc)
  // Only the first chunk counts here. Without chunks this is an empty string, and the PDF view is
  // then told that there is no text.
  const pdfContent = webviewProps.chunks.document[0]?.content ?? ''
  useSetPDFParsingStatus({
    docId: doc?.id,
    category: doc?.category,
    sourceSpecificData: doc?.source_specific_data,
    pdfContent,
  })

  const onTap = () => {
    // Has to be read before the focus is cleared below, or a tap that dismisses a highlight would
    // look like any other tap.
    const wasHighlightFocused = focusedHighlightIdState.getState().focusedHighlightId !== null
    void closeAllMobileSubmenus()
    unsetFocusedHighlightIdIfSafe()
    // Such a tap only dismisses the highlight or the selection. It returns early, so the bottom
    // menu stays as it was.
    if (wasHighlightFocused || selectionExists) {
      setSelectionExists(false)
      return
    }
    setIsMenuManuallyShown(false)
    const { client, tts } = globalState.getState()
    // With tapping for menus disabled and speech running, a tap still toggles the menu in a
    // scrolled document, but in a paginated one it counts as a tap on the text and closes the
    // menu.
    if (!client.mobileTapToShowMenusDisabled || (tts && !isPaginatedMode)) {
      toggleBottomMenu()
    } else {
      onTapOnText()
      toggleBottomMenu(false)
    }
  }

  return (
    <BehindSheets style={styles.fill}>
      <OmbrelWebview
        {...webviewProps}
        key={webviewKey}
        // It waits under a PDF, ready for the next text.
        doc={isPdfView ? null : doc}
        onTap={onTap}
        onPointerOrTouchCancel={unsetFocusedHighlightIdIfSafe}
        onHighlightClicked={setFocusedHighlightId}
        onHighlightDoubleClicked={openSheetOfHighlight}
        onWebviewError={() => setWebviewKey((key) => key + 1)}
        setCanManuallyHighlight={selection.setCanManuallyHighlight}
      />
      <VolumeButtonsForPagination doc={doc} isPdf={isPdfView} />
      {doc && isPdfView ? (
        <PDFView
          doc={doc}
          hasText={pdfContent !== ''}
          setHtmlLoaded={setHtmlLoaded}
          onTap={onTap}
          onScroll={(direction) => {
            setIsMenuManuallyShown(false)
            toggleBottomMenu(direction === 'up')
          }}
        />
      ) : selection.isBarShown ? (
        <View style={[styles.manualBar, { bottom: isListening ? 200 : 150 }]}>
          <ManualHighlightBarPopover
            onPressHighlight={() => void selection.highlight()}
            onPressWhisperkind={async () => {
              // Without an id no highlight came of the selection, and the sheet stays closed.
              const id = await selection.highlight()
              if (id) {
                await openHighlightSheet(id, openHighlightGptSubMenu)
              }
            }}
          />
        </View>
      ) : null}
    </BehindSheets>
  )
}, isEqual)

/**
 * Any icon other than the tag leads to the note, and so does a double tap that reports no icon.
 */
function openSheetOfHighlight({ id, iconClicked }: PageEvents['highlight-double-clicked']): void {
  const sheet = iconClicked === 'tag' ? SubMenu.HighlightTags : SubMenu.HighlightNote
  void openHighlightSheet(id, () => openHighlightSubMenu(sheet))
}

/** The page marks the highlight that has the focus. */
function useHighlightActivation(): void {
  const id = focusedHighlightIdState((state) => state.focusedHighlightId)
  useEffect(() => {
    if (id) {
      appEventEmitter.emit('highlight-activated', id)
      // React runs this cleanup before the next effect, so moving the focus from one highlight to
      // another emits the deactivation first and then the activation of the new one.
      return () => void appEventEmitter.emit('highlight-deactivated')
    }
  }, [id])
}

/** A selection that doesn't become a highlight by itself, and what makes one of it. */
function useManualSelection(
  docId: string | undefined,
  setSelectionExists: (exists: boolean) => void,
) {
  const canHighlight = useCanHighlight()
  const isAutoHighlightingEnabled = useIsAutoHighlightingEnabled()
  const { status } = useHighlightResizeState()
  // It ends with its document, which may be left while the bar shows.
  const [highlightableDocId, setHighlightableDocId] = useState<string>()
  // Compares ids instead of keeping a flag, so the bar is already gone in the first render with
  // another document, before the effect below has run. The check for undefined is needed because
  // two missing ids would otherwise count as equal.
  const canManuallyHighlight = docId !== undefined && highlightableDocId === docId
  const setCanManuallyHighlight = (canHighlight: boolean) =>
    setHighlightableDocId(canHighlight ? docId : undefined)
  const [selectionInfo, setSelectionInfo] = useState<SelectionInfo>()
  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): what opens has no selection yet, be it the same again
  useEffect(() => {
    setSelectionExists(false)
    setHighlightableDocId(undefined)
  }, [docId, setSelectionExists])

  // Keeps the selection for a later press on the bar. A highlight that had the focus gives it up,
  // so the two don't compete.
  useContentFrameEventListener('valid-manual-selection-completed', (selection) => {
    unsetFocusedHighlightIdIfSafe()
    setSelectionExists(true)
    setSelectionInfo(selection?.selectionInfoExpandedToHighlightBounds)
  })
  useEffect(() => {
    const focusNewHighlight = async ({
      id,
      userInteraction,
    }: {
      id: string
      userInteraction: string
    }) => {
      // The check is asynchronous, so the focus may arrive some time after the event. The kind of
      // interaction that made the highlight decides whether it comes at all.
      if (await checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight(userInteraction)) {
        setFocusedHighlightId(id)
      }
    }
    appEventEmitter.on('content-frame:highlight-about-to-be-created', focusNewHighlight)
    return () =>
      void appEventEmitter.off('content-frame:highlight-about-to-be-created', focusNewHighlight)
  }, [])

  // The bar is left out only where highlighting happens by itself and is possible. With automatic
  // highlighting on but highlighting not possible, it still shows, provided the page has reported
  // a usable selection for this document and no resizing is going on.
  return {
    isBarShown:
      !(isAutoHighlightingEnabled && canHighlight) && canManuallyHighlight && status === 'inactive',
    setCanManuallyHighlight,
    /** Gives the id of the highlight, or nothing when the selection can't be one. */
    async highlight(): Promise<string | undefined> {
      // Takes the bar away before the wait, so a second press can't start another highlight from
      // it.
      setCanManuallyHighlight(false)
      // The answers of the listeners come as a list. The first one that is not empty is the id,
      // and null turns into undefined.
      const ids: (string | null)[] = await appEventEmitter.emitAsync('highlight', { selectionInfo })
      return ids.find(Boolean) ?? undefined
    },
  }
}

const styles = StyleSheet.create({
  fill: { flex: 1 },
  manualBar: { position: 'absolute', right: 16 },
})
