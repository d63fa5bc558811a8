/*
 * Checks which overrides result from edits to a document's metadata, and how progress steps on.
 * The documents are small partial objects cast to the full type, and each case starts from them
 * without changing them.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { getSummaries } from '#/foundations/documents/summaries'
import {
  getMetadata,
  getMetadataChanges,
  getNextProgress,
  type Metadata,
} from '#/library/metadata/metadataChanges'

/**
 * The override stands in front of the server's title, so "My Title" is the value that edits are
 * compared with.
 */
const doc = {
  id: 'doc',
  category: 'article',
  title: 'The Server Title',
  author: 'Ada',
  summary: 'As it came',
  overrides: { title: 'My Title' },
  readingPosition: { scrollDepth: 0.37 },
} as Document
const docWithGeneratedSummary = { ...doc, generated_summary: 'As it was made' } as Document

// Each row gives a name, a document, the edits and the expected overrides, with undefined for
// nothing to store.
test.each<[string, Document, Partial<Metadata>, object | undefined]>([
  ['nothing', doc, {}, undefined],
  ['what was typed back', doc, { title: 'My Title' }, undefined],
  ['the author alone', doc, { author: 'Ada L.' }, { author: 'Ada L.' }],
  [
    'names in one line',
    doc,
    { title: 'A\nB\n', author: 'Ada L. ' },
    { title: 'A B', author: 'Ada L.' },
  ],
  ['no blank that a keyboard adds', doc, { author: 'Ada ', summary: 'As it came\n' }, undefined],
  ['no emptied title or author', doc, { title: ' ', author: '' }, undefined],
  ['an emptied summary', doc, { summary: '' }, { summary: '', generated_summary: '' }],
  ['the summary that shows', docWithGeneratedSummary, { summary: 'x' }, { generated_summary: 'x' }],
  ['the progress', doc, { docProgress: 0 }, { docProgress: 0 }],
])('stores %s', (_, document, edits, changes) => {
  expect(getMetadataChanges(document, edits)).toEqual(changes)
})

// Written while there was no generated summary, the text has to cover both kinds. Emptying it
// later must clear both, or the generated one would show through.
test('a summary that was written stays in front of one that is generated later', () => {
  const written = getMetadataChanges(doc, { summary: 'Mine' })
  const later = { ...docWithGeneratedSummary, overrides: written } as Document
  expect(getSummaries(later)).toEqual({ summary: 'Mine', extractedSummary: 'Mine' })
  expect(getMetadataChanges(later, { summary: '' })).toEqual({ summary: '', generated_summary: '' })
})

// A scroll depth of 0.37 reads as 37 percent; any begun document first goes back to 0, and only
// from there to 100.
test('a document that was begun starts over, and is then marked read', () => {
  const { docProgress } = getMetadata(doc)
  expect(docProgress).toBe(37)
  expect(getNextProgress(docProgress)).toBe(0)
  expect(getNextProgress(0)).toBe(100)
})
