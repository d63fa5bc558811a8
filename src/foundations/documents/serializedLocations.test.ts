/*
 * Covers reading, writing, splitting and ordering of stored places; a position must survive being
 * parsed and written back unchanged.
 */
import { expect, test } from 'vitest'
import {
  compareSerializedLocations,
  extractTopLevelNodeIndex,
  parseSerializedPosition,
  splitSerializedRange,
  unparseSerializedPosition,
} from '#/foundations/documents/serializedLocations'

test.each([
  ['3/0/12:40', { nodeIndices: [3, 0, 12], offset: 40 }, 12],
  [':5', { nodeIndices: [], offset: 5 }, undefined],
])('%s', (position, parsed, topLevelIndex) => {
  expect(parseSerializedPosition(position)).toEqual(parsed)
  expect(unparseSerializedPosition(parsed.nodeIndices, parsed.offset)).toBe(position)
  expect(extractTopLevelNodeIndex(position)).toBe(topLevelIndex)
})

test('a range has two ends; what other clients add after them is left out', () => {
  expect(splitSerializedRange('0/1:2,0/3:4{abc}')).toEqual({ start: '0/1:2', end: '0/3:4' })
  expect(() => splitSerializedRange('0/1:2')).toThrow('Failed to parse serialized location')
})

// Indices are stored deepest first and compared from the top: `3:10` becomes 3, 10 and `0/3:5`
// becomes 3, 0, 5, so 10 against 0 puts the first one later.
test.each([
  ['0/2:4,0/2:6', '2/2:3,2/2:9', -1],
  ['0/10:0,0/10:1', '0/9:0,0/9:1', 1],
  ['0/2:4,0/2:6', '0/2:4,0/2:9', 0],
  ['3:10,3:11', '0/3:5,0/3:6', 1],
  ['', '0/2:4,0/2:6', undefined],
  [null, '0/2:4,0/2:6', undefined],
])('"%s" against "%s"', (a, b, sign) => {
  // The size of the difference carries no meaning here, so only its sign is compared; `undefined`
  // is kept apart because `Math.sign` would turn it into NaN.
  const result = compareSerializedLocations(a, b)
  expect(result === undefined ? undefined : Math.sign(result)).toBe(sign)
})
