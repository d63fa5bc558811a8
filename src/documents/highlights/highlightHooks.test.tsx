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

test('a screen sees the highlights of a document in their order, and the badge of a view', async () => {
  const library = await startTestLibrary()
  const highlight = { category: 'highlight', parent: 'doc' } as const
  // 'gone' is listed as a child but not added, so it must drop out of the result. 'late' is listed
  // first, yet its offset of 9 puts it behind 'early' with 2.
  await library.addDocuments(
    { id: 'doc', children: ['late', 'gone', 'early'] },
    { id: 'late', offset: 9, ...highlight },
    { id: 'early', offset: 2, ...highlight },
  )
  const view = { id: 'v', name: 'V', query: 'in:inbox', showCountBadge: true }

  const { result } = renderHook(() => ({
    ids: useHighlights({ parentDocId: 'doc' }).map(({ id }) => id),
    badge: useViewBadgeContent({ view }),
  }))
  // The database answers after the first render, so the result is awaited.
  await waitFor(() => expect(result.current).toEqual({ ids: ['early', 'late'], badge: '1' }))
})

test('highlights on the pages of a PDF stand among those in its text', () => {
  const onPage = (page: number, content: string, offset: number) => ({
    ...{ id: content, content, offset },
    source_specific_data: { pdf_highlight: { id: content, page } },
  })
  // Offsets alone would give another order: 'rise' has 1_999_300 and must still stand before
  // 'dusk' with 26. 'lit by hand' is not in the text word for word, and is expected between
  // 'lamps' and 'dusk' all the same. 'A note' comes last, as its paragraph does.
  const highlights = [
    { id: 'dusk', content: 'dusk', offset: 26 },
    onPage(2, 'lamps', 2_999_300),
    onPage(2, 'lit by hand', 2_999_200),
    { id: 'Tides', content: 'Tides', offset: 0 },
    onPage(1, 'rise', 1_999_300),
    onPage(1, 'A note', 1_999_900),
  ] as Highlight[]
  const html =
    '<p data-qv-pages="0">Tides rise.</p>\n<p data-qv-pages="0">The lamps lit dusk</p>\n<p data-qv-pages="6">A note</p>'
  const order = orderHighlights(highlights, { isChunked: false, html })
  expect(order.map(({ id }) => id)).toEqual([
    'Tides',
    'rise',
    'lamps',
    'lit by hand',
    'dusk',
    'A note',
  ])
})

test('highlights of a book stand in the order of their places', () => {
  const at = (location: string) => ({ id: location, location, offset: 0 }) as Highlight
  const highlights = [at('10/2:0,10/2:4'), at('2/1:0,2/1:4')]
  const order = (isChunked: boolean) =>
    orderHighlights(highlights, { isChunked }).map(({ id }) => id)
  // Both offsets are 0, so only the locations can decide. Chunk 10 and chunk 2 must change places
  // with the flag; which of the two orders belongs to which flag is not checked here.
  expect(order(true)).toEqual(order(false).reverse())
})

// 1000 is the last count that is written out.
test.each([
  [0, undefined],
  [1000, '1000'],
  [1001, '1K+'],
])('%i documents give the badge %s', (count, text) => {
  expect(formatBadgeCount(count)).toBe(text)
})
