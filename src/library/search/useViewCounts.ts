/*
 * Counts the documents of saved views one at a time and keeps each number under the parts of the
 * view that can alter it. The next view is always the first one without a count, so storing a
 * result is what moves the work on, and clearing the results starts it all over. Signs of progress
 * are derived from whether such a view is left, with a short delay at the end. A failed count is
 * stored as zero, so it cannot hold up the views behind it.
 */
import { useCallback, useEffect, useMemo, useState } from 'react'
import { database } from '#/database/database'
import { whenDocumentsFollowed } from '#/documents/followingDocuments'
import { getLastUpdatedMangoQueryFromView } from '#/filters-compiler/convertQueryToDatabaseQuery'
import { makeLogger } from '#/foundations/logger'
import type { FilteredView } from '#/foundations/stateTypes'
import { useDocumentLocations } from '#/store/lists/libraryHooks'
import { updateState } from '#/store/state/updateState'

const logger = makeLogger('useViewCounts')

/** How long the signs of a running count stay when it is done. */
const END_DELAY_MS = 500

export interface ViewCounts {
  /** The documents of each view counted so far, by the view's id. */
  viewsCountMap: Record<string, number>
  /**
   * The first view without a count, also while inactive; undefined when each has one.
   */
  viewBeingCounted: FilteredView | undefined
  /** Stays true while everything is counted again. */
  hasFinishedCounts: boolean
  isPillShown: boolean
  isRefreshing: boolean
  refresh: () => void
}

/** Counts one view after the other while `isActive`. A count stays until a refresh, or until its view changes. */
export function useViewCounts(views: FilteredView[], isActive: boolean): ViewCounts {
  const documentLocations = useDocumentLocations()
  // Keyed by selection rather than by id: a view with an edited query finds no entry and is
  // counted, and finds its old number again if the edit is taken back before a refresh.
  const [countsBySelection, setCountsBySelection] = useState<Record<string, number>>({})
  const viewsCountMap = useMemo(
    () =>
      Object.fromEntries(
        views.flatMap((view) => {
          // Compared with undefined because 0 is a real count. Were it dropped, an empty view
          // would stay first in line and those behind it would never be reached.
          const count = countsBySelection[getSelection(view)]
          return count === undefined ? [] : [[view.id, count]]
        }),
      ),
    [views, countsBySelection],
  )
  // `Date.now` is passed uncalled, so React runs it once. A fresh time on each render would
  // restart the effect that counts.
  const [seenStatusChangedAtThreshold, setThreshold] = useState(Date.now)
  const [hasFinishedCounts, setHasFinishedCounts] = useState(false)
  const [isPillShown, setIsPillShown] = useState(false)
  const [isRefreshing, setIsRefreshing] = useState(false)

  // With views A, B and C and a count for A only, this is B; storing B's count makes it C.
  const viewBeingCounted = views.find(({ id }) => viewsCountMap[id] === undefined)
  useEffect(() => {
    if (!isActive || !viewBeingCounted) {
      return
    }
    // Belongs to one run of the effect. When the view, the locations or the threshold change
    // midway, the cleanup turns it off and the late number is dropped.
    let isWanted = true
    void countView(viewBeingCounted, documentLocations, seenStatusChangedAtThreshold).then(
      (count) => {
        if (isWanted) {
          setCountsBySelection((counts) => ({ ...counts, [getSelection(viewBeingCounted)]: count }))
        }
      },
    )
    return () => {
      isWanted = false
    }
  }, [isActive, viewBeingCounted, documentLocations, seenStatusChangedAtThreshold])

  // A boolean, so that the effect below runs when counting begins or ends, and not for each view
  // in between.
  const isDone = !viewBeingCounted
  useEffect(() => {
    if (!isDone) {
      setIsPillShown(true)
      return
    }
    setHasFinishedCounts(true)
    // Cleared if counting begins again within the delay, which keeps the pill from vanishing in
    // the middle of a new run.
    const timer = setTimeout(() => {
      setIsPillShown(false)
      setIsRefreshing(false)
    }, END_DELAY_MS)
    return () => clearTimeout(timer)
  }, [isDone])

  // Holds for the first full count only, since a refresh leaves `hasFinishedCounts` true. The
  // cleanup resets the shared flag when counting ends, is paused or the component unmounts.
  const isIndexing = isActive && !hasFinishedCounts
  useEffect(() => {
    if (isIndexing) {
      void setAreViewsDocumentCountsIndexing(true)
      return () => void setAreViewsDocumentCountsIndexing(false)
    }
  }, [isIndexing])

  const refresh = useCallback(() => {
    setIsRefreshing(true)
    setThreshold(Date.now())
    setCountsBySelection({})
  }, [])

  return {
    viewsCountMap,
    viewBeingCounted,
    hasFinishedCounts,
    isPillShown: isPillShown && isActive,
    isRefreshing,
    refresh,
  }
}

/** All of a view that its count hangs on. */
const getSelection = ({ id, query, splitBy, sortRules }: FilteredView): string =>
  JSON.stringify([id, query, splitBy, sortRules?.find((rule) => rule.manualOverride)])

/** As many documents as the view's first tab shows; none where its query can't be read. */
async function countView(
  view: FilteredView,
  ...context: [documentLocations: ReturnType<typeof useDocumentLocations>, seenThreshold: number]
): Promise<number> {
  const query = getLastUpdatedMangoQueryFromView(view, ...context)
  // Documents may still be catching up with a change such as a renamed tag. A count taken earlier
  // would be kept although it is out of date.
  await whenDocumentsFollowed()
  try {
    return query ? await database.collections.documents.count(query) : 0
  } catch (error) {
    logger.error('Could not count a view', { id: view.id, error })
    // Stored like any other count, so the view is tried again only after a refresh or a change to
    // it.
    return 0
  }
}

async function setAreViewsDocumentCountsIndexing(isIndexing: boolean): Promise<void> {
  await updateState(
    (state) => {
      state.areViewsDocumentCountsIndexing = isIndexing
    },
    { eventName: 'set-views-count-indexing', userInteraction: 'click', isUndoable: false },
  )
}
