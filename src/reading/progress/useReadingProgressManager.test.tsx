// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import type { ScrollPositionReport } from '#/content-frame/messages'
import { overrideDocProps } from '#/documents/overrides'
import { startTestLibrary } from '#/documents/testLibrary'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type {
  Document,
  TtsPosition,
  WebviewDocumentChunk,
} from '#/foundations/documents/documentTypes'
import { startTestPage } from '#/reading/page/testPage'
import { useReadingProgressManager } from '#/reading/progress/useReadingProgressManager'

/**
 * At 10,000 words, a depth of 0.01 is 100 words. The reader has come to 0.2, or word 2,000, from
 * which the tests below measure near and far.
 */
const doc = {
  id: 'doc',
  category: 'article',
  word_count: 10_000,
  readingPosition: { scrollDepth: 0.2, serializedPosition: null },
} as Document
const chunks = [{ word_count: 10_000 }] as WebviewDocumentChunk[]

/**
 * A report as the page sends it. The reading depth stays at 0.2, where the document was read to,
 * unless a test says otherwise.
 */
const at = (scrollDepth: number, readingDepth = 0.2): ScrollPositionReport => ({
  scrollDelta: 0,
  currentScrollPositionData: { chunkIndex: 0, scrollDepthWithinChunk: scrollDepth },
  currentReadingPositionData: { chunkIndex: 0, scrollDepthWithinChunk: readingDepth },
})

/**
 * A rest that reports this same place again means that only the layout has changed; any other, or
 * none, means that the text has moved.
 */
const OPENED_AT = '3/0:0'

// A document that stayed open would answer the next test's page, too.
afterEach(cleanup)

async function openDocument(initialScrollDepth: number, changes: Partial<Document> = {}) {
  const library = await startTestLibrary()
  const openDoc = { ...doc, ...changes }
  await library.addDocuments(openDoc)
  const page = startTestPage({ forceScroll() {}, mobileScrollToTop() {} })
  // Tracking is on unless a test renders again with false, as while a search is open.
  const { result, rerender } = renderHook((isTrackingAllowed: boolean = true) =>
    useReadingProgressManager({
      doc: openDoc,
      isTrackingAllowed,
      chunks,
      toggleBottomMenu: () => {},
    }),
  )
  const opening = { initialScrollDepth, initialReadingDepth: 0.2, serializedPosition: OPENED_AT }
  await act(() => result.current.init(opening))
  // A rest, not a passing scroll. Without a serialized position it differs from the place of
  // opening, and so counts as moved.
  const restAt = (scrollDepth: number, serializedPosition?: string) =>
    act(() =>
      result.current.updateReadingPositionCallback({ scrollDepth, serializedPosition }, false),
    )
  return { library, page, result, rerender, restAt }
}

test('who opens far from where they have read to is shown the way back until they are near', async () => {
  // 600 words past the place read to. The way back stays at 0.251, which is 510 words off, and
  // goes at 0.249, which is 490.
  const { restAt, result } = await openDocument(0.26)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(true)
  restAt(0.251)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(true)
  restAt(0.249)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
})

test('who opens near it is reading', async () => {
  // Exactly 500 words away still counts as near.
  const { result } = await openDocument(0.25)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
})

test('who opens the text of a PDF at the page that they have come to is reading', async () => {
  // The depth is that of the page's end. Page 2 ends at 0.4 and so begins at 0.4 * (2 - 1) / 2 =
  // 0.2, just where the text opens; measured from 0.4, the reader would be 2,000 words away.
  const readingPosition = { scrollDepth: 0.4, pageNumber: 2 }
  const { result } = await openDocument(0.2, { readingPosition } as Partial<Document>)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
})

test.each([
  ['was left', {}],
  ['was listened to', { ttsPosition: { textPos: 7 } as TtsPosition }],
])(
  'who only opens a text where it %s saves no place, unless they listen on',
  async (_, changes) => {
    const { library, result, restAt } = await openDocument(0.2, changes)
    const getSaved = async () => {
      act(() => appEventEmitter.emit('content-frame-crashed'))
      await library.addDocuments({ id: 'other' })
      const { currentScrollPosition, ttsPosition } = (await library.getDocument('doc'))!
      return { depth: currentScrollPosition?.scrollDepth, ttsPosition }
    }
    // The depth has changed but the serialized place has not, as when the text is laid out anew.
    // This must neither store a place nor clear the spoken one.
    restAt(0.25, OPENED_AT)
    expect(await getSaved()).toEqual({ depth: undefined, ...changes })
    result.current.keepPlace()
    // `toEqual` takes an undefined property as missing, so this also demands that the spoken place
    // is gone once the reader has listened on.
    expect(await getSaved()).toEqual({ depth: 0.25 })
  },
)

test('a place can be made the reading position by hand, and that be undone', async () => {
  const { library, page, result } = await openDocument(0.9)
  const getDepth = async () => (await library.getDocument('doc'))?.readingPosition?.scrollDepth
  // The place has to be reported first, as the call below takes whatever is on the screen.
  await act(() => page.tell('scroll_end', at(0.9)))
  await act(() => result.current.setReadingPositionToCurrentScrollPosition())
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
  expect(await getDepth()).toBe(0.9)
  expect(library.toasts).toEqual(['Reading position updated'])

  await act(() => library.pressToastButton())
  // The undo brings back the former depth, and with it the distance of 7,000 words, so the way
  // back is offered again.
  expect(await getDepth()).toBe(0.2)
  await waitFor(() => expect(result.current.shouldShowReturnToReadingPosition).toBe(true))
})

test('who undoes that a document begins anew is shown the way back to where they were', async () => {
  const { library, page, result } = await openDocument(0.2)
  await act(() => overrideDocProps('doc', { docProgress: 0 }, { userInteraction: 'tap' }))
  // The page follows to the beginning. Stored depth and screen now agree at 0, so there is nowhere
  // to go back to.
  await act(() => page.tell('scroll_end', at(0, 0)))
  expect(result.current.shouldShowReturnToReadingPosition).toBe(false)
  await act(() => library.pressToastButton())
  // The stored depth is 0.2 again while the text stands at 0. That is 2,000 words ahead of the
  // reader, which `followStoredDepth` takes for being away.
  await waitFor(() => expect(result.current.shouldShowReturnToReadingPosition).toBe(true))
})

test.each([
  ['far from where they read', 0.4, true],
  ['near it', 0.21, false],
])('who closes the search %s is shown the way back: %s', async (_where, depth, isShown) => {
  const { restAt, result, rerender } = await openDocument(0.2)
  rerender(false)
  // Moved while tracking is off, so the tracker still holds 0.2 as the depth where it was last on.
  // Turning it on measures from there: 0.4 is 2,000 words away, 0.21 only 100.
  restAt(depth)
  rerender(true)
  // One more rest close by must not pass for coming back: 0.401 is still far from 0.2.
  restAt(depth + 0.001)
  expect(result.current.shouldShowReturnToReadingPosition).toBe(isShown)
})
