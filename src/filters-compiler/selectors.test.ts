/*
 * Checks how selectors are joined and negated, and how documents that share content are grouped.
 * The results are compared as plain objects and no storage runs them, so the order of members
 * inside a list counts, while the order of keys in an object doesn't.
 */
import { expect, test } from 'vitest'
import {
  documentDoesntHaveTagsQuery,
  documentHasTagsQuery,
  groupDocumentsByParsedDocId,
  makeRegexSelector,
  mangoSelectorCombinators,
  negateQuery,
} from '#/filters-compiler/selectors'
import type { Document } from '#/foundations/documents/documentTypes'
import type { MangoSelector } from '#/foundations/stateTypes'

const { $and, $or } = mangoSelectorCombinators

test('joining leaves out what is empty and lifts lists of the same kind', () => {
  expect($and([{ a: 1 }, null, false])).toEqual({ a: 1 })
  expect($and([{ a: 1 }, { $and: [{ b: 1 }, { c: 1 }] }])).toEqual({
    $and: [{ a: 1 }, { b: 1 }, { c: 1 }],
  })
  // A lone `$and` list is of another kind, so `$or` keeps it whole. Members are sorted by their
  // number of fields, one before two, and those with an operator as key go last.
  expect($or([{ $and: [{ x: 1 }, { y: 1 }] }, { a: 1, b: 2 }, { c: 3 }])).toEqual({
    $or: [{ c: 3 }, { a: 1, b: 2 }, { $and: [{ x: 1 }, { y: 1 }] }],
  })
})

test('no condition beside a list is lost when lists are joined', () => {
  // The key `d` stops the lifting: taking only the `$and` members would drop `d: 1` and select
  // more documents.
  const part = { $and: [{ b: 1 }, { c: 1 }], d: 1 }
  expect($and([{ a: 1 }, part])).toEqual({ $and: [{ a: 1 }, part] })
})

const pattern = makeRegexSelector('a.b')
const range = { $gte: 1, $lte: 2 }
const title = 'localOnly.indexFields.title'
/**
 * Negating a range, list or pattern on an ordinary field puts this branch first, because a
 * document without the field fails the original condition and so belongs to the opposite. Fields
 * under `localOnly.` go without it.
 */
const isMissing = { a: { $eq: null } }

test.each<[MangoSelector, MangoSelector]>([
  [{ a: 'x' }, { a: { $ne: 'x' } }],
  [{ [title]: pattern }, { [title]: { $not: pattern } }],
  [{ a: pattern }, { $or: [isMissing, { a: { $not: pattern } }] }],
  [{ a: { $not: range } }, { a: range }],
  [{ a: range }, { $or: [isMissing, { a: { $lt: 1 } }, { a: { $gt: 2 } }] }],
  [{ a: { $in: [1] } }, { $or: [isMissing, { a: { $nin: [1] } }] }],
  [{ a: { $exists: 1 } }, { a: { $exists: false } }],
  [{ a: 1, b: 2 }, { $or: [{ a: { $ne: 1 } }, { b: { $ne: 2 } }] }],
  [{ $or: [{ a: 1 }, { b: 2 }] }, { $and: [{ a: { $ne: 1 } }, { b: { $ne: 2 } }] }],
  [documentHasTagsQuery, documentDoesntHaveTagsQuery],
])('the opposite of %j', (selector, opposite) => {
  // Only this direction holds in general: negating `{ a: { $ne: 'x' } }` gives `{ a: { $eq: 'x' }
  // }`, not the short form.
  expect(negateQuery(selector)).toEqual(opposite)
})

test('saved items are grouped by their content, whichever way its id is written', () => {
  // Ids pass through `Number`, so 7 and '7' meet under one key; 0 and a missing id, which becomes
  // NaN, are falsy and form no group.
  const documents = [
    { id: '1', category: 'article', parsed_doc_id: 7 },
    { id: '2', category: 'article', parsed_doc_id: '7' },
    { id: '3', category: 'highlight', parsed_doc_id: 7 },
    { id: '4', category: 'pdf', parsed_doc_id: 0 },
    { id: '5', category: 'pdf' },
  ] as Document[]
  expect(groupDocumentsByParsedDocId(documents)).toEqual({ 7: documents.slice(0, 2) })
})
