/*
 * Checks how selectors are rewritten before they reach the storage. The first two groups call
 * `simplifyQuerySelectorOperand` directly, once with selectors that can be flattened and once with
 * those that must come back unchanged. The last test goes through `optimizeMangoQuery`, which also
 * turns stored flags into numbers and works on a copy.
 */
import { describe, expect, test } from 'vitest'
import { database } from '#/database/database'
import { optimizeMangoQuery, simplifyQuerySelectorOperand } from '#/database/live/queries'
import { startTestLibrary } from '#/database/testLibrary'
import type { MangoSelector } from '#/foundations/stateTypes'

startTestLibrary()

describe('selectors become flatter', () => {
  // Inner parts are simplified first: the `$or` of two kinds becomes an `$in`, and only then is it
  // simple enough to merge with the location.
  test.each<[MangoSelector, MangoSelector]>([
    [{ id: { $in: ['a'] } }, { id: 'a' }],
    [{ $or: [{ id: 'a' }, { id: 'b' }] }, { id: { $in: ['a', 'b'] } }],
    [
      { $and: [{ location: 'new' }, { $or: [{ kind: 'article' }, { kind: 'pdf' }] }] },
      { location: 'new', kind: { $in: ['article', 'pdf'] } },
    ],
    [
      { kind: 'email', $or: [{ author: 'x' }, { author: 'y' }] },
      { kind: 'email', author: { $in: ['x', 'y'] } },
    ],
  ])('%j', (selector, flat) => {
    expect(simplifyQuerySelectorOperand(selector)).toEqual(flat)
  })
})

describe('what cannot be said in one selector stays as it is', () => {
  test.each<MangoSelector>([
    { $or: [{ id: 'a' }, { parent: 'b' }] },
    { $or: [{ id: 'a' }, { id: { $gt: 'b' } }] },
    { $and: [{ saved_at: { $gt: 1 } }, { saved_at: { $lt: 9 } }] },
    { $and: [{ a: 1, b: 2 }] },
    { $and: [{ a: 1 }], $or: [{ b: 1 }] },
    // Both conditions hold, and an object has only one place for a field.
    { kind: 'pdf', $and: [{ kind: 'email' }] },
    { kind: 'pdf', $or: [{ kind: 'pdf' }, { kind: 'email' }] },
    { $and: [{ kind: 'pdf' }, { $or: [{ kind: 'pdf' }, { kind: 'email' }] }] },
    // No list holds a missing field.
    { $or: [{ parent: null }, { parent: 'a' }] },
  ])('%j', (selector) => {
    expect(simplifyQuerySelectorOperand(selector)).toEqual(selector)
  })
})

test('stored flags are asked for as numbers, and the query given stays as it is', () => {
  const query = {
    selector: {
      title: true,
      $and: [
        { is_virtual: { $eq: false } },
        { $or: [{ 'localOnly.indexFields.hasHighlights': true }, { url: 'a' }] },
      ],
    },
  }
  const copy = structuredClone(query)
  const { documents } = database.getInstance().collections
  // `title` keeps `true`, as its path is not one of those stored as numbers. Operators and list
  // positions are left out of a path, so flags are found inside `$and` and `$or` too.
  expect(optimizeMangoQuery(documents!, query).selector).toEqual({
    title: true,
    $and: [
      { is_virtual: { $eq: 0 } },
      { $or: [{ 'localOnly.indexFields.hasHighlights': 1 }, { url: 'a' }] },
    ],
  })
  expect(query).toEqual(copy)
})
