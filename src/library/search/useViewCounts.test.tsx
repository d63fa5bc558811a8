// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import { updateDocumentLocationsSetting } from '#/documents/locations'
import { renameTags } from '#/documents/tags/tags'
import { startTestLibrary } from '#/documents/testLibrary'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { useViewCounts } from '#/library/search/useViewCounts'
import { useSavedFilteredViews } from '#/store/lists/libraryHooks'

// The test follows one run from inactive to done, with a single view so that exactly one count
// decides when the pill goes.
test('counting shows only while it goes on, and rests behind the results of a search', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', category: 'article' })
  const views = [{ id: 'view', query: 'type:article' }] as FilteredView[]
  const { result, rerender } = renderHook((isActive) => useViewCounts(views, isActive), {
    initialProps: false,
  })
  // An inactive hook counts nothing, so the map stays empty however long one waits. The pill is
  // hidden by `isActive` alone: a view without a count has already switched its own state on.
  expect(result.current).toMatchObject({ isPillShown: false, viewsCountMap: {} })
  rerender(true)
  // No waiting is needed here, because that state was set before the hook became active.
  expect(result.current.isPillShown).toBe(true)
  await waitFor(() => expect(result.current.isPillShown).toBe(false))
  expect(result.current.viewsCountMap).toEqual({ view: 1 })
})

test('the shortlist is counted anew once another configuration has moved its documents', async () => {
  const library = await startTestLibrary()
  const { Archive, Feed, Later, Shortlist } = DocumentLocation
  library.setPersistentState({
    settings: { defaultPage: 'library', documentLocations: [Feed, Later, Shortlist, Archive] },
    filteredViews: { shortlist: { id: 'shortlist', name: 'Shortlist', query: 'in:shortlist' } },
  })
  // The second document lies in Later and only carries a manual tag named shortlist. It is left
  // out while Shortlist is a location, hence 1 at first, and joins the count once that location is
  // gone, hence 2.
  const tags = { shortlist: { name: 'shortlist', created: MIN_TIMESTAMP, type: 'manual' as const } }
  await library.addDocuments(
    { id: 'shortlisted', triage_status: Shortlist },
    { id: 'tagged', triage_status: Later, tags },
  )
  const { result } = renderHook(() => useViewCounts(useSavedFilteredViews(), true))
  await waitFor(() => expect(result.current.viewsCountMap).toEqual({ shortlist: 1 }))
  // Locations are no part of what a count is kept under, so the new number can only appear if this
  // call also changes the saved view.
  updateDocumentLocationsSetting([Feed, Later, Archive], { userInteraction: 'tap' })
  await waitFor(() => expect(result.current.viewsCountMap).toEqual({ shortlist: 2 }))
})

test('a view is counted anew once all documents have the new name of its tag', async () => {
  const library = await startTestLibrary()
  library.setPersistentState({ filteredViews: { v: { id: 'v', name: 'v', query: 'tag:old' } } })
  const tags = { old: { name: 'old', created: MIN_TIMESTAMP } }
  await library.addDocuments(
    ...Array.from({ length: 120 }, (_, index) => ({ id: `${index}`, tags })),
  )
  const { result } = renderHook(() => useViewCounts(useSavedFilteredViews(), true))
  await waitFor(() => expect(result.current.viewsCountMap).toEqual({ v: 120 }))
  const options = { userInteraction: 'tap' }
  await act(() => renameTags({ prevTagNames: ['old'], newTagName: 'new', options }))
  // A count is kept once it is taken. One taken while only some of the documents were renamed
  // would stay below 120, and this wait would time out.
  await waitFor(() => expect(result.current.viewsCountMap).toEqual({ v: 120 }))
})
