/*
 * Builds the HTML for one web view and tells when the page in it has started. A random token made
 * with the HTML ties the two sides together: it is written into the page, goes along with each
 * message handed to the channel, and is compared when a page announces itself. The caller gives
 * `source` and `onMessage` to the web view and waits for `isReady` before talking to the page.
 */
import { useEffect, useMemo, useState } from 'react'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { makeLogger } from '#/foundations/logger'
import { portalGate, receivePageMessage } from '#/page-channel/contentFrameChannel'
import { device } from '#/platform/device'
import { usePageMargins } from '#/reading/bars/barHeights'
import { useIsDocumentSummaryExpanded } from '#/reading/page/summaryContainer'
import { getContentFrameScriptContents, getWebviewCSS } from '#/reading-page/assets'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { WebviewHTML } from '#/reading-page/WebviewHTML'
import { useMobileDeveloperSetting } from '#/store/settings/developerSettings'
import { getDefaultGlobalState } from '#/store/state/defaultState'
import { useIsStaffProfile } from '#/store/state/updateState'
import { setHighlightResizeState } from '#/store/transientState'

const logger = makeLogger('useReadingPage')

/** The page of this web view: built once, since a new source would load everything again. */
export function useReadingPage(styleProps: WebviewStyleProps) {
  const isStaff = useIsStaffProfile()
  // The setting has an effect only in development and test builds.
  const showInspectorAlert = useMobileDeveloperSetting('showInspectorAlertInWebview') && isDevOrTest
  const isSummaryContainerExpanded = useIsDocumentSummaryExpanded()
  const safeAreaMargins = usePageMargins()
  // biome-ignore lint/correctness/useExhaustiveDependencies: what changes later is pushed to the page
  const { source, onMessage, instanceToken } = useMemo(() => {
    // Made inside the memo, so it lives exactly as long as the HTML that contains it. If it were
    // made on each render, the page's token would stop matching and `isReady` would never turn
    // true.
    const instanceToken = String(Math.random())
    const html = WebviewHTML({
      styleProps,
      isStaff,
      showInspectorAlert,
      isSummaryContainerExpanded,
      safeAreaMargins,
      deviceBrand: device.brand,
      contentContainerInstanceToken: instanceToken,
      contentFrameScriptContents: getContentFrameScriptContents(),
      externalCSS: getWebviewCSS(),
    })
    const onMessage = (text: string) => {
      // The web view doesn't wait for the handler, so a failed message is logged here and the next
      // one is handled as usual.
      receivePageMessage(text, instanceToken).catch((error) => {
        logger.error('A message of the page failed', { error })
      })
    }
    return { source: { html }, onMessage, instanceToken }
  }, [])

  const [isReady, setIsReady] = useState(false)
  useEffect(() => {
    // The event reaches every mounted reading page, so each has to pick out its own start by the
    // token.
    const onStart = (token: string) => {
      // A page that was replaced may still announce itself.
      if (token === instanceToken) {
        setIsReady(true)
      }
    }
    portalGate.on('init-content-frame-called', onStart)
    return () => {
      // Runs when the screen ends; the listener goes first, then the resize state returns to its
      // default, so that the next page doesn't begin in the middle of a resize.
      portalGate.off('init-content-frame-called', onStart)
      // A page that crashes, or whose screen ends, doesn't say that its handles are gone.
      void setHighlightResizeState(getDefaultGlobalState().highlightResizeState)
    }
  }, [instanceToken])

  return { source, onMessage, instanceToken, isReady }
}
