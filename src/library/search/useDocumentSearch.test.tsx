// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { delay } from '#/foundations/delay'
import { DeferredPromise } from '#/foundations/errors'
import { backgroundGate } from '#/foundations/portalGate'
import { useDocumentSearch } from '#/library/search/useDocumentSearch'
import {
  documentSearchEngine,
  type SearchResult,
  type SearchResultRow,
} from '#/search/documentSearchEngine'
import { globalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

/**
 * The total is higher than the one row, so there is more to load. The id is also in the snippet,
 * which tells results apart.
 */
const makeResult = (id: string): SearchResult => ({
  searchQuery: [id],
  rows: [
    { doc_id: id, parsed_doc_id: '1', content_match: `<mark>${id}</mark>` } as SearchResultRow,
  ],
  totalCount: 2,
  pageSize: 10,
})

/** The searches that the index was asked for, to be answered by the test. */
let searches: Map<string, DeferredPromise<SearchResult>>

beforeEach(() => {
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  // A fresh map for each test, so that no answer is left over from the one before.
  searches = new Map()
  // Searches are kept by their text: asking for the same text again replaces the earlier promise.
  // A test that wants to answer the first one later has to hold on to it.
  vi.spyOn(documentSearchEngine, 'searchDocuments').mockImplementation((text) => {
    const answer = new DeferredPromise<SearchResult>()
    searches.set(text, answer)
    return answer
  })
})

// Unmounts the hooks, which would otherwise still react to events that a later test emits.
afterEach(cleanup)

/**
 * Types a text and waits until the index is asked for it, as that needn't happen at once. The wait
 * proves something only if the text isn't in the map yet, so tests clear the map before they
 * repeat a text.
 */
const type = async (hook: { current: ReturnType<typeof useDocumentSearch> }, text: string) => {
  act(() => hook.current.setSearchQuery(text))
  await waitFor(() => expect(searches.has(text)).toBe(true))
}

test('an older answer never replaces a newer one, and rows get their snippets', async () => {
  const { result } = renderHook(() => useDocumentSearch('owl'))
  await waitFor(() => expect(searches.has('owl')).toBe(true))
  await type(result, 'owls')
  expect(result.current.isLoadingSearchResults).toBe(true)
  // The answers come in the reverse order of the questions: "owls" first, then "owl", which must
  // change nothing.
  await act(async () => searches.get('owls')!.resolve(makeResult('newer')))
  await act(async () => searches.get('owl')!.resolve(makeResult('older')))
  expect(result.current).toMatchObject({
    isLoadingSearchResults: false,
    searchResult: makeResult('newer'),
  })
  // The snippets are stored by document id in the global state, apart from the result.
  expect(globalState.getState().transientDocumentsData['newer']?.searchMatches).toMatchObject({
    content_match: '<mark>newer</mark>',
  })
})

test('a result that is deleted has its snippet again after an undo', async () => {
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'fox')
  await act(async () => searches.get('fox')!.resolve(makeResult('fox')))
  // Takes the snippets away, as a deletion would; the undo event has to bring them back without a
  // new search.
  globalState.setState({ transientDocumentsData: {} })
  await act(async () => void appEventEmitter.emit('undid-action', { events: [] }))
  expect(globalState.getState().transientDocumentsData['fox']?.searchMatches).toBeDefined()
})

test('a failed search ends, and leaves what was found before', async () => {
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  await type(result, 'owls')
  // The failure ends the loading state, but the rows for "owl" stay, though the field says "owls"
  // by now.
  await act(async () => searches.get('owls')!.reject(new Error('no index')))
  expect(result.current).toMatchObject({
    isLoadingSearchResults: false,
    searchResult: makeResult('owl'),
  })
})

test('clearing the field forgets the result at once, and the same text is searched anew', async () => {
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  // Checked right after the change, without waiting: the result must not linger until some timer
  // has run.
  act(() => result.current.setSearchQuery(''))
  expect(result.current).toMatchObject({ isLoadingSearchResults: false, searchResult: null })
  // Without this the entry of the first search would satisfy the wait in `type`, even if nothing
  // were asked again.
  searches.clear()
  await type(result, 'owl')
})

test('the same text is searched again on demand, and what was found stays meanwhile', async () => {
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  searches.clear()
  act(() => result.current.searchAgain())
  // A repeated search runs quietly: no loading state, and the old rows stay until the answer is
  // in.
  expect(result.current).toMatchObject({
    isLoadingSearchResults: false,
    searchResult: makeResult('owl'),
  })
  // On demand the new answer replaces the old one as a whole, unlike the search after indexing,
  // which is tested below.
  await act(async () => searches.get('owl')!.resolve(makeResult('owls')))
  expect(result.current.searchResult).toEqual(makeResult('owls'))
})

test('once the texts are indexed the same search brings what was missing, and moves no row', async () => {
  // Emitted on the gate of the background, the side from which the hook hears of it.
  const tellLoaded = (hasLoadedAll: boolean) =>
    act(() =>
      backgroundGate.emit('stores__documentContent__loaded-state-changed', {
        hasLoadedAll,
        hasLoadedAny: true,
      }),
    )
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  await tellLoaded(false)
  expect(result.current.contentIndexingMessage).toMatch('may not include all matches')
  searches.clear()
  // The same incomplete state once more is no reason to search again.
  await tellLoaded(false)
  expect(searches.size).toBe(0)

  // The step from incomplete to complete is what starts the search for the unchanged text.
  await tellLoaded(true)
  const [known] = makeResult('owl').rows
  const [better] = makeResult('better').rows
  // The index now ranks the new row above the known one. The hook is expected to keep the known
  // row in first place and add the new one after it, so nothing moves while someone reads.
  const found = { ...makeResult('owl'), rows: [better!, known!] }
  await act(async () => searches.get('owl')!.resolve(found))
  expect(result.current.searchResult?.rows).toEqual([known, better])
})

test('what is indexed after an answer, or while it is on its way, is found without typing anew', async () => {
  const writeToIndex = () => act(async () => void appEventEmitter.emit('search-index-written'))
  const nothing = { ...makeResult('owl'), rows: [], totalCount: 0 }
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  // Held here because the map is cleared next, while this search is still open.
  const first = searches.get('owl')!
  searches.clear()
  await writeToIndex()
  // Leaves time in which a search could start: none may, as long as the first answer is due.
  await act(() => delay(600))
  expect(searches.size).toBe(0)
  // This answer lets the postponed search begin, since the index was written to meanwhile. The
  // next line finds it in the map, and would fail if it hadn't been asked for.
  await act(async () => first.resolve(nothing))
  await act(async () => searches.get('owl')!.resolve(nothing))

  searches.clear()
  // Now no search is open, so a write alone has to start one. It is waited for, as it may come
  // with a delay.
  await writeToIndex()
  await waitFor(() => expect(searches.has('owl')).toBe(true))
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  expect(result.current.searchResult?.rows).toEqual(makeResult('owl').rows)
})

test('a page of an older result is dropped', async () => {
  const page = new DeferredPromise<SearchResult>()
  vi.spyOn(documentSearchEngine, 'loadMoreResultRows').mockReturnValue(page)
  const { result } = renderHook(() => useDocumentSearch(''))
  await type(result, 'owl')
  await act(async () => searches.get('owl')!.resolve(makeResult('owl')))
  // Asks for a further page of "owl" and leaves it open while another text is searched.
  result.current.loadMoreResultRows()
  await type(result, 'fox')
  await act(async () => searches.get('fox')!.resolve(makeResult('fox')))
  // The page arrives when "fox" has its result already; its row must not be added there.
  await act(async () => page.resolve(makeResult('owls')))
  expect(result.current.searchResult).toEqual(makeResult('fox'))
})
