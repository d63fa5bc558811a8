/*
 * Checks how many queued updates go into one request, judged by their operation counts.
 */
import { expect, test } from 'vitest'
import { getNumUpdatesToSendToServerInSingleRequest } from '#/syncing/background/stateSyncer/UpdatePusher'

const ones = (count: number): number[] => Array(count).fill(1)

// The cap of ten holds only while the sum stays within 299: of 400 single operations, the 300th
// passes it.
test.each([
  ['a few small updates', [2, 2, 2], 3],
  ['many small updates', ones(50), 10],
  ['large updates, up to the one that passes the limit', [200, 200, 5], 2],
  ['one huge update', [500, 1], 1],
  ['so many small updates that one passes the limit', ones(400), 300],
])('%s', (_name, operationCounts, expected) => {
  // Only the patch's length counts, so one repeated operation will do.
  const updates = operationCounts.map((count) => ({
    patch: Array(count).fill({ op: 'remove', path: '/experience' }),
  }))
  expect(getNumUpdatesToSendToServerInSingleRequest(updates)).toBe(expected)
})
