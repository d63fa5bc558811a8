/*
 * Runs one bare document of each category through the predicates and compares the names of those
 * that hold, then tries values that are no documents at all.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  isBookstoreEpub,
  isDocument,
  isDocumentWithParent,
  isFileDocument,
  isHighlight,
} from '#/other-clients/documentPredicates'

test.each([
  ['article', []],
  ['epub', []],
  ['pdf', ['file']],
  ['highlight', ['highlight', 'parent']],
  ['note', ['parent']],
] as const)('%s: %j', (category, expected) => {
  const doc = { id: '1', saved_at: 0, category } as Document
  const tests = { file: isFileDocument, highlight: isHighlight, parent: isDocumentWithParent }
  // Names are collected in the order of the keys above, so a row has to list "highlight" before
  // "parent".
  const passed = Object.entries(tests).flatMap(([name, isSo]) => (isSo(doc) ? [name] : []))
  expect(passed).toEqual(expected)
  expect(isDocument(doc)).toBe(true)
})

test('what is no document is told by its fields', () => {
  // The last value has an id but no category, which shows that one of the two fields is not
  // enough.
  expect([null, 'text', {}, { id: '1' }].map(isDocument)).toEqual([false, false, false, false])
  expect(isBookstoreEpub(undefined)).toBe(false)
})
