/*
 * Drives the chunk loading functions on a fake clock, with `fetch` replaced by a small server that
 * answers from the variables below. A test starts a load, moves the clock and then judges the
 * result by the returned chunks, by the files in the chunk directory and by `requests`, which
 * shows what was asked for again and what came from the device. The device and the caches are
 * emptied before each test, because the loading module with its store and queue is shared by the
 * tests.
 */
import { beforeEach, expect, test, vi } from 'vitest'

// Hoisted above the imports, so that the base URL is already set when the modules under test are
// evaluated.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://127.0.0.1:1'
})
// The real one takes time that the tests' clock doesn't know of.
vi.mock('#/platform/sha256', () => ({ sha256: async (text: string) => `hash of ${text}` }))

import { accountWork } from '#/foundations/accountWork'
import { delay } from '#/foundations/delay'
import type { DocumentChunk, DocumentManifest } from '#/foundations/documents/documentTypes'
import { NetworkStatus, networkDetector } from '#/foundations/network/networkDetector'
import { foregroundGate } from '#/foundations/portalGate'
import { documentsDirectory, listDirectory, writeFileFromBase64 } from '#/platform/files'
import { nodeDevice, wipeNodeDevice } from '#/platform/nodeDevice'
import {
  clearCache,
  fetchChunkAgain,
  loadAllTextChunksFromManifest,
  loadChunksByFilenameFromManifest,
  loadChunksFromSpineAndManifest,
  loadDocumentChunksInBackground,
  queueLoadForChunksFromManifest,
} from '#/syncing/background/chunks/documentChunkLoading'

/**
 * Has to match the path that `FileBackedStore` builds from the store's name, as the tests list and
 * overwrite these files directly.
 */
const CHUNK_DIRECTORY = `${documentsDirectory}fileBackedStores/documentContentChunks`

/**
 * `makeManifest(1)` gives `ch1` with id `1` and filename `text/1.xhtml`. The server stub below
 * names its chunks in the same way, so an answer can be matched to its manifest entry.
 */
const makeManifest = (...numbers: number[]): DocumentManifest =>
  Object.fromEntries(
    numbers.map((number) => [
      `ch${number}`,
      { id: String(number), type: 'DOCUMENT', filename: `text/${number}.xhtml` },
    ]),
  )

/**
 * One entry per request, with the ids it asked for: the length counts round trips, the contents
 * show the batches.
 */
const requests: string[][] = []
/** Chunks whose data the server has not got ready yet, with the number of answers still without. */
let unprepared: Record<string, number>
let missing: Set<string>
let answerTimeMs: number

beforeEach(async () => {
  wipeNodeDevice()
  await clearCache()
  requests.length = 0
  unprepared = {}
  missing = new Set()
  answerTimeMs = 0
  vi.useFakeTimers()
  // With `unprepared = { 1: 3 }`, chunk 1 comes with empty data three times, while the counter
  // goes from 3 to 0, and with its text the fourth time.
  vi.stubGlobal('fetch', async (url: string) => {
    const ids = new URL(url).searchParams.get('filter[id]')!.split(',')
    requests.push(ids)
    await delay(answerTimeMs)
    const data = ids
      .filter((id) => !missing.has(id))
      .map((id) => ({
        id,
        internal_id: `ch${id}`,
        filename: `text/${id}.xhtml`,
        data: (unprepared[id] ?? 0) > 0 && unprepared[id]!-- ? '' : btoa(`chapter ${id}`),
      }))
    return Response.json({ data, meta: { page: {} } })
  })
  // Vitest calls a function returned from `beforeEach` after the test, so the real clock comes
  // back even when the test fails.
  return () => vi.useRealTimers()
})

/**
 * The clock has to move before the work is awaited, or a promise that hangs on a fake timer would
 * not settle. The default second also leaves time to write the files of a small book.
 */
async function finish<Result>(work: Promise<Result>, ms = 1000): Promise<Result> {
  await vi.advanceTimersByTimeAsync(ms)
  return work
}

const texts = (chunks: Record<string, DocumentChunk>) =>
  Object.fromEntries(Object.entries(chunks).map(([key, { data }]) => [key, atob(data)]))

test('chunks are fetched once and then read from their files', async () => {
  const manifest = makeManifest(1, 2)
  const expected = { ch1: 'chapter 1', ch2: 'chapter 2' }
  expect(texts(await finish(loadAllTextChunksFromManifest(manifest)))).toEqual(expected)
  expect(texts(await finish(loadAllTextChunksFromManifest(manifest)))).toEqual(expected)
  // The second load was answered from the files, or there would be two requests.
  expect(requests).toHaveLength(1)

  const byName = await finish(loadChunksByFilenameFromManifest(manifest, ['text/2.xhtml', 'x.png']))
  expect(texts(byName)).toEqual({ 'text/2.xhtml': 'chapter 2' })
  // No `finish` is needed: without a matching filename the function returns before it reaches the
  // store.
  expect(await loadChunksByFilenameFromManifest(manifest, ['x.png'])).toEqual({})
})

test('a long book can be read, also a second time, before its files are written', async () => {
  const manifest = makeManifest(...Array.from({ length: 100 }, (_, index) => index + 1))
  for (const _opening of [1, 2]) {
    const loaded = vi.fn()
    void loadAllTextChunksFromManifest(manifest).then(loaded)
    // Writing 100 chunks with a pause of 5 ms after each takes at least 500 ms, so after 50 ms
    // most files don't exist yet. The second opening has to get those chunks from the store's
    // memory.
    await vi.advanceTimersByTimeAsync(50)
    expect(Object.keys(loaded.mock.lastCall![0])).toHaveLength(100)
  }
  await vi.advanceTimersByTimeAsync(1000)
  expect(await listDirectory(CHUNK_DIRECTORY)).toHaveLength(100)
  expect(requests).toHaveLength(1)
})

// Both cuts are noticed by length. An empty file is refused outright, while `chap` gives 8 base64
// characters where the metadata recorded 12 for `chapter 1`.
test.each(['', 'chap'])(
  'a file cut to %j is fetched again, one without metadata is thrown away',
  async (rest) => {
    const manifest = makeManifest(1)
    await finish(loadAllTextChunksFromManifest(manifest))
    await writeFileFromBase64(`${CHUNK_DIRECTORY}/1`, btoa(rest))
    // Written past the store, so it has no metadata, and the next load deletes it.
    await writeFileFromBase64(`${CHUNK_DIRECTORY}/77`, btoa('left over'))
    expect(texts(await finish(loadAllTextChunksFromManifest(manifest)))).toEqual({
      ch1: 'chapter 1',
    })
    expect(requests).toHaveLength(2)
    expect(await listDirectory(CHUNK_DIRECTORY)).toEqual(['1'])
  },
)

test('a chunk that is fetched again takes the place of the stored one', async () => {
  const manifest = makeManifest(1)
  await finish(loadAllTextChunksFromManifest(manifest))
  // As long as the original, so the length check lets it pass. The load hands out the altered data
  // with the hash of the original, and comparing the two is left to whoever uses the chunk.
  await writeFileFromBase64(`${CHUNK_DIRECTORY}/1`, btoa('chapter ?'))
  const { data, data_hash } = (await finish(loadAllTextChunksFromManifest(manifest)))['ch1']!
  expect([data, data_hash]).toEqual([btoa('chapter ?'), `hash of ${btoa('chapter 1')}`])
  await finish(fetchChunkAgain('1'))
  expect(texts(await finish(loadAllTextChunksFromManifest(manifest)))).toEqual({ ch1: 'chapter 1' })
})

// The slash in the id makes the store refuse to write, as the path would lead out of the chunk
// directory.
test('an id that is no file name is never written', async () => {
  const manifest = { evil: { ...makeManifest(1).ch1!, id: '../../1' } }
  await finish(loadAllTextChunksFromManifest(manifest))
  expect(await listDirectory(CHUNK_DIRECTORY)).toEqual([])
})

test('reading order comes from the spine, and a gap in it is no book', async () => {
  const manifest = makeManifest(1, 2, 3)
  const chunks = await finish(loadChunksFromSpineAndManifest(['ch2', 'ch1'], manifest))
  expect(chunks?.map(({ id }) => id)).toEqual(['2', '1'])
  // `ch9` is not in the manifest, so one chunk is found for a spine of two.
  expect(await finish(loadChunksFromSpineAndManifest(['ch1', 'ch9'], manifest))).toBeNull()
  expect(await loadChunksFromSpineAndManifest(['ch1'], null)).toBeNull()
})

test('a chunk that is not ready is asked for again, ever more slowly, ten times at most', async () => {
  unprepared = { 1: 3, 2: 99 }
  const loading = loadAllTextChunksFromManifest(makeManifest(1, 2))
  // The first three waits, 3000 ms growing by 1.3 each time, with a little to spare: the first
  // request and three retries have gone out.
  await vi.advanceTimersByTimeAsync(3000 + 3900 + 5070 + 100)
  expect(requests).toEqual([
    ['1', '2'],
    ['1', '2'],
    ['1', '2'],
    ['1', '2'],
  ])
  // All ten waits add up to about 128 s, which the 12 s above and these 120 s cover. Chunk 2 is
  // then handed out still empty.
  const chunks = await finish(loading, 120_000)
  expect(requests).toHaveLength(11)
  expect(texts(chunks)).toEqual({ ch1: 'chapter 1', ch2: '' })
})

test('the foreground hears how far a book is loaded', async () => {
  // Puts chunk 1 on the disk, so the load below reports once after reading it and once more when
  // the other two arrive.
  await finish(loadAllTextChunksFromManifest(makeManifest(1)))
  const progress: unknown[] = []
  foregroundGate.on('documentContentChunksLoaded', (event) => progress.push(event))
  await finish(loadAllTextChunksFromManifest(makeManifest(1, 2, 3), 'book'))
  expect(progress).toEqual([
    { docId: 'book', loadedChunkCount: 1, totalChunkCount: 3 },
    { docId: 'book', loadedChunkCount: 3, totalChunkCount: 3 },
  ])
})

test('queued books are loaded ahead, about thirty chunks at a time', async () => {
  networkDetector.status = NetworkStatus.Online
  const range = (start: number, length: number) => Array.from({ length }, (_, i) => start + i)
  // Books are taken in descending order of their ids: `empty` adds nothing, `c` and `b` give 40
  // chunks, and `a` is left for the next pass.
  await queueLoadForChunksFromManifest('a', makeManifest(...range(100, 5)))
  await queueLoadForChunksFromManifest('b', makeManifest(...range(200, 20)))
  await queueLoadForChunksFromManifest('c', makeManifest(...range(300, 20)))
  await queueLoadForChunksFromManifest('empty', {})
  await loadDocumentChunksInBackground()
  await vi.advanceTimersByTimeAsync(2000)
  expect(requests.map((ids) => ids.length)).toEqual([40])
  await vi.advanceTimersByTimeAsync(4000)
  expect(requests.map((ids) => ids.length)).toEqual([40, 5])
  await vi.advanceTimersByTimeAsync(10_000)
  expect(requests).toHaveLength(2)

  await queueLoadForChunksFromManifest('late', makeManifest(4, 1))
  // The loop keeps running while account work has ended, but it may not load anything. Clearing
  // the cache then drops `late` from the queue, so it isn't loaded after the new beginning either.
  accountWork.end()
  await vi.advanceTimersByTimeAsync(10_000)
  expect(requests).toHaveLength(2)
  await clearCache()
  accountWork.begin()

  // The slow answer keeps the opened book's load waiting across a background pass, which has to
  // stand aside. Later the queue finds chunks 1 and 2 stored and fetches just the picture, which
  // the text load had left out.
  answerTimeMs = 5000
  const opened = { ...makeManifest(1, 2), pic: { id: '3', type: 'IMAGE', filename: '3.png' } }
  void loadAllTextChunksFromManifest(opened as DocumentManifest)
  await queueLoadForChunksFromManifest('opened', opened as DocumentManifest)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(requests.slice(2)).toEqual([['1', '2'], ['3']])
})

/**
 * Fresh modules have an empty `unwrittenDocIds` and no running loop, as after a restart. The
 * network detector is imported again because the new loading module reads the new instance, not
 * the one imported above.
 */
async function startAppAnew() {
  vi.resetModules()
  const { networkDetector } = await import('#/foundations/network/networkDetector')
  networkDetector.status = NetworkStatus.Online
  const loading = await import('#/syncing/background/chunks/documentChunkLoading')
  await loading.loadDocumentChunksInBackground()
}

test('a book for which the device had no room is loaded at the next start', async () => {
  // Each file write fails, so the chunks arrive but don't reach the disk and the book is set
  // aside.
  const writing = vi.spyOn(nodeDevice.files, 'set').mockImplementation(() => {
    throw new Error('No space left on device')
  })
  await queueLoadForChunksFromManifest('book', makeManifest(1, 2))
  await startAppAnew()
  await vi.advanceTimersByTimeAsync(20_000)
  // Several passes fit into 20 s, yet the book was asked for once: it is not tried again during
  // the same run.
  expect(requests).toHaveLength(1)

  writing.mockRestore()
  await startAppAnew()
  await vi.advanceTimersByTimeAsync(20_000)
  expect(requests).toHaveLength(2)
  expect(await listDirectory(CHUNK_DIRECTORY)).toHaveLength(2)
})
