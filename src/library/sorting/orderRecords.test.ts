/*
 * Checks the order of tags and feeds by joining or listing their ids, including ties, missing
 * values and keys that have nothing to compare.
 */
import { expect, test } from 'vitest'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { TableSortKey } from '#/foundations/screenEnums'
import { orderFeeds, orderTags } from '#/library/sorting/orderRecords'
import type { RssFeedWithStats } from '#/store/lists/libraryHooks'

/**
 * The order here matters: Birds and art tie at 2 documents with b before a, and Birds has no time
 * of assignment.
 */
const tags = [
  { id: 'b', name: 'Birds', firstClassDocumentsCount: 2, lastAssignedAt: 0 },
  { id: 'a', name: 'art', firstClassDocumentsCount: 2, lastAssignedAt: 10 },
  { id: 'c', name: 'Cities', firstClassDocumentsCount: 7, lastAssignedAt: 20 },
] as GlobalTag[]

// By documents, descending, c leads with 7 and the tie stays b, a. By last update b comes last
// both ways, as its 0 counts as missing.
test.each([
  [TableSortKey.Name, 'asc', 'abc'],
  [TableSortKey.Documents, 'desc', 'cba'],
  [TableSortKey.Documents, 'asc', 'bac'],
  [TableSortKey.LastUpdated, 'desc', 'cab'],
  [TableSortKey.LastUpdated, 'asc', 'acb'],
  [TableSortKey.Manual, 'asc', 'bac'],
] as const)('tags by %s, %s: %s', (key, order, ids) => {
  expect(
    orderTags(tags, key, order)
      .map(({ id }) => id)
      .join(''),
  ).toBe(ids)
})

test('feeds take the order of their counts once all are counted', () => {
  const feeds = [
    { id: 'few', name: 'Few', docsCount: 1 },
    { id: 'many', name: 'Many', docsCount: 9 },
    { id: 'failed', name: 'Failed' },
  ] as RssFeedWithStats[]
  const getOrder = (hasFinishedCounts: boolean) =>
    orderFeeds(feeds, TableSortKey.Documents, 'desc', { hasFinishedCounts }).map(({ id }) => id)
  // Before the counts are finished the feeds stay as given, though 9 is already known for one of
  // them. Afterwards the feed without a count is taken as 0.
  expect(getOrder(false)).toEqual(['few', 'many', 'failed'])
  expect(getOrder(true)).toEqual(['many', 'few', 'failed'])
})
