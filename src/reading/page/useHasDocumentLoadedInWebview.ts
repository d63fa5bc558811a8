/*
 * Tracks whether the page currently shows the document. A load report from the page sets the flag
 * and passes the reported depths on to the caller; closing the document or a change of the page's
 * status clears it. Reports that belong to another document, or come before there is any content,
 * are ignored.
 */
import { useEffect } from 'react'
import type { PageEvents } from '#/content-frame/messages'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document, WebviewChunkSet } from '#/foundations/documents/documentTypes'
import { useStatePlusLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { ContentFrameStatus, getContentFrameInfo } from '#/reading/puppeteer/contentFrameStatus'

const logger = makeLogger('useHasDocumentLoadedInWebview')

/** True from when the page has laid the document out until it is closed, or the page is gone. */
export function useHasDocumentLoadedInWebview({
  doc,
  chunks,
  onDocumentLoaded,
}: {
  doc: Document | null
  chunks: WebviewChunkSet
  onDocumentLoaded: (depths: PageEvents['doc-content-loaded']) => void
}): boolean {
  const [isLoaded, setIsLoaded, latest] = useStatePlusLiveValueRef(false)
  const docId = doc?.id

  useEffect(() => {
    if (!docId) {
      setIsLoaded(false)
    }
  }, [docId])

  useEffect(() => {
    // This listener is registered once, so `isLoaded` itself would stay at its first value, false,
    // in here. The ref gives the current one.
    const onStatus = (status: ContentFrameStatus) => {
      if (status !== ContentFrameStatus.Initialized && latest.current) {
        setIsLoaded(false)
      }
    }
    appEventEmitter.on('content-frame-status-updated', onStatus)
    return () => void appEventEmitter.off('content-frame-status-updated', onStatus)
  }, [])

  useContentFrameEventListener(
    'doc-content-loaded',
    (depths) => {
      // If the page's info names no document, the report is accepted; only a known and different
      // id rejects it.
      const openedId = getContentFrameInfo().stateAtTimeOfInitialization?.docId
      // The page may still have reported the document before this one.
      const isOther = openedId !== undefined && openedId !== docId
      if (chunks.document.length > 0 && doc?.category && !isOther) {
        logger.debug('Webview reported that doc content has been loaded')
        setIsLoaded(true)
        onDocumentLoaded(depths)
      }
    },
    { evenWhenInactive: true },
  )

  // The check of the id gives false in the very render in which the document closes, before the
  // effect above has cleared the flag.
  return docId !== undefined && isLoaded
}
