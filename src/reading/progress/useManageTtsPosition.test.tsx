// @vitest-environment happy-dom
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { livePlayback } from '#/listening/trackPlayerState'
import { startTestPage } from '#/reading/page/testPage'
import { useManageTtsPosition } from '#/reading/progress/useManageTtsPosition'
import { globalState } from '#/store/state/globalState'
import type { GlobalState } from '#/store/state/stateTree'

const unheard = { id: 'doc', category: 'article', word_count: 10_000 } as Document
/**
 * Both the spoken place and the chunk's id are needed: without either, the hook turns nothing into
 * a reading position.
 */
const heard = {
  ...unheard,
  ttsPosition: { textPos: 7, word: 'third', paraTextPos: 7, paraIndex: 1 },
  source_specific_data: { current_chunk_id: 'one' },
} as Document
/**
 * With a single chunk, the depth within it is the depth in the document, so 0.4 from the page is
 * stored as 0.4.
 */
const chunks = [{ word_count: 10_000 }] as WebviewDocumentChunk[]

test.each([
  ['a pause', 'paused', { chunkIndex: 0, scrollDepthWithinChunk: 0.4 }, 0.4],
  ['a stop', 'none', { chunkIndex: 0, scrollDepthWithinChunk: 0.4 }, 0.4],
  ['a pause, and is not in the text,', 'paused', undefined, undefined],
] as const)(
  'a spoken place that is stored after %s gives way to the reading that follows',
  async (_when, state, inPage, readDepth) => {
    const library = await startTestLibrary()
    await library.addDocuments(heard)
    startTestPage({ mobileGetScrollDepthFromTtsPosition: async () => inPage })
    const tts = { playingDocId: 'doc', playingChunkId: 'one' } as GlobalState['tts']
    globalState.setState({ tts, mobileAppState: 'active' })
    // The voice has to be playing at the first render. That is how the hook learns which document
    // was heard; one that was only opened is left alone.
    livePlayback.setState({ state: 'playing' })
    const keepPlace = vi.fn()
    const { rerender, unmount } = renderHook(
      (doc) => useManageTtsPosition(doc, true, chunks, keepPlace),
      { initialProps: unheard },
    )
    onTestFinished(unmount)
    // After a stop there is no `tts` to name the document any more, so the hook must have
    // remembered it.
    act(() => {
      livePlayback.setState({ state })
      globalState.setState({ tts: state === 'none' ? null : tts })
    })
    // Only now does the record carry the spoken place, after the voice has fallen silent. The
    // change of `ttsPosition` has to set the hook going again.
    rerender(heard)

    await waitFor(async () => expect((await library.getDocument('doc'))?.ttsPosition).toBeFalsy())
    // Where the page doesn't find the word, the spoken place is cleared all the same, but no
    // reading depth is made up.
    expect((await library.getDocument('doc'))?.readingPosition?.scrollDepth).toBe(readDepth)
    expect(keepPlace).toHaveBeenCalled()
  },
)

test('coming back to a paused voice whose word has left the text causes no error', async () => {
  const scrollToWord = vi.fn(() => {
    throw new Error('The spoken word is not in the text')
  })
  startTestPage({
    mobileScrollToTtsPosition: scrollToWord,
    mobileGetScrollDepthFromTtsPosition: () => undefined,
  })
  const tts = { playingDocId: 'doc', playingChunkId: 'one' } as GlobalState['tts']
  // The hook leads to the spoken word when the app becomes active, so it has to begin in the
  // background.
  globalState.setState({ tts, mobileAppState: 'background' })
  livePlayback.setState({ state: 'paused' })
  const { unmount } = renderHook(() => useManageTtsPosition(heard, true, chunks, () => {}))
  onTestFinished(unmount)
  act(() => globalState.setState({ mobileAppState: 'active' }))
  // Nothing more is expected here, because Vitest fails a run by itself when a rejection is left
  // unhandled.
  await waitFor(() => expect(scrollToWord).toHaveBeenCalled())
})
