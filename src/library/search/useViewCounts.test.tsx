// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { FilteredView } from '#/foundations/stateTypes'
import { useViewCounts } from '#/library/search/useViewCounts'

test('counting shows only while it goes on, and rests behind the results of a search', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', category: 'article' })
  const views = [{ id: 'view', query: 'type:article' }] as FilteredView[]
  const { result, rerender } = renderHook((isActive) => useViewCounts(views, isActive), {
    initialProps: false,
  })
  expect(result.current).toMatchObject({ isPillShown: false, viewsCountMap: {} })
  rerender(true)
  expect(result.current.isPillShown).toBe(true)
  await waitFor(() => expect(result.current.isPillShown).toBe(false))
  expect(result.current.viewsCountMap).toEqual({ view: 1 })
})
