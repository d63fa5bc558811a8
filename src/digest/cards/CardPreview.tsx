import { memo, useEffect, useMemo, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { getRewriteScript } from '#/digest/cards/rewriteScript'
import { cleanOutsideHtml } from '#/digest/cleanOutsideHtml'
import { isDevOrTest } from '#/foundations/build/environmentFlags'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document } from '#/foundations/documents/documentTypes'
import { useDeepEqualMemo } from '#/foundations/hooks'
import { useArePageAssetsLoaded } from '#/page-channel/pageAssets'
import { device } from '#/platform/device'
import { WebView } from '#/platform/webView'
import type { WebViewHandle } from '#/platform/webView/types'
import { useDocForHtml } from '#/reading/page/pageInputs'
import { useIsDocumentSummaryExpanded } from '#/reading/page/summaryContainer'
import { useWebviewStyles } from '#/reading/page/useWebviewStyles'
import { getWebviewCSS } from '#/reading-page/assets'
import { WebviewHTML } from '#/reading-page/WebviewHTML'
import { useDocumentContentFromState } from '#/store/documentHooks'
import { useIsStaffProfile } from '#/store/state/updateState'
import { pinContent } from '#/syncing/foreground/heldContents'
import { useTheme } from '#/ui/theming'
import { useInert } from '#/ui/window/useInert'

const EXCERPT_LENGTH = 5000
/** A text that is on the device comes sooner, and its page is then loaded only once. */
const WAIT_FOR_TEXT_MS = 400

interface CardPreviewProps {
  /** Null while it is looked up. */
  doc: Document | null
  height: number
  /** The document with this id shows. */
  onLoad: (id: string) => void
}

/** The header of a document and the start of its text, as the reading page would show them. */
export const CardPreview = memo(function CardPreview({ doc, height, onLoad }: CardPreviewProps) {
  const frame = useRef<View>(null)
  useInert(frame, true)
  const [page, setPage] = useState<PreviewPage>()
  const [restarts, setRestarts] = useState(0)
  return (
    <View ref={frame} style={styles.frame} aria-hidden>
      {doc ? <PageWriter key={doc.id} doc={doc} height={height} onWritten={setPage} /> : null}
      {page ? (
        <ReusedWebView
          key={restarts}
          page={page}
          height={height}
          onLoad={onLoad}
          onGone={() => setRestarts(restarts + 1)}
        />
      ) : null}
    </View>
  )
})

interface PreviewPage {
  id: string
  html: string
}

/** Draws nothing. Each document has its own, so that nothing of the one before gets into its page. */
function PageWriter({
  doc,
  height,
  onWritten,
}: {
  doc: Document
  height: number
  onWritten: (page: PreviewPage) => void
}) {
  const { id } = doc
  const html = usePageHtml(doc, height)
  useEffect(() => {
    if (html) {
      onWritten({ id, html })
    }
  }, [id, html, onWritten])
  return null
}

/** A new web view holds the app up for longer than a frame, so the next page is written into this one. */
function ReusedWebView({
  page,
  height,
  onLoad,
  onGone,
}: {
  page: PreviewPage
  height: number
  onLoad: (id: string) => void
  onGone: () => void
}) {
  const webView = useRef<WebViewHandle>(null)
  const [first] = useState(page)
  const [isReady, setIsReady] = useState(false)
  const rewrite = useRef({ count: 0, id: '' })
  useEffect(() => {
    if (isReady && page === first) {
      onLoad(page.id)
    } else if (isReady) {
      const count = rewrite.current.count + 1
      rewrite.current = { count, id: page.id }
      webView.current?.injectJavaScript(getRewriteScript(page.html, String(count)))
    }
  }, [isReady, page, first, onLoad])
  return (
    <WebView
      ref={webView}
      source={first}
      style={[styles.page, { height }]}
      onLoad={() => setIsReady(true)}
      onMessage={(answer) => {
        if (answer === String(rewrite.current.count)) {
          onLoad(rewrite.current.id)
        }
      }}
      onGone={onGone}
      showsVerticalScrollIndicator={false}
      isDebuggable={isDevOrTest}
      accessibilityLabel="Preview"
    />
  )
}

function usePageHtml(doc: Document, height: number): string | undefined {
  const excerpt = useExcerpt(doc)
  const docForHtml = useDocForHtml(doc)
  // The page doesn't show the location, and needn't be loaded again for a move.
  const header = useDeepEqualMemo(docForHtml && { ...docForHtml, triage_status: undefined })
  const styleProps = useDeepEqualMemo({
    ...useWebviewStyles(doc),
    theme: useTheme(),
    deviceHeight: height,
    isDigestView: true,
    isPDFDigestPreview: doc.category === Category.PDF,
    isYoutubeVideo: false,
    isPaginatedMode: false,
  })
  const isStaff = useIsStaffProfile()
  const isSummaryContainerExpanded = useIsDocumentSummaryExpanded()
  const hasStyles = useArePageAssetsLoaded()
  return useMemo(
    () =>
      hasStyles && header && excerpt !== undefined
        ? WebviewHTML({
            doc: header,
            styleProps,
            htmlContent: excerpt,
            externalCSS: getWebviewCSS(),
            deviceBrand: device.brand,
            isStaff,
            isSummaryContainerExpanded,
            webviewHeight: Math.max(0, height - 48),
            safeAreaMargins: { top: 0, bottom: 0 },
          })
        : undefined,
    [hasStyles, header, styleProps, excerpt, isStaff, isSummaryContainerExpanded, height],
  )
}

/** Undefined while it is waited for; empty where the header has to do alone. */
function useExcerpt({ id, category }: Document): string | undefined {
  const isPdf = category === Category.PDF
  const { content } = useDocumentContentFromState(isPdf ? null : id)
  useEffect(() => pinContent(id), [id])
  const [hasWaited, setHasWaited] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setHasWaited(true), WAIT_FOR_TEXT_MS)
    return () => clearTimeout(timer)
  }, [])
  const excerpt = useMemo(
    () => (content ? cleanOutsideHtml(content.slice(0, EXCERPT_LENGTH), category) : undefined),
    [content, category],
  )
  return excerpt ?? (isPdf || hasWaited ? '' : undefined)
}

const styles = StyleSheet.create({
  frame: { flex: 1, pointerEvents: 'none' },
  page: { width: '100%', backgroundColor: 'transparent' },
})
