/*
 * Brings the highlights drawn in the page into step with those of the library. When the page
 * opens, or an id or location changes, it asks the page what it knows, lets
 * findHighlightDifferences sort out what to remove, enlarge and add, and sends the three batches
 * together. Highlights that could not be placed end up in state and go to the caller through the
 * callback. Separate effects wipe the page when highlights may not be shown and send the note and
 * tag icons. The two refs remember dealings with the open page and are emptied when it closes.
 */
import { isEqual } from 'lodash-es'
import { useEffect, useRef, useState } from 'react'
import { type HighlightIcon, KnownHighlightStatus } from '#/content-frame/messages'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import { Category } from '#/foundations/documents/documentEnums'
import { isYouTubeUrl } from '#/foundations/documents/documentPredicates'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { makeLogger } from '#/foundations/logger'
import { captureException } from '#/platform/crashReporter'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'
import { ContentFrameStatus, useContentFrameStatus } from '#/reading/puppeteer/contentFrameStatus'
import { findHighlightDifferences } from '#/reading/puppeteer/highlightDifferences'
import { focusedHighlightIdState } from '#/store/state/globalState'

const logger = makeLogger('useHighlightsInPage')

/** Highlights made on the living page often stand in text that the article doesn't have. */
const WEB_HIGHLIGHTER_SOURCE = 'Corvalen web highlighter'

export interface HighlightsInPageOptions {
  operations: ContentFrameOperations
  docId?: string
  docCategory?: Category
  sourceUrl?: string
  isActive: boolean
  canShowHighlights: boolean
  excludePDFHighlights?: boolean
  /** Of the highlights that the reader misses in the page; none when it is closed. */
  onFailedExtensionOrYouTubeHighlightIdsUpdated?: (ids: string[]) => void
}

/** Keeps what is drawn in the page as the library has it. */
export function useHighlightsInPage({
  operations,
  docId,
  docCategory,
  sourceUrl,
  isActive,
  canShowHighlights,
  excludePDFHighlights,
  onFailedExtensionOrYouTubeHighlightIdsUpdated: onFailed,
}: HighlightsInPageOptions): void {
  const highlights = useHighlights({
    parentDocId: docId,
    excludePDFHighlights,
    isEnabled: isActive,
  })
  const isOpen = useContentFrameStatus() === ContentFrameStatus.Initialized
  const [failedIds, setFailedIds] = useState<string[]>([])
  // Handed to findHighlightDifferences on every run, so the counts outlast a single run and start
  // afresh only when the page has closed.
  const reAddCounts = useRef(new Map<string, number>())
  const sentIcons = useRef(new Map<string, Record<HighlightIcon, boolean>>())

  useEffect(() => {
    if (!isOpen) {
      reAddCounts.current.clear()
      sentIcons.current.clear()
      setFailedIds([])
    }
  }, [isOpen])

  // A change that touches neither an id nor a location string, such as one that only concerns the
  // icons, leaves this the same and does not set off the round trip to the page.
  const key = highlights
    .map((highlight) => `${highlight.id}${operations.getLocationStringFromHighlight(highlight)}`)
    .join('-')
  // biome-ignore lint/correctness/useExhaustiveDependencies: `key` tells when the highlights differ for the page
  useEffect(() => {
    if (!canShowHighlights || !isOpen) {
      return
    }
    // Belongs to this one run and is set by its cleanup. A run overtaken while it waits for the
    // known highlights draws nothing; one overtaken later still finishes drawing, but may not
    // overwrite the failed ids of its successor.
    let isSuperseded = false
    const isMissed = (highlight: Highlight) =>
      isYouTubeUrl(sourceUrl ?? '') ||
      docCategory === Category.PDF ||
      highlight.source === WEB_HIGHLIGHTER_SOURCE
    const bringIntoStep = async () => {
      const known = await operations.getKnownHighlights()
      if (isSuperseded) {
        return
      }
      const { idsToRemove, toEnlarge, toAdd } = findHighlightDifferences(
        highlights,
        known,
        operations.areHighlightsEqual,
        reAddCounts.current,
      )
      // An id that is in both is being drawn anew. One at a time is what an edit gives; two or
      // more are logged, and the work goes on all the same.
      if (toAdd.filter(({ id }) => id in known).length > 1) {
        logger.warn(
          'More than one highlight has been updated in state vs what was last added in content frame. There may be something wrong here; e.g. the comparison is producing false negatives',
        )
      }
      // None waits for the one before: who asks amid it what is marked would miss what is only drawn anew.
      const [, , newlyFailed = []] = await Promise.all([
        idsToRemove.length > 0 && operations.removeHighlights(idsToRemove),
        toEnlarge.length > 0 && operations.enlargeHighlights(toEnlarge),
        toAdd.length > 0 ? operations.addHighlights(toAdd) : undefined,
      ])
      // Read only after the drawing, so that the focus of this moment counts and a change of focus
      // alone doesn't run the effect again.
      const { focusedHighlightId } = focusedHighlightIdState.getState()
      if (focusedHighlightId && toAdd.some(({ id }) => id === focusedHighlightId)) {
        // Taken out to be drawn anew, it has lost its handles.
        await operations.onHighlightActivated(focusedHighlightId)
      }
      if (!isSuperseded) {
        // What was tried in this run goes by the answer to it, the rest by what the page reported
        // before. Thus a highlight that failed earlier and succeeds now is no longer listed,
        // although its entry in `known` still says that it failed.
        const hasFailed = (highlight: Highlight) =>
          toAdd.includes(highlight)
            ? newlyFailed.includes(highlight.id)
            : known[highlight.id]?.status === KnownHighlightStatus.DeserializationFailed
        setFailedIds(
          highlights.filter((one) => isMissed(one) && hasFailed(one)).map(({ id }) => id),
        )
      }
    }
    bringIntoStep().catch((error) => {
      // The document was closed meanwhile.
      if (error?.message !== 'Not initialized') {
        logger.error('The highlights in the page are out of step', { error: String(error) })
        captureException(error, { docId })
      }
    })
    return () => {
      isSuperseded = true
    }
  }, [operations, isOpen, canShowHighlights, docId, key])

  // biome-ignore lint/correctness/useExhaustiveDependencies(docId): another document has its own
  useEffect(() => {
    // The drawing effect returns early in this case, so the removal has to happen here. Once
    // showing is allowed again, that effect runs anew and adds what the page lacks.
    if (!canShowHighlights) {
      void operations.removeHighlights('all')
    }
  }, [operations, canShowHighlights, docId])

  useEffect(() => {
    if (!isOpen) {
      return
    }
    for (const { id, children, tags } of highlights) {
      const icons = {
        note: (children?.length ?? 0) > 0,
        tag: Object.keys(tags ?? {}).length > 0,
      }
      // Nothing is recorded for a new id, so its icons are sent even if both are off. After that,
      // only a difference from what was last sent reaches the page.
      if (!isEqual(icons, sentIcons.current.get(id))) {
        sentIcons.current.set(id, icons)
        void operations.updateIcons(id, icons)
      }
    }
  }, [operations, isOpen, highlights])

  // The cleanup reports an empty list before each new one: going from one failed id to two calls
  // back with none, then with two. It also runs when the callback changes, so callers should pass
  // a stable function.
  useEffect(() => {
    if (failedIds.length > 0) {
      onFailed?.(failedIds)
      return () => onFailed?.([])
    }
  }, [failedIds, onFailed])
}
