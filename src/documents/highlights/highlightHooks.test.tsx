// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import {
  formatBadgeCount,
  useHighlights,
  useViewBadgeContent,
} from '#/documents/highlights/highlightHooks'
import { orderHighlights } from '#/documents/highlights/orderHighlights'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { useHighlightNoteTextsMap, useHighlightsMap } from '#/other-clients/highlights'

test('a screen sees the highlights of a document with their notes, and the badge of a view', async () => {
  const library = await startTestLibrary()
  const highlight = { category: 'highlight', parent: 'doc' } as const
  await library.addDocuments(
    { id: 'doc', children: ['late', 'gone', 'early'] },
    { id: 'late', offset: 9, ...highlight, children: ['note'] },
    { id: 'early', offset: 2, ...highlight },
    { id: 'note', category: 'note', parent: 'late', content: 'N' },
  )
  const view = { id: 'v', name: 'V', query: 'in:inbox', showCountBadge: true }

  const { result } = renderHook(() => {
    const highlights = useHighlights({ parentDocId: 'doc' })
    return {
      ids: highlights.map(({ id }) => id),
      offsetOfLate: useHighlightsMap('doc')['late']?.offset,
      notes: useHighlightNoteTextsMap(highlights),
      badge: useViewBadgeContent({ view }),
    }
  })
  await waitFor(() =>
    expect(result.current).toEqual({
      ids: ['early', 'late'],
      offsetOfLate: 9,
      notes: { late: 'N' },
      badge: '1',
    }),
  )
})

test('highlights of a book stand in the order of their places', () => {
  const at = (location: string) => ({ id: location, location, offset: 0 }) as Highlight
  const highlights = [at('10/2:0,10/2:4'), at('2/1:0,2/1:4')]
  const order = (isChunked: boolean) =>
    orderHighlights(highlights, { isChunked }).map(({ id }) => id)
  expect(order(true)).toEqual(order(false).reverse())
})

test.each([
  [0, undefined],
  [1000, '1000'],
  [1001, '1K+'],
])('%i documents give the badge %s', (count, text) => {
  expect(formatBadgeCount(count)).toBe(text)
})
