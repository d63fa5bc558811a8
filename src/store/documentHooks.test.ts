// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { handleStateUpdateSideEffects, setActiveSchemaMigration } from '#/database/upperRoomCalls'
import type { Document } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { backgroundGate } from '#/foundations/portalGate'
import {
  useCurrentlyReadingOrPlayingDocument,
  useDocument,
  useDocumentContentFromState,
  usePartialDocument,
  usePersistentPdfSettings,
} from '#/store/documentHooks'
import { resetGlobalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'
import { useGlobalStateWithFallback } from '#/store/state/useGlobalStateWithFallback'
import {
  fetchDocumentContent,
  handleStateSideEffectsAndCreateUserEvent,
} from '#/store/syncingCalls'

const options = { eventName: 'test' }
const fetchContent = vi.fn()
const pollLatestState = vi.fn()

const makeDocument = (id: string, fields: Partial<Document> = {}): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  title: `Title of ${id}`,
  ...fields,
})

beforeAll(async () => {
  handleStateUpdateSideEffects.register(async () => ({}))
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  setActiveSchemaMigration.register(() => {})
  fetchDocumentContent.register(fetchContent)
  backgroundGate.serve({
    loadRelatedRSSFeedsForDomains: async () => {},
    pollLatestState: async (times: number) => pollLatestState(times),
  })
  await database.initialize()
  // The article has no content, so that it has to be asked for. The highlight carries its text in
  // `html`. The PDF has a zoom of 0, which a check for truthiness would take for a missing value.
  const documents = [
    makeDocument('article', { url: 'https://www.example.org/a' }),
    makeDocument('highlight', { category: 'highlight', html: '<b>marked</b>' }),
    makeDocument('pdf', { category: 'pdf', source_specific_data: { pdf: { zoom: 0, other: 1 } } }),
  ]
  await database.collections.documents.bulkUpsert(documents, options)
})

// Only the state and the mocks start afresh. The database is filled once for all tests, so a
// change to a document, such as the article's new title, is still there in the tests that follow.
beforeEach(() => {
  resetGlobalState()
  fetchContent.mockClear()
  pollLatestState.mockClear()
})

afterEach(cleanup)

test('a screen that shows a title is not drawn again for the reading position', async () => {
  let renders = 0
  const { result } = renderHook(() => {
    renders++
    return usePartialDocument('article', ['title'])[0]
  })
  await waitFor(() => expect(result.current).toEqual({ title: 'Title of article' }))

  // Counted only from here, because drawings made while the document was loading do not matter.
  const rendersBefore = renders
  const change = (fields: Partial<Document>) =>
    act(async () => {
      await database.collections.documents.findOneAndIncrementalModify(
        'article',
        (document) => ({ ...document, ...fields }),
        options,
      )
    })
  // `readingPosition` is not among the keys asked for, so the count has to stay as it was.
  await change({ readingPosition: { scrollDepth: 0.5 } })
  expect(renders).toBe(rendersBefore)
  // This shows that the hook is still listening; without it, a hook that had stopped following the
  // document would pass as well.
  await change({ title: 'New title' })
  await waitFor(() => expect(result.current).toEqual({ title: 'New title' }))
})

test('missing content is asked for, and shown when it has arrived', async () => {
  const { result } = renderHook(() => useDocumentContentFromState('article'))
  await waitFor(() => expect(fetchContent).toHaveBeenCalledWith(['article']))
  // The mocked fetch delivers nothing, so the text is put where the hook looks for it, in the
  // transient data of the article.
  await act(() =>
    updateState((state) => {
      state.transientDocumentsData.article = createInitialTransientDocumentData({ content: '<p>' })
    }, options),
  )
  expect(result.current).toEqual({ content: '<p>', isFetching: false })
})

test("a highlight's content is its own", async () => {
  const { result } = renderHook(() => useDocumentContentFromState('highlight'))
  await waitFor(() => expect(result.current.content).toBe('<b>marked</b>'))
  expect(fetchContent).not.toHaveBeenCalled()
})

// The whole list of calls is compared: one call, with 1 as its argument.
test('a document that the device lacks is polled for, once', async () => {
  const { result } = renderHook(() => useDocument('unknown', { shouldPollStateIfMissing: true }))
  await waitFor(() => expect(pollLatestState.mock.calls).toEqual([[1]]))
  expect(result.current[0]).toBeNull()
})

test('the document that is read aloud comes before the one being read', async () => {
  await updateState(({ persistent }) => {
    persistent.currentlyReadingId = 'article'
  }, options)
  const { result } = renderHook(() => useCurrentlyReadingOrPlayingDocument())
  await waitFor(() => expect(result.current?.id).toBe('article'))
  const play = (playingDocId: string) =>
    act(() =>
      updateState((state) => {
        // The hook reads nothing but `playingDocId` from this part of the state, hence the cast of
        // an incomplete object.
        state.tts = { playingDocId } as typeof state.tts
      }, options),
    )
  await play('pdf')
  await waitFor(() => expect(result.current?.id).toBe('pdf'))
  // An id without a document must not leave the screen empty: the article being read takes over
  // again.
  await play('unknown')
  await waitFor(() => expect(result.current?.id).toBe('article'))
})

test('settings of a PDF are completed, not replaced', async () => {
  const { result } = renderHook(() => usePersistentPdfSettings('pdf'))
  // The defaults are there from the first drawing. Only `other` comes from the database alone, so
  // its presence tells that the stored settings have been read.
  await waitFor(() => expect(result.current).toHaveProperty('other'))
  expect(result.current).toEqual({
    other: 1,
    rotation: 0,
    sidebarContentType: 'Thumbnails',
    zoom: 0,
  })
})

test('a fallback that is built anew each time stays the same while it is needed', () => {
  const { result, rerender } = renderHook(() =>
    useGlobalStateWithFallback({}, ({ persistent }) => persistent.filteredViews),
  )
  // Each drawing passes a new `{}`, and `toBe` compares identity, so handing on the latest
  // fallback would fail here.
  const first = result.current
  rerender()
  expect(result.current).toBe(first)
  expect(() => renderHook(() => useGlobalStateWithFallback('', () => ''))).toThrow(
    'fallbackValue must be truthy, otherwise use globalState',
  )
})
