import { debounce, isEqual, pick, unionBy } from 'lodash-es'
import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { useLiveValueRef } from '#/foundations/hooks'
import { makeLogger } from '#/foundations/logger'
import { putLatestFirst } from '#/library/search/putLatestFirst'
import { useContentIndexingMessage } from '#/library/search/useContentIndexingMessage'
import { documentSearchEngine, type SearchResult } from '#/search/documentSearchEngine'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'

const logger = makeLogger('useDocumentSearch')

const SEARCH_DEFAULT_PAGE_SIZE = 10
const TYPING_PAUSE_MS = 400
const INDEXING_PAUSE_MS = 500
const LONGEST_INDEXING_MS = 5000

export interface DocumentSearch {
  searchQuery: string
  setSearchQuery: (query: string) => void
  /** For what has come into the library, or back into it, since the last answer. */
  searchAgain: () => void
  /** What was last searched for, or is being searched for now. */
  executedSearchQuery: string
  searchResult: SearchResult | null
  /** Also while a search waits for the end of the typing. */
  isLoadingSearchResults: boolean
  contentIndexingMessage: string | null
  loadMoreResultRows: () => void
}

/** Searches the library for what is typed, each time the typing pauses. */
export function useDocumentSearch(initialQuery: string): DocumentSearch {
  const [searchQuery, setSearchQuery] = useState(initialQuery)
  const [executedSearchQuery, setExecutedSearchQuery] = useState(initialQuery)
  const [answeredQuery, setAnsweredQuery] = useState('')
  const [searchResult, setSearchResult] = useState<SearchResult | null>(null)

  const latestResult = useLiveValueRef(searchResult)
  const indexState = useIndexState()
  const latestIndexState = useLiveValueRef(indexState)
  const searchedIndexState = useRef(indexState)
  const latestSearch = useRef(0)
  const search = useCallback(async (text: string, isForMissing = false) => {
    const number = ++latestSearch.current
    searchedIndexState.current = latestIndexState.current
    setExecutedSearchQuery(text)
    const knownCount = isForMissing ? (latestResult.current?.rows.length ?? 0) : 0
    let result: SearchResult | undefined
    try {
      result = await documentSearchEngine.searchDocuments(
        text,
        knownCount + SEARCH_DEFAULT_PAGE_SIZE,
      )
    } catch (error) {
      logger.error('Could not search', { error })
    }
    if (number === latestSearch.current) {
      setSearchResult((held) => (result && isForMissing ? addRows(held, result) : (result ?? held)))
      setAnsweredQuery(text)
    }
  }, [])

  const pauseMs = useRef(0)
  useEffect(() => {
    if (searchQuery === '') {
      // An answer that is still to come is for nobody.
      latestSearch.current++
      setSearchResult(null)
      setAnsweredQuery('')
    } else {
      const timer = setTimeout(() => void search(searchQuery), pauseMs.current)
      return () => clearTimeout(timer)
    }
  }, [search, searchQuery])
  useEffect(() => {
    pauseMs.current = TYPING_PAUSE_MS
  }, [])

  const contentIndexingMessage = useContentIndexingMessage(searchQuery !== '')
  const lastMessage = useRef(contentIndexingMessage)
  useEffect(() => {
    const hasChanged = lastMessage.current !== contentIndexingMessage
    // What was missing may be there now. A text that is still being typed is searched for anyway.
    if (lastMessage.current && hasChanged && searchQuery && searchQuery === executedSearchQuery) {
      void search(searchQuery, true)
    }
    lastMessage.current = contentIndexingMessage
  }, [search, searchQuery, executedSearchQuery, contentIndexingMessage])

  // While there are more pages to show, what is new comes with them.
  const isListWhole = !searchResult || searchResult.rows.length >= searchResult.totalCount
  useEffect(() => {
    const isAnswered = searchQuery !== '' && searchQuery === answeredQuery
    if (isAnswered && isListWhole && searchedIndexState.current !== indexState) {
      void search(searchQuery, true)
    }
  }, [search, searchQuery, answeredQuery, isListWhole, indexState])

  const isLoadingMore = useRef(false)
  const loadMoreResultRows = useCallback(async () => {
    const result = latestResult.current
    if (isLoadingMore.current || !result || result.rows.length >= result.totalCount) {
      return
    }
    isLoadingMore.current = true
    try {
      const longerResult = await documentSearchEngine.loadMoreResultRows(result)
      setSearchResult((held) => (held === result ? longerResult : held))
    } catch (error) {
      logger.error('Could not load more results', { error })
    } finally {
      isLoadingMore.current = false
    }
  }, [])

  useEffect(() => {
    if (!searchResult || searchResult.rows.length === 0) {
      return
    }
    const showMatches = () => void showMatchesInRows(searchResult)
    showMatches()
    // A deleted document loses its matches, and its row comes back with an undo.
    appEventEmitter.on('undid-action', showMatches)
    return () => void appEventEmitter.off('undid-action', showMatches)
  }, [searchResult])

  const shownResult = useMemo(
    () => searchResult && { ...searchResult, rows: putLatestFirst(searchResult.rows) },
    [searchResult],
  )

  return {
    searchQuery,
    setSearchQuery,
    searchAgain: () => {
      if (searchQuery !== '') {
        void search(searchQuery)
      }
    },
    executedSearchQuery,
    searchResult: shownResult,
    isLoadingSearchResults: answeredQuery !== searchQuery,
    contentIndexingMessage,
    loadMoreResultRows,
  }
}

/** Another number when the index has been written to, but not one for each of thousands of texts. */
function useIndexState(): number {
  const [state, setState] = useState(0)
  useEffect(() => {
    const renew = debounce(() => setState((number) => number + 1), INDEXING_PAUSE_MS, {
      maxWait: LONGEST_INDEXING_MS,
    })
    appEventEmitter.on('search-index-written', renew)
    return () => {
      appEventEmitter.off('search-index-written', renew)
      renew.cancel()
    }
  }, [])
  return state
}

/** Those that show already stay where they are: a finger may be on its way to one. */
function addRows(held: SearchResult | null, found: SearchResult): SearchResult {
  const isForSameQuery = isEqual(held?.searchQuery, found.searchQuery)
  const rows = unionBy(isForSameQuery ? held?.rows : [], found.rows, 'doc_id')
  return { ...found, rows, pageSize: SEARCH_DEFAULT_PAGE_SIZE }
}

/** The rows of a list draw what is known of their documents. */
async function showMatchesInRows({ rows }: SearchResult): Promise<void> {
  await updateState(
    ({ transientDocumentsData }) => {
      let hasChanged = false
      for (const row of rows) {
        const { doc_id, parsed_doc_id } = row
        if (!parsed_doc_id) {
          logger.error('Document has no parsed_doc_id', { doc_id })
          continue
        }
        const searchMatches = pick(row, 'content_match', 'title_match', 'author_match', 'author')
        const data = transientDocumentsData[doc_id]
        if (!isEqual(data?.searchMatches, searchMatches)) {
          hasChanged = true
          transientDocumentsData[doc_id] = {
            ...(data ?? createInitialTransientDocumentData()),
            searchMatches,
          }
        }
      }
      if (!hasChanged) {
        throw new CancelStateUpdate()
      }
    },
    { eventName: 'transient-data-with-search-preview-text-updated', userInteraction: null },
  )
}
