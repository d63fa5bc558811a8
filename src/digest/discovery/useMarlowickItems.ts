/*
 * Fetches picks page by page and joins them into one list. A new currentPage runs the fetching
 * effect, whose answer is appended and noted in lastPage; the loading flags come from comparing
 * the two. A failure stops the fetching until retry clears it, which runs the effect again for the
 * same page.
 */
import { uniqBy } from 'lodash-es'
import { useEffect, useState } from 'react'
import type { MarlowickDocument } from '#/digest/discovery/marlowickDocument'
import { buildSettings } from '#/foundations/build/buildSettings'
import { makeLogger } from '#/foundations/logger'
import { request } from '#/foundations/network/requests'

const logger = makeLogger('useMarlowickItems')

interface Answer {
  issues: { documents: MarlowickDocument[] }[]
  pagination: { has_next: boolean }
}

async function fetchPage(page: number, pageSize: number) {
  const response = await request(
    `${buildSettings.curatedServiceOrigin}/marlowick_documents?page=${page}&page_size=${pageSize}`,
    // The service is not told who asks.
    { credentials: 'omit' },
  )
  const { issues, pagination } = (await response.json()) as Answer
  return { documents: issues.flatMap(({ documents }) => documents), hasNext: pagination.has_next }
}

const NOTHING = {
  items: [] as MarlowickDocument[],
  hasNext: false,
  lastPage: undefined as number | undefined,
}

/** The picks of all pages up to the current one. */
export function useMarlowickItems({
  isEnabled,
  initialCurrentPage,
  pageSize = 5,
}: {
  isEnabled: boolean
  initialCurrentPage: number
  pageSize?: number
}) {
  const [currentPage, setCurrentPage] = useState(initialCurrentPage)
  const [{ items, hasNext, lastPage }, setFetched] = useState(NOTHING)
  const [hasFailed, setHasFailed] = useState(false)

  useEffect(() => {
    // Switching off empties everything, so that switching on again begins at the initial page.
    if (!isEnabled) {
      setCurrentPage(initialCurrentPage)
      setFetched(NOTHING)
      setHasFailed(false)
    }
  }, [isEnabled, initialCurrentPage])

  useEffect(() => {
    if (!isEnabled || hasFailed) {
      return
    }
    // The cleanup clears this when an input of the effect changes or the component goes, so that a
    // late answer cannot alter the list.
    let isWanted = true
    // Of two picks with one target_url the first is kept, so rows hold their places and the list's
    // keys stay unique.
    fetchPage(currentPage, pageSize).then(
      ({ documents, hasNext }) =>
        isWanted &&
        setFetched(({ items }) => ({
          items: uniqBy([...items, ...documents], 'target_url'),
          hasNext,
          lastPage: currentPage,
        })),
      (error) => {
        logger.warn('A page could not be fetched', { error })
        if (isWanted) {
          setHasFailed(true)
        }
      },
    )
    return () => {
      isWanted = false
    }
  }, [isEnabled, hasFailed, currentPage, pageSize])

  return {
    items,
    hasNext,
    hasFailed,
    isInitialLoading: !hasFailed && lastPage === undefined,
    isLoadingNextPage: !hasFailed && lastPage !== undefined && lastPage !== currentPage,
    currentPage,
    setCurrentPage,
    /** Fetches the page that has failed. */
    retry: () => setHasFailed(false),
  }
}
