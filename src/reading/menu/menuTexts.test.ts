/*
 * Pins down the wording of the reading progress and the heights of the bars for given system
 * insets.
 */
import { expect, test } from 'vitest'
import type { Document, WebviewDocumentChunk } from '#/foundations/documents/documentTypes'
import { getBottomMenuHeight, getNavBarHeight } from '#/reading/bars/barHeights'
import { getPlaceName, getProgressLabels } from '#/reading/menu/progressLabels'

/**
 * The casts allow for documents with just the fields that matter here. Half of 26,500 words in 50
 * minutes comes to 265 a minute, and half of the chapter's 2650 to 5 minutes. Half of the video's
 * 1508 seconds is 754, or 12:34.
 */
const book = { category: 'epub', word_count: 26_500 } as Document
const video = { category: 'video', listening_time_seconds: 1508 } as Document
const chapter = { word_count: 2650 } as WebviewDocumentChunk

test.each([
  ['percentInDocument', book, '50% of book', '50%'],
  ['TimeInChunk', book, '5 mins left in chapter', '5 mins left'],
  ['TimeInDocument', book, '50 mins left in book', '50 mins left'],
  ['TimeInDocument', video, '12:34 left in document', '12:34 left'],
  ['TimeInDocument', { category: 'article' } as Document, '1 min left in document', '1 min left'],
] as const)('halfway, %s reads "%3$s"', (variant, doc, long, short) => {
  const place = { scrollDepth: 0.5, chapter, chapterDepth: 0.5 }
  expect(getProgressLabels({ variant, doc, ...place })).toEqual({ long, short })
})

// Rounding goes down: 0.999 is still 99%, and 100% takes a full 1.
test('the way back names the place, never one that was not reached', () => {
  expect([0, 0.456, 0.999, 1].map(getPlaceName)).toEqual(['start', '45%', '99%', '100%'])
})

// After the inset come two heights of the navigation bar, then two of the bottom menu.
test.each([
  [0, 52, 24, 48, 32],
  [24, 52, 24, 56, 40],
  [48, 76, 48, 80, 64],
])('with %i covered by the system the bars are high enough', (inset, ...heights) => {
  expect([
    getNavBarHeight(inset, true),
    getNavBarHeight(inset, false),
    getBottomMenuHeight(inset, true),
    getBottomMenuHeight(inset, false),
  ]).toEqual(heights)
})
