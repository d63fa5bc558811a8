/*
 * Checks that the two halves of a prepared query, the SQL and the functions for records in memory,
 * pick the same records in the same order. Seven records stand both in an array and in a SQLite
 * table, which is filled once and then only read. Each case goes through `prepare` for the
 * functions and through `select` for the SQL, and both answers are compared with one string of
 * ids. The last tests cover long lists, binding of texts and errors.
 */
import { range } from 'lodash-es'
import type { FilledMangoQuery } from 'rxdb'
import { beforeAll, describe, expect, test } from 'vitest'
import { customPrepareSQLiteQuery } from '#/database/storage/preparedQuery'
import { openDatabase } from '#/platform/sqlite'
import type { SqliteDatabase } from '#/platform/sqlite/types'

const schema = {
  version: 0,
  primaryKey: 'id',
  type: 'object' as const,
  properties: {},
}

/**
 * The gaps matter as much as the values: `c` holds a null title and `d` has none, yet both read as
 * null. `n` is a text in `d` and missing in `e`.
 */
const records: Record<string, unknown>[] = [
  { id: 'a', title: 'Why? 50% off_now', n: 1, flag: true },
  { id: 'b', title: "It's FINE", n: 2, flag: false, tags: { 'my tag.v2': { name: 'My tag.v2' } } },
  { id: 'c', title: null, n: 10, children: [] },
  { id: 'd', n: 'text', tags: { 'my tag': { name: 'My tag' } } },
  { id: 'e', title: 'why not\\', deep: { n: 5 }, children: ['x'] },
  { id: 'f', title: '🦊 fox, İzmir, Ёлка, أحمد, 1914–18', n: -1 },
  { id: 'g', title: 'ﬁ ligature in C:\\.* or a.*b', n: 1.5 },
]

let database: SqliteDatabase

beforeAll(async () => {
  database = await openDatabase('preparedQuery')
  await database.run('CREATE TABLE records (id TEXT PRIMARY KEY, data json)')
  for (const record of records) {
    await database.run('INSERT INTO records VALUES (?, ?)', [
      record.id as string,
      JSON.stringify(record),
    ])
  }
})

/**
 * The given parts override the defaults. Without a sort of its own a query runs by id, so the
 * expected ids can be written in alphabetical order.
 */
const prepare = (query: object) =>
  customPrepareSQLiteQuery(schema, {
    selector: {},
    sort: [{ id: 'asc' }],
    skip: 0,
    ...query,
  } as FilledMangoQuery<never>)

async function select(query: object): Promise<string> {
  const { where, whereParams, orderBy, orderParams } = prepare(query)
  // The placeholders of WHERE come before those of ORDER BY in the text, so their values have to
  // be bound in that order too.
  const rows = await database.all(`SELECT id FROM records ${where} ${orderBy}`, [
    ...whereParams,
    ...orderParams,
  ])
  return rows.map(({ id }) => id).join('')
}

describe('SQLite and the test in memory agree on', () => {
  // For example, `$gt: 2` on `n` gives "cd": 10 is greater, the text in `d` ranks after all
  // numbers, and `e` has nothing to compare. `$in: [1, null]` adds `e`, because a null in the list
  // asks for missing fields as well.
  test.each<[object, string]>([
    [{}, 'abcdefg'],
    [{ n: 2 }, 'b'],
    [{ title: null }, 'cd'],
    [{ title: { $eq: null } }, 'cd'],
    [{ flag: true }, 'a'],
    [{ flag: { $ne: false } }, 'acdefg'],
    [{ title: { $ne: null } }, 'abefg'],
    [{ title: { $ne: "It's FINE" } }, 'acdefg'],
    // Texts come after numbers, and nothing compares with a missing field.
    [{ n: { $gt: 2 } }, 'cd'],
    [{ n: { $gte: 1, $lt: 2 } }, 'ag'],
    [{ n: { $lte: -1 } }, 'f'],
    [{ 'deep.n': 5 }, 'e'],
    [{ title: { $exists: true } }, 'abefg'],
    [{ title: { $exists: false } }, 'cd'],
    [{ 'tags."my tag"': { $exists: true } }, 'd'],
    [{ 'tags."my tag.v2"': { $exists: 1 } }, 'b'],
    [{ id: { $in: ['a', 'c', 'z'] } }, 'ac'],
    [{ id: { $in: [] } }, ''],
    [{ n: { $in: [1, null] } }, 'ae'],
    [{ n: { $in: [null] } }, 'e'],
    [{ n: { $nin: [1, 2] } }, 'cdfg'],
    [{ n: { $nin: [1, null] } }, 'bcdfg'],
    [{ n: { $nin: [] } }, 'abcdefg'],
    [{ children: { $eq: [] } }, 'c'],
    [{ title: { $regex: 'WHY', $options: 'i' } }, 'ae'],
    [{ title: { $regex: 'why\\?' } }, 'a'],
    [{ title: { $regex: '50% off_' } }, 'a'],
    [{ title: { $regex: "t's" } }, 'b'],
    [{ title: { $regex: 't’s' } }, 'b'],
    [{ title: { $regex: 'izmir.*елка.*احمد' } }, 'f'],
    [{ title: { $regex: '1914-18' } }, 'f'],
    [{ title: { $regex: 'w.*o' } }, 'ae'],
    [{ title: { $regex: 'C:\\\\\\.\\*' } }, 'g'],
    [{ title: { $regex: 'i\\.\\*e' } }, ''],
    [{ title: { $regex: '^WHY' } }, 'ae'],
    [{ title: { $regex: '^why not$' } }, ''],
    [{ title: { $regex: '^why not\\\\$' } }, 'e'],
    [{ title: { $not: { $regex: 'why' } } }, 'bfg'],
    [{ n: { $not: { $gte: 1, $lt: 11 } } }, 'def'],
    [{ $or: [{ n: 1 }, { n: { $eq: 10 } }, { n: 2, flag: false }] }, 'abc'],
    [{ $and: [{ n: { $gt: 0 } }, { n: { $lt: 2 } }] }, 'ag'],
    [{ n: { $or: [{ $eq: 1 }, { $eq: 2 }, { $gt: 5 }] } }, 'abcd'],
    // A part of a query that came out empty asks for nothing.
    [{ $or: [] }, 'abcdefg'],
    [{ n: 1, $and: [{ $or: [] }] }, 'a'],
  ])('%j', async (selector, ids) => {
    const { matches } = prepare({ selector })
    expect(records.filter(matches).map(({ id }) => id)).toEqual([...ids])
    expect(await select({ selector })).toBe(ids)
  })

  // By title descending, the fox of `f` comes before the ligature of `g`: its code point is
  // higher, though its first 16-bit unit is lower. `c` and `d` have no title, come last and are
  // ordered by id.
  test.each<[object[], string]>([
    [[{ n: 'asc' }, { id: 'asc' }], 'efagbcd'],
    [[{ title: 'desc' }, { id: 'desc' }], 'fgeabdc'],
  ])('the order %j', async (sort, ids) => {
    const { compare } = prepare({ sort })
    // Sorting works in place, so a copy keeps the shared records in order.
    expect([...records].sort(compare).map(({ id }) => id)).toEqual([...ids])
    expect(await select({ sort })).toBe(ids)
  })
})

test('a list may be longer than SQLite takes parameters', async () => {
  // These 39,001 values exceed the longest bound list and travel as one JSON parameter. `e` is in
  // neither answer, since it has no `n`.
  const choices = [1, ...range(1000, 40_000)]
  expect(await select({ selector: { n: { $in: choices } } })).toBe('a')
  expect(await select({ selector: { n: { $nin: choices } } })).toBe('bcdfg')
})

test("people's texts never become part of a statement", () => {
  const text = "x' OR 1=1 --\0"
  const { where } = prepare({
    selector: {
      title: { $regex: text },
      [`tags."${text}"`]: { $exists: true },
      n: { $in: [text] },
    },
  })
  expect(where).not.toContain('OR')
})

test('a query that SQL cannot answer is told from one that makes no sense', () => {
  // An operator unknown on a field is reported in the result; the other two mistakes throw.
  expect(prepare({ selector: { children: { $size: 1 } } }).nonImplementedOperator).toBe('$size')
  expect(() => prepare({ selector: { $nor: [{ n: 1 }] } })).toThrow('top level $nor')
  expect(() => prepare({ selector: { title: { $regex: 5 } } })).toThrow('is not a string')
})
