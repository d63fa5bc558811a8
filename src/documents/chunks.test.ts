/*
 * Checks how the chunks of a book are ordered, whether they are used at all, and how they become
 * page chunks and data addresses. Most tests call a function directly on made-up input. Those for
 * images answer the background request with a mock, while unpacking and conversion run as they
 * are.
 */
import { afterEach, beforeAll, describe, expect, test, vi } from 'vitest'
import {
  createDataUrl,
  documentSpineToArray,
  getIsChunkingEnabledForDoc,
  loadImageDataUrls,
  makeWebviewChunksFromDocumentChunks,
} from '#/documents/chunks'
import type { DocumentChunk, TransientDocumentData } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { backgroundGate } from '#/foundations/portalGate'
import { getDefaultGlobalState } from '#/store/state/defaultState'

const chunk = (fields: Partial<DocumentChunk>): DocumentChunk => ({
  id: '1',
  internal_id: 'one',
  type: 'IMAGE',
  filename: 'one.png',
  data: btoa('abc'),
  is_encrypted: false,
  html_child_node_count: 2,
  word_count: 10,
  ...fields,
})

// Compared as texts, "10" would come before "2", and k would be read before c.
test('the reading order is that of the numbers, not of their texts', () => {
  expect(documentSpineToArray({ 1: 'b', 10: 'k', 0: 'a', 2: 'c' })).toEqual(['a', 'b', 'c', 'k'])
})

describe('whether a book is read chunk by chunk', () => {
  const parsed: Partial<TransientDocumentData> = { contentParsingStatus: 'success' }
  const withManifest = { ...parsed, manifest: {} }

  // Undefined means that it isn't known yet, false that the book is read whole. The category is
  // checked first, so the manifest of the PDF changes nothing. The account's setting comes last,
  // and one that is missing counts as off.
  test.each([
    ['a PDF', 'pdf', withManifest, true, false],
    ['a book without data', 'epub', undefined, true, undefined],
    ['a book that is being parsed', 'epub', { contentParsingStatus: 'pending' }, true, undefined],
    ['a book without a manifest', 'epub', parsed, true, false],
    ['a book with a manifest', 'epub', withManifest, true, true],
    ['an account that has it off', 'epub', withManifest, false, false],
    ['an account that says nothing', 'epub', withManifest, undefined, false],
  ] as const)('%s', (_name, category, data, isChunkingEnabled, expected) => {
    const state = getDefaultGlobalState()
    state.persistent.isChunkingEnabled = isChunkingEnabled
    state.transientDocumentsData = data ? { doc: createInitialTransientDocumentData(data) } : {}
    expect(getIsChunkingEnabledForDoc({ id: 'doc', category }, state)).toBe(expected)
  })
})

// Indexes are given after the middle chunk is dropped, so the third gets 1 and not 2. Contents are
// looked up by internal_id; the first has none there and gets null.
test('a chunk without a node count is left out and leaves no gap', () => {
  const chunks = [
    chunk({}),
    chunk({ html_child_node_count: null }),
    chunk({ internal_id: 'three' }),
  ]
  const webviewChunks = makeWebviewChunksFromDocumentChunks(chunks, {
    three: { type: 'DOCUMENT', id: 'three', text: '<p>' },
  })
  expect(webviewChunks).toMatchObject([
    { id: 'one', index: 0, content: null },
    { id: 'three', index: 1, content: '<p>' },
  ])
})

// The extension is what follows the last dot, in lower case. Without a dot, lastIndexOf gives -1
// and the slice starts at 0, so the whole path is looked up, isn't in the table, and the general
// type is used.
test.each([
  ['OEBPS/Images/Cover.JPG', 'image/jpeg'],
  ['images/fig.1.svg', 'image/svg+xml'],
  ['images/cover', 'application/octet-stream'],
])('%s is sent as %s', (path, type) => {
  expect(createDataUrl(path, new TextEncoder().encode('abc'))).toBe(`data:${type};base64,YWJj`)
})

describe('images for the page', () => {
  const loadChunksByFilenameFromManifest = vi.fn()
  beforeAll(() => backgroundGate.serve({ loadChunksByFilenameFromManifest }))
  // The mock is shared, so its calls and its answer must be cleared, or the check that nobody was
  // asked would see the call of the test before.
  afterEach(() => loadChunksByFilenameFromManifest.mockReset())

  test('one that is missing or broken does not keep the others back', async () => {
    loadChunksByFilenameFromManifest.mockResolvedValue({
      'one.png': chunk({}),
      'broken.png': chunk({ data: '%' }),
    })
    // A path without a chunk is skipped, and convertImageChunk catches the failure of a single
    // image, so Promise.all still resolves with the rest.
    const dataUrls = await loadImageDataUrls({}, ['missing.png', 'broken.png', 'one.png'])
    expect(dataUrls).toEqual({ 'one.png': 'data:image/png;base64,YWJj' })
    expect(loadChunksByFilenameFromManifest).toHaveBeenCalledTimes(1)
  })

  test('without paths nobody is asked', async () => {
    expect(await loadImageDataUrls({}, [])).toBeNull()
    expect(loadChunksByFilenameFromManifest).not.toHaveBeenCalled()
  })
})
