// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import type { ScrollPositionReport } from '#/content-frame/messages'
import { startTestLibrary } from '#/documents/testLibrary'
import { delay } from '#/foundations/delay'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { startTestPage } from '#/reading/page/testPage'
import { useReadingProgressManager } from '#/reading/progress/useReadingProgressManager'

const doc = {
  id: 'doc',
  category: 'article',
  word_count: 10_000,
  readingPosition: { scrollDepth: 0.2, serializedPosition: null },
} as Document
const chunks = [{ word_count: 10_000 }] as WebviewDocumentChunk[]

const at = (scrollDepth: number, readingDepth = 0.2): ScrollPositionReport => ({
  scrollDelta: 0,
  currentScrollPositionData: { chunkIndex: 0, scrollDepthWithinChunk: scrollDepth },
  currentReadingPositionData: { chunkIndex: 0, scrollDepthWithinChunk: readingDepth },
})

// A document that stayed open would answer the next test's page, too.
afterEach(cleanup)

async function openDocument(initialScrollDepth: number) {
  const library = await startTestLibrary()
  await library.addDocuments(doc)
  const forceScroll = vi.fn()
  const page = startTestPage({ forceScroll })
  const { result, rerender } = renderHook((isTrackingAllowed: boolean = true) =>
    useReadingProgressManager({
      doc,
      isTrackingAllowed,
      chunks,
      toggleBottomMenu: () => {},
    }),
  )
  await act(() => result.current.init({ initialScrollDepth, initialReadingDepth: 0.2 }))
  return { library, forceScroll, page, result, rerender }
}

test('who opens far from where they have read to is shown the way back until they are near', async () => {
  const { page, result } = await openDocument(0.26)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(true)
  await act(() => page.tell('scroll_end', at(0.251)))
  expect(result.current.shouldShowReturnToReadingPosition).toBe(true)
  await act(() => page.tell('scroll_end', at(0.249)))
  await waitFor(() => expect(result.current.shouldShowReturnToReadingPosition).toBe(false))
})

test('who opens near it is reading', async () => {
  const { result } = await openDocument(0.25)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
})

test('a place can be made the reading position by hand, and that be undone', async () => {
  const { library, page, result } = await openDocument(0.9)
  const getDepth = async () => (await library.getDocument('doc'))?.readingPosition?.scrollDepth
  await act(() => page.tell('scroll_end', at(0.9)))
  await act(() => result.current.setReadingPositionToCurrentScrollPosition())
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
  expect(await getDepth()).toBe(0.9)
  expect(library.toasts).toEqual(['Reading position updated'])

  await act(() => library.pressToastButton())
  expect(await getDepth()).toBe(0.2)
  await waitFor(() => expect(result.current.shouldShowReturnToReadingPosition).toBe(true))
})

test('who comes near the reading position has their place reported again, to count as read', async () => {
  const { forceScroll, page } = await openDocument(0.9)
  await waitFor(() => expect(forceScroll).toHaveBeenCalledTimes(1))
  await act(() => page.tell('scroll_end', at(0.22)))
  await waitFor(() => expect(forceScroll).toHaveBeenCalledTimes(2))
})

test('after finding, the pace is measured from the place on the screen', async () => {
  const { result, rerender } = await openDocument(0.2)
  const report = (scrollDepth: number) =>
    act(() => result.current.updateReadingPositionCallback({ scrollDepth }, false))
  rerender(false)
  report(0.4)
  rerender(true)
  await delay(5)
  report(0.401)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
})
