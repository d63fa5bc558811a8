/*
 * Runs the loading of contents against a stubbed fetch that answers from the shared contents
 * table, and checks what is asked for again, how often, and when that ends. A test changes the
 * table or makes storage fail, then reads requests, the loaded state and the indexed ids. Loading
 * goes on in timers after loadAhead has returned, so outcomes are awaited with vi.waitFor or by
 * moving a fake clock. The device outlives the client, so that a test can close one client and
 * start the next on the same device.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'

/**
 * The first three come back with a status. An unknown one is left out of an answer that succeeds,
 * a lost one makes the request fail, and a silent one leaves it open for good.
 */
type Content = 'ready' | 'refused' | 'pending' | 'unknown' | 'lost' | 'silent'

const STATUS: Partial<Record<Content, string>> = {
  ready: 'success',
  refused: 'fail',
  pending: 'pending',
}

let device: object
let client: TestClient
/** How the server answers for each parsed document. */
let contents: Record<string, Content>
/** The ids that each request named; none in one for the whole list. */
const requests: string[] = []
/** What requests for news named as the time of the last ones. */
const knownUntil: number[] = []

/**
 * Replaces the shared client, so helpers and the cleanup, which read the variable when they run,
 * reach the one started last.
 */
const start = async () => {
  client = await startClient({ address: 'http://127.0.0.1:1', device, sessionId: 'x' })
  return client
}

beforeEach(async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  requests.length = 0
  knownUntil.length = 0
  contents = { 1: 'ready', 2: 'ready' }
  vi.stubGlobal('fetch', async (url: string) => {
    const { searchParams } = new URL(url)
    const named = searchParams.get('filter[id]')
    requests.push(named ?? '')
    // After the first pass nothing is new.
    const isNews = searchParams.has('filter[updated_at][gt]')
    if (isNews) {
      knownUntil.push(Number(searchParams.get('filter[updated_at][gt]')))
    }
    // A request that names ids gets those, one for news gets nothing, and one for the whole list
    // gets all keys of contents.
    const ids = named?.split(',') ?? (isNews ? [] : Object.keys(contents))
    // One lost id fails the whole request, also for ids that could be answered: with 2 lost, a
    // request for 1,2 brings neither.
    if (ids.some((id) => contents[id] === 'lost')) {
      throw new Error('socket closed')
    }
    if (ids.some((id) => contents[id] === 'silent')) {
      return new Promise(() => {})
    }
    const data = ids.flatMap((id) => {
      const status = STATUS[contents[id]!]
      return status ? [{ id, status, html: status === 'success' ? `<p>${id}</p>` : '' }] : []
    })
    return Response.json({ data, meta: { page: {} } })
  })
  device = makeDevice()
  await start()
  // Loading gives up a missing id that no document refers to, so without these two nothing would
  // be asked for again.
  const documents = [1, 2].map((number) => ({
    id: `document-${number}`,
    category: 'article',
    saved_at: 1,
    parsed_doc_id: number,
  }))
  await client.documents.bulkInsert(documents as Document[], { eventName: 'documents-added' })
  return () => client.close()
})

const loadAhead = () => client.background.loadDocumentContentInBackground()
const getIndexedIds = () => client.indexedDocuments.map(({ parsed_doc_id }) => parsed_doc_id)
const whenAllLoaded = () =>
  vi.waitFor(
    async () =>
      expect(await client.background.getLoadedContentState()).toMatchObject({ hasLoadedAll: true }),
    5000,
  )

test.each<Content>(['pending', 'unknown', 'lost'])(
  'a text that is %s at first is asked for until it is there, also by the next start',
  async (problem) => {
    contents[2] = problem
    await loadAhead()
    await client.background.loadDocumentContentByIds(['1', '2'], false)
    // Emptied after the first attempts, so that a 2 seen from here on is a repeat. The ids are
    // joined because 2 may be named together with others.
    requests.length = 0
    await vi.waitFor(() => expect(requests.join()).toContain('2'), 5000)
    expect(await client.background.getLoadedContentState()).toMatchObject({ hasLoadedAll: false })

    await client.close()
    await start()
    expect(await client.background.getLoadedContentState()).toMatchObject({ hasLoadedAll: false })
    await loadAhead()
    contents[2] = 'ready'
    await whenAllLoaded()
    expect(getIndexedIds()).toContain(2)
    expect(await client.background.loadDocumentContentByIds(['2'], false)).toMatchObject({
      2: { html: '<p>2</p>' },
    })
  },
)

test('texts come within a minute after requests that the server never answered', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  onTestFinished(() => void vi.useRealTimers())
  contents[2] = 'silent'
  await loadAhead()
  // Not awaited, as its request gets no answer. Both requests must be out before contents change,
  // or they would be answered after all.
  void client.background.loadDocumentContentByIds(['2'], false)
  await vi.waitFor(() => expect(requests).toEqual(expect.arrayContaining(['', '2'])))
  contents[2] = 'ready'
  await vi.advanceTimersByTimeAsync(60_000)
  await whenAllLoaded()
  expect(getIndexedIds()).toContain(2)
})

test('the server is asked ever less often, and no more for what it has refused or nobody has any more', async () => {
  vi.useFakeTimers({
    toFake: ['setTimeout', 'clearTimeout'],
    shouldAdvanceTime: true,
  })
  onTestFinished(() => void vi.useRealTimers())
  contents = { 1: 'refused', 2: 'pending' }
  await loadAhead()
  await vi.waitFor(() => expect(requests).toContain('2'))
  requests.length = 0
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(new Set(requests)).toEqual(new Set(['2']))
  // Pauses last a second until about ten seconds have been waited, then a tenth of the time waited
  // so far. That makes some 11 + 61 = 72 requests in an hour; a steady second would make 3600.
  expect(requests.length).toBeGreaterThan(20)
  expect(requests.length).toBeLessThan(100)

  await client.documents.deleteByIds(['document-2'], { eventName: 'document-deleted' })
  // By now a pause lasts about six minutes, so this hour holds the run that finds no document for
  // 2 and gives it up. Only the hour after it must be silent.
  await vi.advanceTimersByTimeAsync(3_600_000)
  requests.length = 0
  await vi.advanceTimersByTimeAsync(3_600_000)
  expect(requests).toEqual([])
  await whenAllLoaded()
})

test('a text that the server finishes is news also for a device whose clock runs ahead', async () => {
  const { serverClock } = await import('#/foundations/serverClock')
  const serverTime = Date.now() - 3_600_000
  serverClock.set(serverTime)
  await loadAhead()
  await whenAllLoaded()
  await client.background.lookForMissingContents()
  // Only a request for news adds an entry; the first pass names no time.
  await vi.waitFor(() => expect(knownUntil).toHaveLength(1))
  // The device is an hour ahead, so a time taken from its own clock would be about serverTime +
  // 3,600,000 and fail here.
  expect(knownUntil[0]).toBeLessThan(serverTime + 60_000)
})

test('on a full device no text is fetched for nothing, until there is room', async () => {
  const { CacheManager } = await import('#/database/cache')
  const { DiskFullError } = await import('#/platform/sqlite/errors')
  const writing = vi.spyOn(CacheManager.prototype, 'setItem')
  writing.mockRejectedValue(new DiskFullError('full'))
  await loadAhead()
  await vi.waitFor(() => expect(requests).toEqual(['']))
  await client.background.lookForMissingContents()
  // Real time, long enough for repeats after one and two seconds. Each stops at the check for
  // room, before it fetches.
  await new Promise((resolve) => setTimeout(resolve, 2500))
  expect(requests).toEqual([''])

  // No new call is needed: the repeats that are still scheduled find room and go on.
  writing.mockRestore()
  await whenAllLoaded()
})

test.each([
  ['in the same run', false],
  ['at the next start', true],
])(
  'texts that a full index could not take count as missing, and are indexed %s',
  async (_, isRestarted) => {
    const { CacheManager } = await import('#/database/cache')
    const { DiskFullError } = await import('#/platform/sqlite/errors')
    // Taken before the spy replaces it, so that other keys are still written: texts can be stored
    // while the check for room fails.
    const { setItem } = CacheManager.prototype
    const checkingRoom = vi
      .spyOn(CacheManager.prototype, 'setItem')
      .mockImplementation(async function (this: typeof CacheManager.prototype, key, value) {
        if (key === 'roomCheck') {
          throw new DiskFullError('full')
        }
        await setItem.call(this, key, value)
      })
    const indexing = vi.spyOn(client.indexedDocuments, 'push').mockImplementation(() => {
      throw new DiskFullError('full')
    })
    await loadAhead()
    const getState = () => client.background.getLoadedContentState()
    await vi.waitFor(async () => expect(await getState()).toHaveProperty('hasLoadedAny', true))
    // The failed check for room keeps the repeats from fetching the texts and trying the index
    // again.
    expect(indexing).toHaveBeenCalledTimes(1)
    if (isRestarted) {
      await client.close()
      await start()
    }
    expect(await getState()).toHaveProperty('hasLoadedAll', false)
    indexing.mockRestore()
    checkingRoom.mockRestore()
    await loadAhead()
    await whenAllLoaded()
    // Compared as sets, since neither the order nor a text indexed twice matters here.
    expect(new Set(getIndexedIds())).toEqual(new Set([1, 2]))
  },
)
