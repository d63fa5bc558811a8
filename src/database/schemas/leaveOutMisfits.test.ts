/*
 * Gives damaged documents to `leaveOutMisfits` and compares what remains.
 */
import { expect, test } from 'vitest'
import { leaveOutMisfits } from '#/database/schemas/leaveOutMisfits'
import type { Document } from '#/foundations/documents/documentTypes'

const tag = { name: 'Tag', created: 1 }

// Null stays in the document itself but goes from `overrides`. A text may stand for a number, so
// `saved_at` stays while the object in `word_count` goes.
test.each<[object, object]>([
  [{ title: {}, author: 5, url: [], summary: null }, { summary: null }],
  [{ overrides: { title: null, author: 'Ada', summary: {} } }, { overrides: { author: 'Ada' } }],
  [{ overrides: 'none', tags: ['a'], children: {} }, {}],
  [
    { tags: { a: null, b: tag, c: { created: 1 } } },
    { tags: { b: tag, c: { name: 'c', created: 1 } } },
  ],
  [
    { word_count: {}, saved_at: '5', is_virtual: true },
    { saved_at: '5', is_virtual: true },
  ],
])('of %j stays %j', (sent, kept) => {
  // The function changes its argument, so it gets a copy.
  const document = structuredClone(sent) as Document
  leaveOutMisfits(document)
  expect(document).toEqual(kept)
})
