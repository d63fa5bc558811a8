/*
 * Fixes the exact texts that screens and messages show for a document: its title, source, reading
 * time and position. The tables sit on the edges where rounding, plurals or the choice of a
 * fallback change the outcome.
 */
import { expect, test } from 'vitest'
import {
  getDocumentDisplayTitle,
  getDocumentLanguage,
  getDocumentOverrideOrReal,
  getNameOrDomain,
  getReadingPositionInfo,
  getReadingTimeDisplay,
  getUIFriendlyNameForDocumentLocation,
} from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'

const makeDocument = (fields: Partial<Document>): Document => ({
  id: '1',
  category: 'article',
  saved_at: 0,
  ...fields,
})

// An override that is present but empty still wins; one that is `undefined` gives way to the
// server's title.
test.each<[Partial<Document>, string]>([
  [{ title: 'Real' }, 'Real'],
  [{ title: 'Real', overrides: { title: 'Own' } }, 'Own'],
  [{ title: 'Real', overrides: { title: '' } }, ''],
  [{ title: 'Real', overrides: { title: undefined } }, 'Real'],
  [{}, ''],
])('the title of %j is "%s"', (fields, title) => {
  expect(getDocumentOverrideOrReal(makeDocument(fields), 'title')).toBe(title)
})

test('how messages name a document', () => {
  expect(getDocumentDisplayTitle(null)).toBe('document')
  expect(getDocumentDisplayTitle(null, 'it')).toBe('it')
  expect(getDocumentDisplayTitle(makeDocument({ category: 'note', title: 'x' }))).toBe('Note')
  // A missing title reads as an empty text, which isn't null, so the fallback "it" stays unused.
  expect(getDocumentDisplayTitle(makeDocument({}), 'it')).toBe('')
  expect(getDocumentLanguage(makeDocument({ category: 'note' }))).toBe('Unknown')
  expect(getUIFriendlyNameForDocumentLocation('new')).toBe('Inbox')
  expect(getNameOrDomain({ originUrl: '', siteName: 'Site' })).toBe('')
})

// At 265 words a minute, 266 words spill into a second minute, and 15,900 make exactly 60, which
// shows as "0 mins".
test.each([
  [0, ''],
  [1, '1 min (1 word)'],
  [266, '2 mins (266 words)'],
  [15_900, '1 hr 0 mins (15,900 words)'],
  [16_165, '1 hr 1 min (16,165 words)'],
  [32_065, '2 hrs 1 min (32,065 words)'],
])('%i words take "%s"', (words, text) => {
  expect(getReadingTimeDisplay(words)).toBe(text)
})

// Half of 1000 words leaves 500, or 1.9 minutes, rounded up to 2. From 100% on, and for a video,
// no time is given.
test.each<[Partial<Document>, number | undefined, string]>([
  [{ word_count: 1000, readingPosition: { scrollDepth: 0.5 } }, undefined, '50% (2 mins left)'],
  [{ word_count: 10, readingPosition: { scrollDepth: 0.999 } }, undefined, '99% (1 min left)'],
  [{ word_count: 1000 }, 110, '110%'],
  [{ word_count: 1000 }, 29, '29% (3 mins left)'],
  [{ category: 'video', word_count: 1000 }, 50, '50%'],
])('the position in %j at %s is "%s"', (fields, percent, text) => {
  expect(getReadingPositionInfo(makeDocument(fields), percent)).toBe(text)
})
