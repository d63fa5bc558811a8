/*
 * Sends the state of the app to the reading page, one value at a time. Each value is read with a
 * hook and handed to `usePush`, which makes the call in an effect when the page can hear it and
 * when the value changes. Some calls need only a page that has announced itself, others also wait
 * until the document is shown. Nothing comes back from these calls into the state; a refused one
 * is only logged.
 */
import { useEffect, useRef } from 'react'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import { useIsDocInPaginatedMode } from '#/documents/reading/paginatedMode'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { FAQ_DOC_URL } from '#/foundations/build/appConstants'
import { appVersion } from '#/foundations/build/environmentFlags'
import { getDocumentLanguage } from '#/foundations/documents/documentAccessors'
import { Category } from '#/foundations/documents/documentEnums'
import type { Document, WebviewChunkSet } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import { makeLogger } from '#/foundations/logger'
import { contentFrame } from '#/page-channel/contentFrameChannel'
import { usePageMargins } from '#/reading/bars/barHeights'
import { usePlayerMargin } from '#/reading/bars/usePlayerMargin'
import { useIsAutoHighlightingEnabled } from '#/reading/page/pageInputs'
import { findStart } from '#/reading/progress/initialPosition'
import type { WebviewStyleProps } from '#/reading-page/pageInputs'
import { useDocumentTagsAsArray } from '#/store/documentHooks'
import { useMobileDeveloperSetting } from '#/store/settings/developerSettings'
import { useMobileArePaginationAnimationsDisabled } from '#/store/settings/displayModes'
import { globalState } from '#/store/state/globalState'
import { useIsStaffProfile } from '#/store/state/updateState'

const logger = makeLogger('pageState')

/** Tells the page something as soon as it can hear it, and again when one of `inputs` changes. */
export function usePush(
  canHear: boolean,
  push: () => Promise<unknown>,
  inputs: readonly unknown[],
): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies(push): `inputs` say when it has something new to tell
  useEffect(() => {
    // A change made while the page can't hear is dropped, not queued. When `canHear` turns true
    // the effect runs again even with equal inputs, and then sends the value of that render, so
    // only the latest one gets through.
    if (canHear) {
      // Without the catch, a refused call would end as an unhandled rejection, as nobody waits for
      // the promise.
      push().catch((error) => {
        // The next change tells it again.
        logger.warn('The page refused a change', { error })
      })
    }
  }, [canHear, ...inputs])
}

/** `isReady`: the page has announced itself. `isLoaded`: it shows the document. */
export interface PageReadiness {
  isReady: boolean
  isLoaded: boolean
}

/** Keeps the page in step with the document and the reader's settings. */
export function useCommonWebviewHooks({
  doc,
  chunks,
  isReady,
  isLoaded,
}: PageReadiness & { doc: Document | null; chunks: WebviewChunkSet }): void {
  // The stricter of the two conditions. Calls that use `isReady` alone may reach the page before
  // the document is shown.
  const canHear = isReady && isLoaded
  // The hooks below have to run on every render, also without a document, so they get an empty id
  // then.
  const id = doc?.id ?? ''
  const { title, category, readingPosition } = doc ?? {}

  const transcriptStatus = doc?.source_specific_data?.video?.enhanced_youtube_transcript_status
  usePush(
    canHear,
    () => contentFrame.mobileUpdateEnhancedYoutubeTranscriptStatus(transcriptStatus),
    [transcriptStatus],
  )

  const email = globalState(({ client }) => client.profile?.email)
  // The condition covers `email!`: the call is made only once there is an address and a document.
  // A profile that arrives later turns the condition true and sends it then.
  usePush(
    isReady && id !== '' && Boolean(email),
    () => contentFrame.mobileSetCrashReportContext(email!, id, title, appVersion),
    [id, title, email],
  )

  const [tags] = useDocumentTagsAsArray(id)
  usePush(isReady, () => contentFrame.mobileRenderTags(tags), [tags])

  const isAutoHighlightingEnabled = useIsAutoHighlightingEnabled()
  usePush(
    isReady,
    () => contentFrame.mobileChangeAutohighlightingStatus(isAutoHighlightingEnabled),
    [isAutoHighlightingEnabled],
  )

  const isPaginatedMode = useIsDocInPaginatedMode(doc)
  usePush(canHear, () => contentFrame.mobileSetScrollingManagerType(isPaginatedMode), [
    isPaginatedMode,
  ])

  const language = getDocumentLanguage(doc)
  usePush(isReady, () => contentFrame.mobileSetContentLangAttribute(language), [language])

  // Only the number of highlights is an input, so editing the text of one doesn't ask for new
  // snapshots.
  const highlights = useHighlights({ parentDocId: id })
  // biome-ignore lint/correctness/useExhaustiveDependencies(highlights.length): what is drawn for them may move the text
  usePush(canHear, () => contentFrame.refreshPaginationPageSnapshots(), [highlights.length])

  const areAnimationsDisabled = useMobileArePaginationAnimationsDisabled()
  usePush(
    canHear,
    () => contentFrame.mobileTogglePaginationAnimationsDisabled(areAnimationsDisabled),
    [areAnimationsDisabled],
  )

  const areHapticsEnabled = globalState(
    ({ client }) => client.ombrelSettings.mobile.arePaginationHapticsOnScrollEnabled,
  )
  usePush(
    canHear,
    () => contentFrame.mobileTogglePaginationHapticsOnScrollEnabled(areHapticsEnabled),
    [areHapticsEnabled],
  )

  // The page hears of a place once there is one, and from then on also when an undo takes that away.
  const toldOfId = useRef<string>(null)
  // The ref holds the id of the document whose place was last sent. A document without a place
  // sends nothing; once it has one, that is sent and the id kept. If an undo then clears the
  // place, the ids still match and the page hears of it. After a switch to another document the
  // ref holds the old id, so a missing place stays silent again.
  usePush(canHear && (Boolean(readingPosition) || toldOfId.current === id), () => {
    toldOfId.current = id
    return contentFrame.mobileSetReadingPosition(findStart(readingPosition))
  }, [readingPosition, id])

  // A book waits for the table of contents from its chunks, while other categories are started
  // without one. When a book's table arrives, both the condition and the input change, which sends
  // the call.
  usePush(
    canHear && category !== undefined && (category !== Category.EPUB || chunks.toc !== undefined),
    () => contentFrame.mobileInitTableOfContents(category!, chunks.toc),
    [category, chunks.toc],
  )

  const { top, bottom: menuMargin } = usePageMargins()
  // The larger margin wins and they are not added up: 50 for the menu and 120 for the player give
  // 120. The two numbers are separate inputs, so a new margins object with equal numbers sends
  // nothing.
  const bottom = Math.max(menuMargin, usePlayerMargin(id))
  usePush(isReady, () => contentFrame.mobileUpdateSafeAreaMargins({ top, bottom }), [top, bottom])

  const summary = doc ? getSummaries(doc).summary : ''
  usePush(canHear, () => contentFrame.mobileUpdateSummary(summary), [summary])

  const isCutOff = globalState(
    ({ transientDocumentsData }) => transientDocumentsData[id]?.truncatedPaywallArticle === true,
  )
  const url = doc?.url
  // An article that isn't cut off sends null instead of skipping the call, so the page also hears
  // when the flag goes away. The condition on the address is what allows `url!`.
  usePush(
    canHear && Boolean(url),
    () => contentFrame.toggleTruncatedArticleBanner(isCutOff ? url! : null, FAQ_DOC_URL),
    [isCutOff, url],
  )

  const isAutoScrolling = globalState(({ client }) => Boolean(client.youtube.autoScroll))
  usePush(canHear, () => contentFrame.mobileToggleYTAutoScrolling(isAutoScrolling), [
    isAutoScrolling,
  ])

  useDeveloperSettings(isReady)

  // Whoever drives the page learns that it is gone.
  useEffect(() => () => void appEventEmitter.emit('content-frame-crashed'), [])
}

/** Where the page keeps the document's text. */
export const CONTENT_SELECTOR = '#document-text-content'

/**
 * The styles go out as soon as the page is ready, the margin on its own only once the document is
 * shown. `styleProps` is compared by reference, so the caller has to keep the same object while
 * its contents are equal, or every render would send all styles again.
 */
export function useStylePushes(styleProps: WebviewStyleProps, readiness: PageReadiness): void {
  const { horizontalMargin, isTablet } = styleProps
  usePush(
    readiness.isReady && readiness.isLoaded,
    () => contentFrame.setHorizontalMargin(horizontalMargin, isTablet),
    [horizontalMargin, isTablet],
  )
  usePush(readiness.isReady, () => contentFrame.mobileSetStyles(styleProps), [styleProps])
}

function useDeveloperSettings(isReady: boolean): void {
  // The hook has to stay on the left of `&&`. On the right it would be skipped while the page
  // isn't ready, and React needs the same hooks in the same order on every render.
  const canHear = useIsStaffProfile() && isReady
  const isSlow = useMobileDeveloperSetting('simulateSlowChunkLoading')
  const logsFps = useMobileDeveloperSetting('logWebviewFPS')
  usePush(canHear, () => contentFrame.mobileSetIsSlowChunkLoadingEnabled(isSlow), [isSlow])
  usePush(canHear, () => contentFrame.mobileSetIsScrollingManagerFPSLoggingEnabled(logsFps), [
    logsFps,
  ])
}
