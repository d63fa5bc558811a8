/*
 * Runs two trials against a real database file, then checks on plain data how candidate indexes
 * are chosen.
 */
import { expect, test } from 'vitest'
import { TRIAL_DATABASE_NAME } from '#/database/databaseFile'
import { findBestIndexes, getCandidateIndexes } from '#/database/optimizer/findBestIndexes'
import { databaseExists } from '#/platform/sqlite'

test('finds the index that spares a query the whole table, and leaves no copies behind', async () => {
  const testData = Array.from({ length: 4000 }, (_, index) => ({
    id: `d${index}`,
    title: `Title ${index}`,
    author: index % 2000 === 0 ? 'Rare' : 'Common',
  }))
  const queries = { rare: { selector: { author: 'Rare' }, sort: [{ title: 'asc' as const }] } }
  // Both start at once, yet the second waits for the first, since they share one file.
  const [first, second] = await Promise.all(
    [5, 1].map((runs) => findBestIndexes({ runs, queries, testData })),
  )
  expect(first!['rare']).toMatchObject({
    documentsFound: 2,
    best: { index: expect.arrayContaining(['author']) },
  })
  // Four candidates, title, title with author, author, and author with title, plus the run without
  // any index.
  expect(second!['rare']!.fastestFirst).toHaveLength(5)
  expect(await databaseExists(TRIAL_DATABASE_NAME)).toBe(false)
})

test('only plain names of fields become part of an index', () => {
  // Only `$and` is opened; `$or` counts as a name itself and fails the pattern.
  const selector = { "x')); DROP TABLE y; --": 1, $or: [{ a: 1 }], $and: [{ 'tags.news': 1 }] }
  expect(getCandidateIndexes({ selector })).toEqual([['tags.news']])
})
