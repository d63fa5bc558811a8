/*
 * Runs small tables of documents and addresses through the predicates and compares several answers
 * per row, so that a change to a shared category set or address check shows up wherever it has an
 * effect. The documents carry little more than the fields a predicate reads, and nothing is kept
 * between tests.
 */
import { expect, test } from 'vitest'
import {
  isDocContentProtected,
  isDocumentThatCanBeShared,
  isDocumentWithPage,
  isDocumentWithPagination,
  isDocumentWithThirdPartyUrl,
  isDocumentWithTTS,
  isDocumentWithUrl,
  isDocumentWithWordCount,
  isFirstClassDocument,
  isPDFUrl,
  isYouTubeUrl,
} from '#/foundations/documents/documentPredicates'
import type { Document } from '#/foundations/documents/documentTypes'

const video = 'https://www.youtube.com/watch?v=1'

// The second row shows that the address overrules the category: an article at a YouTube address is
// neither paged nor spoken, yet stays shareable, because sharing looks at the category alone.
test.each<[Partial<Document>, { paged: boolean; spoken: boolean; shareable: boolean }]>([
  [{ category: 'article' }, { paged: true, spoken: true, shareable: true }],
  [
    { category: 'article', url: video },
    { paged: false, spoken: false, shareable: true },
  ],
  [{ category: 'video' }, { paged: false, spoken: false, shareable: true }],
  [{ category: 'epub' }, { paged: true, spoken: true, shareable: false }],
  [{ category: 'highlight' }, { paged: true, spoken: false, shareable: false }],
])('%j', (fields, expected) => {
  const doc = { id: '1', saved_at: 0, ...fields } as Document
  expect({
    paged: isDocumentWithPagination(doc),
    spoken: isDocumentWithTTS(doc),
    shareable: isDocumentThatCanBeShared(doc),
  }).toEqual(expected)
})

test.each([
  ['article', ['first class', 'url', 'third-party url', 'word count']],
  ['email', ['first class', 'url', 'word count']],
  ['epub', ['first class', 'word count']],
  ['pdf', ['first class', 'url', 'third-party url', 'word count']],
  ['video', ['first class', 'url', 'third-party url']],
  ['highlight', []],
  ['note', []],
] as const)('%s: %j', (category, expected) => {
  // `Object.entries` keeps this key order and `toEqual` compares arrays in order, so the names in
  // each row above must be listed in the same sequence.
  const tests = {
    'first class': isFirstClassDocument,
    url: isDocumentWithUrl,
    'third-party url': isDocumentWithThirdPartyUrl,
    'word count': isDocumentWithWordCount,
  }
  const doc = { id: '1', saved_at: 0, category } as Document
  const passed = Object.entries(tests).flatMap(([name, isSo]) => (isSo(doc) ? [name] : []))
  expect(passed).toEqual(expected)
})

// An http address is ruled out by a `#post-` ending with exactly sixteen hex digits, so `#post-1`
// still counts as a page.
test.each([
  ['https://a.example/1', true],
  ['http://localhost:8000/#post-1', true],
  ['https://a.example/feed.xml#post-38d2c1f0a9b8e7d6', false],
  ['mailto:ombrel-mail-1', false],
  [undefined, false],
])('%s is a page: %s', (url, expected) => {
  expect(isDocumentWithPage({ url })).toBe(expected)
})

test('a document that is not there is neither shared nor protected nor read aloud', () => {
  expect(isDocumentThatCanBeShared(undefined)).toBe(false)
  expect(isDocContentProtected(undefined)).toBe(false)
  expect(isDocumentWithTTS(null)).toBe(false)
})

// The path is tested without its query, so `?page=2` does not matter, but the ending is matched in
// lower case only. The arXiv row has no such ending and passes by its `arxiv.org/pdf/` part.
test.each([
  [video, { isVideo: true, isPdf: false }],
  ['https://youtu.be/1', { isVideo: true, isPdf: false }],
  ['https://www.youtube.com/channel/1', { isVideo: false, isPdf: false }],
  ['https://a.example/b.pdf?page=2', { isVideo: false, isPdf: true }],
  ['https://a.example/b.PDF', { isVideo: false, isPdf: false }],
  ['https://arxiv.org/pdf/2401.00001', { isVideo: false, isPdf: true }],
])('%s', (url, expected) => {
  expect({ isVideo: isYouTubeUrl(url), isPdf: isPDFUrl(url) }).toEqual(expected)
})
