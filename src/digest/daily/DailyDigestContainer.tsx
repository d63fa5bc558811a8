/*
 * Opens today's digest: it takes the current view, works out its pages and hands them to the
 * pager, or shows a loading card, an empty frame or the end card when there is nothing to page
 * through. The outer component does what belongs to a visit and gives the inner one the digest's
 * expiry as its key, so a new digest remounts everything below with fresh timers and state. The
 * list keeps the first digest it gets, and so is mounted only once the gone documents are known.
 */
import { useEffect, useMemo, useState } from 'react'
import { LastItem, LoadingCard } from '#/digest/cards/endCards'
import { DigestList } from '#/digest/daily/DigestList'
import {
  DailyDigestError,
  type DigestEntries,
  readDigestEntries,
} from '#/digest/daily/digestEntries'
import { useGoneDocuments } from '#/digest/daily/useGoneDocuments'
import { renewPushToken } from '#/digest/dailyDigestState'
import { PagerFrame } from '#/digest/pager/PagerFrame'
import { END_CARD_EXTRA } from '#/digest/pager/pageGeometry'
import { usePageHeight } from '#/digest/pager/usePager'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView } from '#/foundations/stateTypes'
import { clearNotificationsBadge } from '#/platform/notifications'
import { useTodaysDailyDigestFilteredView } from '#/store/lists/filteredViewHooks'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'
import { setFocusedDocumentId } from '#/store/transientState'
import { background } from '#/syncing/gates/background'
import { passOverTouches } from '#/ui/window/TouchGuard'

const logger = makeLogger('DailyDigestContainer')

const SLIDE_IN_MS = 120
/** Two polls, and time for a slow answer to the second. */
const WAIT_FOR_NEW_DIGEST_MS = 6000

/**
 * The `void` makes it return nothing, so it can serve as an effect's cleanup as well.
 */
const clearFocus = () => void setFocusedDocumentId(null, { userInteraction: 'unknown' })

/** The screen of today's digest. */
export function DailyDigestContainer() {
  const view = useTodaysDailyDigestFilteredView()
  useEffect(() => {
    void clearNotificationsBadge()
    void renewPushToken()
    clearFocus()
    return clearFocus
  }, [])
  // A new digest starts anew.
  return <DailyDigestListContainer key={view?.expires_at} filteredView={view} />
}

function DailyDigestListContainer({ filteredView }: { filteredView: FilteredView | undefined }) {
  const height = usePageHeight()
  const goneIds = useGoneDocuments(filteredView)
  const digest = useMemo(
    () => filteredView && readOrLog(filteredView, goneIds),
    [filteredView, goneIds],
  )
  const isAwaited = useIsNewDigestAwaited(filteredView?.expires_at)
  const [animationFinished, setAnimationFinished] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setAnimationFinished(true), SLIDE_IN_MS)
    return () => clearTimeout(timer)
  }, [])

  // It may take the last one's place just as somebody presses a button there.
  useEffect(() => passOverTouches(), [])

  // A view that hasn't come and one that could not be read both leave `digest` undefined, and both
  // show the loading card.
  const isLoading = isAwaited || !digest
  // With `goneIds` unset, `digest` still counts every document as present, and a list mounted now
  // would keep pages for the gone ones.
  if (!isLoading && !goneIds) {
    return <PagerFrame title="Daily Digest">{null}</PagerFrame>
  }
  // When all documents are gone the title card is dropped with them, so the entries are empty and
  // the end card stands alone.
  if (isLoading || digest.entries.length === 0) {
    const Card = isLoading ? LoadingCard : LastItem
    return (
      <PagerFrame title="Daily Digest">
        <Card height={height - END_CARD_EXTRA} />
      </PagerFrame>
    )
  }
  // The progress is read without subscribing, since it changes whenever the list settles on
  // another page.
  return (
    <DigestList
      digest={digest}
      startPlace={globalState.getState().persistent.dailyDigestProgress?.currentIndex ?? 0}
      animationFinished={animationFinished}
    />
  )
}

function readOrLog(view: FilteredView, goneIds?: string[]): DigestEntries | undefined {
  try {
    return readDigestEntries(view, goneIds)
  } catch (error) {
    // Only a view that lacks its order is expected here; other errors go on to the caller.
    if (!(error instanceof DailyDigestError)) {
      throw error
    }
    logger.error(error.message)
    return undefined
  }
}

/** A stale digest has the server build the next; if none comes, as offline, it is shown after all. */
function useIsNewDigestAwaited(expiresAt: number | undefined): boolean {
  // Decided once per mount: an expiry equal to now is already stale, a missing one is not.
  const [isAwaited, setIsAwaited] = useState(
    () => expiresAt !== undefined && expiresAt <= Date.now(),
  )
  useEffect(() => {
    if (isAwaited) {
      void background.pollLatestState(2, true)
      const timer = setTimeout(() => {
        setIsAwaited(false)
        createToast({ content: 'No new digest yet. This is your last one.', category: 'default' })
      }, WAIT_FOR_NEW_DIGEST_MS)
      // A new digest that comes in time changes the key, which unmounts this and clears the timer
      // before the toast appears.
      return () => clearTimeout(timer)
    }
  }, [isAwaited])
  return isAwaited
}
