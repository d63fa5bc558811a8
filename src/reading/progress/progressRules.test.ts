/*
 * Pins down the pure rules for places: how a chunk's depth becomes a document's, when two places
 * are far apart, what scrolling does to the bottom menu, and where a document opens. The numbers
 * sit on both sides of each threshold, so a changed comparison shows up here.
 */
import { expect, test } from 'vitest'
import { calculateDocumentReadingProgress } from '#/content-frame/scrolling/scrollDepth'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { shouldBottomMenuOpen } from '#/reading/progress/bottomMenuOnScroll'
import { getInitialPositionData } from '#/reading/progress/initialPosition'
import { areFarApart, toReadingPosition } from '#/reading/progress/readingPosition'

/**
 * The chunks begin at words 0, 100 and 400 of 1000.
 */
const chunks = [100, 300, 600].map((word_count) => ({ word_count }) as WebviewDocumentChunk)

test('a place in a chunk becomes a place in the document, in which words weigh', () => {
  // The 100 words of the first chunk and half of the second one's 300 make 250, a quarter of the
  // whole.
  expect(calculateDocumentReadingProgress(chunks, 1, 0.5).wordsScrolled).toBe(250)
  expect(toReadingPosition(chunks, { chunkIndex: 1, scrollDepthWithinChunk: 0.5 })).toEqual({
    scrollDepth: 0.25,
    serializedPosition: null,
    mobileSerializedPositionElementVerticalOffset: undefined,
  })
  // The limit itself still counts as near: 500 words apart is not far, 501 is.
  expect([areFarApart(500, 1000), areFarApart(1001, 500)]).toEqual([false, true])
})

const still = {
  scrollDepth: 0.5,
  isFollowingVideo: false,
  isPaginatedMode: false,
  isTapToShowMenusDisabled: false,
}

// The limits are exclusive: -1, 5 and 200 leave the menu alone, while -2, 6 and 201 move it. The
// end of the document opens it even while something plays, but not when the setting disables that.
test.each([
  [{ scrollDelta: -1, playerState: 'off' }, undefined],
  [{ scrollDelta: -2, playerState: 'off' }, true],
  [{ scrollDelta: 5, playerState: 'off' }, undefined],
  [{ scrollDelta: 6, playerState: 'off' }, false],
  [{ scrollDelta: 200, playerState: 'off', isPaginatedMode: true }, undefined],
  [{ scrollDelta: 201, playerState: 'off', isPaginatedMode: true }, false],
  [{ scrollDelta: -300, playerState: 'off', isPaginatedMode: true }, undefined],
  [{ scrollDelta: -300, playerState: 'paused' }, undefined],
  [{ scrollDelta: 60, playerState: 'off', isFollowingVideo: true }, undefined],
  [{ scrollDelta: 9, playerState: 'playing', scrollDepth: 1 }, true],
  [
    { scrollDelta: 9, playerState: 'off', scrollDepth: 1, isTapToShowMenusDisabled: true },
    undefined,
  ],
] as const)('scrolling by %o opens the menu: %s', (scrolling, isOpen) => {
  expect(shouldBottomMenuOpen({ ...still, ...scrolling })).toBe(isOpen)
})

test('a document opens at the spoken word, and where it was left, or at its start', () => {
  const place = { scrollDepth: 0.4, serializedPosition: '3/0:0' }
  const doc = { id: 'doc', currentScrollPosition: place, ttsPosition: { textPos: 7 } } as Document
  const start = { scrollDepth: 0, serializedPosition: null }
  // The spoken place is left out as long as there is no chunk id to go with it.
  expect(getInitialPositionData(doc)).toEqual({
    initialTtsPosition: undefined,
    initialReadPosition: start,
    initialScrollPosition: place,
  })
  const spoken = { ...doc, source_specific_data: { current_chunk_id: 'chapter' } }
  expect(getInitialPositionData(spoken).initialTtsPosition).toEqual({
    textPos: 7,
    chunkId: 'chapter',
  })
})

// The depth of page 2 at 0.5 is that of its end, so it begins at 0.5 * 1 / 2 = 0.25; page 4 at 1
// begins at 3 / 4. Without a page number the depth stays as it is.
test.each([
  ['the first page', { scrollDepth: 0.25, pageNumber: 1 }, 0],
  ['a page', { scrollDepth: 0.5, pageNumber: 2 }, 0.25],
  ['the last page', { scrollDepth: 1, pageNumber: 4 }, 0.75],
  ['a place in the text', { scrollDepth: 0.5 }, 0.5],
])('the text of a PDF opens where %s begins', (_, place, depth) => {
  const position = { ...place, serializedPosition: null }
  const doc = { id: 'doc', currentScrollPosition: position, readingPosition: position } as Document
  expect(getInitialPositionData(doc)).toMatchObject({
    initialReadPosition: { scrollDepth: depth },
    initialScrollPosition: { scrollDepth: depth },
  })
})
