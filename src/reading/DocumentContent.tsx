import { isEqual } from 'lodash-es'
import { memo, type Ref, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import type { PageEvents } from '#/content-frame/messages'
import { checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight } from '#/documents/highlights'
import { useIsDocInPaginatedMode } from '#/documents/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document, WebviewChunkSet } from '#/foundations/documentTypes'
import { SubMenu } from '#/foundations/screenEnums'
import type { WebViewHandle } from '#/platform/webView/types'
import { useContentFrameEventListener } from '#/reading/contentFrameChannel'
import { OmbrelWebview } from '#/reading/OmbrelWebview'
import { openHighlightSheet } from '#/reading/openHighlightSheet'
import { focusedHighlightIdState, globalState } from '#/store/globalState'
import { closeAllMobileSubmenus, openHighlightSubMenu } from '#/store/sheets'
import { setFocusedHighlightId, unsetFocusedHighlightIdIfSafe } from '#/store/transientState'

interface DocumentContentProps {
  doc: Document | null
  chunks: WebviewChunkSet
  setChunkContentState: (chunkId: string, state: 'loaded' | 'unloaded') => void
  canAutoAdvance: boolean
  webViewRef: Ref<WebViewHandle>
  canHighlight: boolean
  setCanHighlight: (canHighlight: boolean) => void
  selectionExists: boolean
  setSelectionExists: (exists: boolean) => void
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
  webViewRef,
  ...webviewProps
}: DocumentContentProps) {
  const [webviewKey, setWebviewKey] = useState(0)
  const [_canManuallyHighlight, setCanManuallyHighlight] = useState(false)
  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  useHighlightActivation()
  useHighlightWebviewListeners(setSelectionExists)

  const onTap = () => {
    const wasHighlightFocused = focusedHighlightIdState.getState().focusedHighlightId !== null
    void closeAllMobileSubmenus()
    unsetFocusedHighlightIdIfSafe()
    if (wasHighlightFocused || selectionExists) {
      setSelectionExists(false)
      return
    }
    setIsMenuManuallyShown(false)
    const { client, tts } = globalState.getState()
    if (!client.mobileTapToShowMenusDisabled || (tts && !isPaginatedMode)) {
      toggleBottomMenu()
    } else {
      onTapOnText()
      toggleBottomMenu(false)
    }
  }

  return (
    <View style={styles.fill}>
      <OmbrelWebview
        {...webviewProps}
        key={webviewKey}
        ref={webViewRef}
        doc={doc}
        onTap={onTap}
        onPointerOrTouchCancel={unsetFocusedHighlightIdIfSafe}
        onHighlightClicked={setFocusedHighlightId}
        onHighlightDoubleClicked={openSheetOfHighlight}
        onWebviewError={() => setWebviewKey((key) => key + 1)}
        setCanManuallyHighlight={setCanManuallyHighlight}
      />
    </View>
  )
}, isEqual)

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
      return () => void appEventEmitter.emit('highlight-deactivated')
    }
  }, [id])
}

function useHighlightWebviewListeners(setSelectionExists: (exists: boolean) => void): void {
  useContentFrameEventListener('valid-manual-selection-completed', () => {
    unsetFocusedHighlightIdIfSafe()
    setSelectionExists(true)
  })
  useEffect(() => {
    const focusNewHighlight = async ({
      id,
      userInteraction,
    }: {
      id: string
      userInteraction: string
    }) => {
      if (await checkIfWeShouldSetFocusedHighlightIdWhenCreatingAHighlight(userInteraction)) {
        setFocusedHighlightId(id)
      }
    }
    appEventEmitter.on('content-frame:highlight-about-to-be-created', focusNewHighlight)
    return () =>
      void appEventEmitter.off('content-frame:highlight-about-to-be-created', focusNewHighlight)
  }, [])
}

const styles = StyleSheet.create({ fill: { flex: 1 } })
