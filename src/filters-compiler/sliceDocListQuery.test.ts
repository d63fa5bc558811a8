/*
 * Checks the query that cuts a list at one document, for sorted lists, for lists ordered by hand
 * and for input that gives no query. The tests share one cut-off document and compare the query
 * objects without running them.
 */
import { expect, test } from 'vitest'
import { sliceDocListQuery } from '#/filters-compiler/sliceDocListQuery'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoQuery, MangoSort } from '#/foundations/stateTypes'

const path = 'localOnly.indexFields.saved_at'
/**
 * Nested, because the dotted path is looked up step by step here, while in selectors it stays one
 * flat key.
 */
const cutoffDoc = { id: 'x', localOnly: { indexFields: { saved_at: 5 } } } as unknown as Document

const slice = (sort: MangoSort[], direction: 'above' | 'below') =>
  sliceDocListQuery({ selector: { a: 1 }, sort, limit: 20 }, direction, cutoffDoc)

// The added id key sorts ascending whatever the first key does, so its operator depends on the
// direction alone.
test.each([
  ['asc', 'above', '$lt', '$lt'],
  ['asc', 'below', '$gt', '$gt'],
  ['desc', 'above', '$gt', '$lt'],
  ['desc', 'below', '$lt', '$gt'],
] as const)('%s, %s', (order, direction, operator, idOperator) => {
  expect(slice([{ [path]: order }], direction)).toEqual({
    selector: {
      $and: [
        { a: 1 },
        {
          $or: [
            { [path]: { [operator]: 5 } },
            { $and: [{ [path]: { $eq: 5 } }, { id: { [idOperator]: 'x' } }] },
          ],
        },
      ],
    },
    sort: [{ [path]: order }],
    limit: 20,
  })
})

test('a list that sorts by id already needs nothing else to settle the order', () => {
  expect(slice([{ id: 'desc' }], 'above')?.selector).toEqual({
    $and: [{ a: 1 }, { id: { $gt: 'x' } }],
  })
})

test('a list that was ordered by hand is cut in that order', () => {
  // The empty sort makes the `$in` list count as the order. With x at index 1, above keeps index 0
  // and below starts at index 2.
  const selector = { $and: [{ a: 1 }, { id: { $in: ['z', 'x', 'b', 'a'] } }] }
  // The selector's own `$and` is lifted into the new one, so the added id condition comes last.
  const cut = (direction: 'above' | 'below') =>
    sliceDocListQuery({ selector, sort: [] }, direction, cutoffDoc)?.selector.$and.at(-1)
  expect([cut('above'), cut('below')]).toEqual([
    { id: { $in: ['z'] } },
    { id: { $in: ['b', 'a'] } },
  ])
})

test.each<[string, MangoQuery | undefined]>([
  ['no list', undefined],
  ['a sort key that the document lacks', { selector: {}, sort: [{ '_meta.lwt': 'asc' }] }],
])('%s gives no query', (_, query) => {
  expect(sliceDocListQuery(query, 'above', cutoffDoc)).toBe(undefined)
})
