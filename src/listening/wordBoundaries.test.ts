/*
 * Looks up the word at a playing position in small tables, written here as words with their start
 * in seconds.
 */
import { expect, test } from 'vitest'
import type { WordBoundary } from '#/foundations/documents/documentTypes'
import { findWordBoundaryForTrackPosition } from '#/listening/wordBoundaries'

// From 5 to 20 is a silence of 15 seconds, so no word is found at 12. From 5 to 14 it is 9, and
// the earlier word still counts.
test.each([
  [{ a: 11.9, b: 12.3, c: 12.9 }, 12.7, 'b'],
  [{ a: 11.9, b: 12.3, c: 12.9 }, 12.1, 'a'],
  [{ a: 11.9, b: 12.3, c: 12.9 }, 0.5, 'a'],
  [{ a: 11.9, b: 12.3, c: 12.9 }, 99, 'c'],
  [{ a: 5, b: 20 }, 12, undefined],
  [{ a: 5, b: 14 }, 12, 'a'],
  [{ a: 5, e: 6 }, 7, undefined],
  [{}, 1, undefined],
])('of %j, at %d seconds: %s', (starts, position, word) => {
  const table = Object.entries(starts).map(([text, start]): WordBoundary => [start, 0, text, 0, 0])
  expect(findWordBoundaryForTrackPosition(position, table)?.word).toBe(word)
})
