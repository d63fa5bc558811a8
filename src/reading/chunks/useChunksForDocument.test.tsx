// @vitest-environment happy-dom
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { DocumentChunk, DocumentManifest } from '#/foundations/documents/documentTypes'
import { createInitialTransientDocumentData } from '#/foundations/documents/transientDocumentData'
import { backgroundGate } from '#/foundations/portalGate'
import { useChunksForDocument } from '#/reading/chunks/useChunksForDocument'
import { findChunkIndex } from '#/reading/chunks/useStartChunkIndex'
import { setNetworkStatus } from '#/store/networkStatus'
import { globalState } from '#/store/state/globalState'
import { fetchDocumentContent } from '#/store/syncingCalls'

let library: TestLibrary
const askedForContent = vi.fn()

beforeEach(async () => {
  library = await startTestLibrary()
  library.setPersistentState({ isChunkingEnabled: true })
  fetchDocumentContent.register(askedForContent)
})

afterEach(cleanup)

/**
 * The two ids differ on purpose: chapter "a" has the id "1a" and the internal_id "a", so a mix-up
 * of the two would show. Ten nodes a chapter keep the sums for positions simple.
 */
const chunk = (id: string, text: string, fields: Partial<DocumentChunk> = {}): DocumentChunk => ({
  id: `1${id}`,
  internal_id: id,
  type: 'DOCUMENT',
  filename: `${id}.html`,
  data: btoa(text),
  is_encrypted: false,
  html_child_node_count: 10,
  word_count: 5,
  ...fields,
})

/**
 * The manifest lists every chunk by internal_id, style sheets too, while the spine gives the
 * reading order of chapters under the keys "0", "1" and so on. A spine may name an id that the
 * manifest lacks.
 */
function holdBook(docId: string, chunks: DocumentChunk[], spine: string[]) {
  const manifest: DocumentManifest = Object.fromEntries(
    chunks.map(({ id, internal_id, type, filename }) => [internal_id, { id, type, filename }]),
  )
  const data = createInitialTransientDocumentData({
    contentParsingStatus: 'success',
    manifest,
    spine: Object.fromEntries(spine.map((id, index) => [String(index), id])),
  })
  globalState.setState({
    transientDocumentsData: { ...globalState.getState().transientDocumentsData, [docId]: data },
  })
}

const serveChunks = (
  load: (manifest: DocumentManifest) => Promise<unknown>,
  sound?: DocumentChunk,
) =>
  backgroundGate.serve({
    loadAllTextChunksFromManifest: load,
    // Fetching again finds a chunk by its id, not its internal_id, and gives null for any but the
    // sound one.
    fetchChunkAgain: async (id: string) => (sound?.id === id ? sound : null),
    pollLatestState: async () => {},
  })

const byId = (chunks: DocumentChunk[]) =>
  Object.fromEntries(chunks.map((one) => [one.internal_id, one]))

// The chunk's id is the fixed one for undivided documents, and its word count comes from the
// document itself.
test('an article is one chunk; its content is asked for', async () => {
  await library.addDocuments({ id: 'a', url: 'https://a.example/x', word_count: 3 })
  globalState.setState({
    transientDocumentsData: { a: createInitialTransientDocumentData({ content: '<p>Hi</p>' }) },
  })
  const { result } = renderHook(() => useChunksForDocument('a'))
  await waitFor(() =>
    expect(result.current.chunks).toMatchObject({
      document: [{ id: 'single-chunk-full-content', content: '<p>Hi</p>', word_count: 3 }],
      style: [],
    }),
  )
  expect(askedForContent).toHaveBeenCalledWith(['a'])
})

// The saved position is at node 25. With ten nodes a chapter, 25 - 10 - 10 leaves 5, which lies in
// the third chapter, "c"; so "b", "c" and "d" are unpacked.
test('a book opens around the saved place, follows the page, and its successor starts afresh', async () => {
  const ids = ['a', 'b', 'c', 'd', 'e']
  const makeBook = (name: string) => [
    ...ids.map((id) => chunk(id, `${name} ${id}`)),
    chunk('css', 'p {}', { type: 'STYLE' }),
  ]
  const books: Record<string, DocumentChunk[]> = { one: makeBook('one'), two: makeBook('two') }
  await library.addDocuments(
    { id: 'one', category: 'epub', currentScrollPosition: { serializedPosition: '3/25:0' } },
    { id: 'two', category: 'epub' },
  )
  let open = 'one'
  // The loader reads the variable when it is called, so the test must change it before it renders
  // the second book.
  serveChunks(async () => byId(books[open]!))
  holdBook('one', books['one']!, ids)
  // The same files, so that only the book itself tells them apart.
  holdBook('two', books['two']!, ids)

  const { result, rerender } = renderHook(({ id }) => useChunksForDocument(id), {
    initialProps: { id: 'one' },
  })
  // Chapters that aren't unpacked are in the list with null as content; they are left out here.
  const shown = () =>
    result.current.chunks.document.flatMap(({ content }) => (content === null ? [] : [content]))
  await waitFor(() => expect(shown()).toEqual(['one b', 'one c', 'one d']))
  expect(result.current.chunks.style).toEqual([
    { id: 'css', filename: 'css.html', content: 'p {}' },
  ])

  const before = result.current.chunks
  // The page asks for "e" and gives up "b" in one go. The id of an undivided document must change
  // nothing.
  act(() => {
    result.current.setChunkContentState('e', 'loaded')
    result.current.setChunkContentState('b', 'unloaded')
    result.current.setChunkContentState('single-chunk-full-content', 'loaded')
  })
  await waitFor(() => expect(shown()).toEqual(['one c', 'one d', 'one e']))
  // It must be the same object, not an equal one, or the page would get new styles whenever a
  // chapter comes or goes.
  expect(result.current.chunks.style).toBe(before.style)

  open = 'two'
  rerender({ id: 'two' })
  // Without a saved position the book starts at chapter 0, which has no chapter before it, so two
  // are unpacked and not three.
  await waitFor(() => expect(shown()).toEqual(['two a', 'two b']))
})

// An id that has no chunk is left out and the indexes close up, so "a" is 0 although it is second
// in the spine. A chapter that can't be decoded keeps its place with a message. The last has no
// content because it lies outside the window of 0 and 1.
test('chapters that are missing or broken leave the others readable', async () => {
  const chunks = [chunk('a', 'A'), chunk('broken', '', { data: '%' }), chunk('c', 'C')]
  await library.addDocuments({ id: 'book', category: 'epub' })
  serveChunks(async () => byId(chunks))
  holdBook('book', chunks, ['missing', 'a', 'broken', 'c'])
  const { result } = renderHook(() => useChunksForDocument('book'))
  await waitFor(() =>
    expect(result.current.chunks.document).toMatchObject([
      { id: 'a', index: 0, content: 'A' },
      { id: 'broken', index: 1, content: expect.stringContaining('We failed to parse') },
      { id: 'c', index: 2, content: null },
    ]),
  )
})

// One case calls plain data encrypted, the other gives a hash that doesn't fit the data.
test.each<Partial<DocumentChunk>>([
  { is_encrypted: true, password: btoa('x'.repeat(32)) },
  { data_hash: 'of something else' },
])('a chapter that is damaged on the device is fetched again (%#)', async (damage) => {
  const chunks = [chunk('a', '?', damage)]
  await library.addDocuments({ id: 'book', category: 'epub' })
  await setNetworkStatus('online', true)
  // The sound copy has the same id as the damaged one, "1a", by which it is found.
  serveChunks(async () => byId(chunks), chunk('a', 'A'))
  holdBook('book', chunks, ['a'])
  const { result } = renderHook(() => useChunksForDocument('book'))
  await waitFor(() => expect(result.current.chunks.document).toMatchObject([{ content: 'A' }]))
})

test('a book opened without a network loads once there is one', async () => {
  const chunks = [chunk('a', 'A')]
  await library.addDocuments({ id: 'book', category: 'epub' })
  await setNetworkStatus('offline', false)
  // The first call fails and later ones succeed, so the text can come only from a second call.
  const load = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(byId(chunks))
  serveChunks(load)
  holdBook('book', chunks, ['a'])
  const { result } = renderHook(() => useChunksForDocument('book'))
  await waitFor(() => expect(load).toHaveBeenCalledTimes(1))
  // The change of network starts the load at once; the timed retry comes after 3000 ms, later than
  // waitFor waits by default.
  await act(() => setNetworkStatus('online', true))
  await waitFor(() => expect(result.current.chunks.document).toMatchObject([{ content: 'A' }]))
})

// Node 30 of 30 is past the end and gives 3, the number of chapters. A chapter without a count
// stops the search where it stands, so node 25 gives 1 there instead of 2. An empty position gives
// nothing.
test.each([
  ['3/25:0', [10, 10, 10], 2],
  ['9:4', [10, 10, 10], 0],
  ['30:0', [10, 10, 10], 3],
  ['25:0', [10, null, 10], 1],
  ['', [10], undefined],
])('position %s in chapters of %j nodes is in chapter %s', (position, counts, expected) => {
  const chunks = counts.map((count, index) => ({
    internal_id: String(index),
    html_child_node_count: count,
  }))
  expect(findChunkIndex(position, chunks)).toBe(expected)
})
