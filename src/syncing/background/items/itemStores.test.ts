/*
 * Checks loading by ids, passes through the whole list, failures and clearing for
 * `CacheBackedStore` and `ItemFetcher`, with `fetch` stubbed and the device cache emptied before
 * each test. The stub records each request's parameters in `queries` and asks the replaceable
 * `answer` what to send back, so a test scripts the server by assigning `answer` before it loads.
 * Stores share one name and so one storage: opening another store stands for a restart of the app,
 * with what was kept still there but nothing in memory. The last test covers named `FastCache`
 * instances instead.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'

// Imports are evaluated before the rest of a module, so a plain assignment would come after the
// modules below have loaded.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://127.0.0.1:1'
})

import { Cache, CacheManager } from '#/database/cache'
import { DiskFullError } from '#/platform/sqlite/errors'
import { FastCache } from '#/syncing/background/chunks/FastCacheInstance'
import { CacheBackedStore } from '#/syncing/background/items/CacheBackedStore'
import { ItemFetcher } from '#/syncing/background/items/ItemFetcher'

interface Item {
  id: string
  text?: string
}

/**
 * `next` becomes the cursor of the following page; without it the pass ends. An `Error` makes
 * `fetch` itself reject, as a lost connection does.
 */
type Answer = { data: Item[]; next?: string; errors?: string[] } | Error

/** The queries that were asked, and what the server answers to each. */
const queries: Record<string, string>[] = []
let answer: (query: Record<string, string>) => Answer | Promise<Answer>

/**
 * Fits requests by ids; tests that page through the list set an answer of their own.
 */
const answerWithAllIds = (query: Record<string, string>): Answer => ({
  data: (query['filter[id]'] ?? '').split(',').map((id) => ({ id })),
})

beforeEach(async () => {
  queries.length = 0
  answer = answerWithAllIds
  await Cache.clear()
  vi.stubGlobal('fetch', async (url: string) => {
    const query = Object.fromEntries(new URL(url).searchParams)
    // Recorded before the answer is awaited, so a test can tell that a request is under way while
    // its answer is held back.
    queries.push(query)
    const result = await answer(query)
    if (result instanceof Error) {
      throw result
    }
    return Response.json({
      data: result.data,
      meta: { page: { next_cursor: result.next } },
      errors: result.errors ?? [],
    })
  })
})

const options = { name: 'things', endpointPath: '/things/' }

function openStore() {
  const store = new CacheBackedStore<Item>(options)
  const events: [string, { items?: Item[]; missingIds?: string[] }][] = []
  store.onAny((name, payload) => events.push([String(name), payload]))
  return { store, events }
}

test('what is cached is not asked for; what the server does not have is reported', async () => {
  const { store, events } = openStore()
  answer = () => ({ data: [{ id: 'a' }] })
  expect(await store.loadByIds(['a', 'b'])).toEqual({ a: { id: 'a' } })
  expect(events).toEqual([
    ['items-received-from-server', { items: [{ id: 'a' }] }],
    ['items-received-by-id', { items: [{ id: 'a' }], missingIds: ['b'] }],
  ])

  // Emptied in place, because the listener goes on pushing into this same array.
  events.length = 0
  await store.loadByIds(['a'])
  expect(events).toEqual([['items-received-by-id', { items: [{ id: 'a' }], missingIds: [] }]])
  expect(queries).toHaveLength(1)

  answer = () => ({ data: [{ id: 'a', text: 'new' }] })
  // Bypassing the cache still writes to it: the load after this one finds the new text there.
  await store.loadByIds(['a'], true)
  expect(await store.loadByIds(['a'])).toEqual({ a: { id: 'a', text: 'new' } })
})

test('on a full device, what is asked for comes from the server each time', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(CacheManager.prototype, 'getItems').mockRejectedValueOnce(new DiskFullError('full'))
  vi.spyOn(CacheManager.prototype, 'setItem').mockRejectedValue(new DiskFullError('full'))
  const { store, events } = openStore()
  for (let time = 1; time <= 2; time++) {
    expect(await store.loadByIds(['a'])).toEqual({ a: { id: 'a' } })
    expect(events).toHaveLength(2 * time)
  }
  // One failed read in the first round, and one failed write in each of the two rounds.
  expect(logged).toHaveBeenCalledTimes(3)
})

// The order of ids makes no difference, as the fetcher sorts them into the key `a,b`. The second
// load's page callback isn't called, so its items come from the shared promise.
test('two loads of the same items share one request, and both get the items', async () => {
  const { store } = openStore()
  const [first, second] = await Promise.all([
    store.loadByIds(['b', 'a']),
    store.loadByIds(['a', 'b']),
  ])
  expect(queries).toHaveLength(1)
  expect(second).toEqual(first)
  expect(Object.keys(second).sort()).toEqual(['a', 'b'])
})

test('a long list of ids is split, so that addresses stay short', async () => {
  // Each id has 12 characters and each further one adds 15 with its encoded comma. A batch thus
  // ends at 233 ids, 3492 characters, and the other 167 go into a second. The zeros make the order
  // of text that of numbers.
  const ids = Array.from({ length: 400 }, (_, index) => `item-${String(index).padStart(7, '0')}`)
  const items = await new ItemFetcher<Item>(options).fetchItemsById({
    idsToFetch: ids,
    onItemPageReceived: () => {},
  })
  expect(items.map(({ id }) => id).sort()).toEqual(ids)
  expect(queries.length).toBeGreaterThan(1)
  // The batch begun last is fetched first.
  expect(queries[0]!['filter[id]']).toContain(ids.at(-1))
  for (const query of queries) {
    expect(encodeURIComponent(query['filter[id]']!).length).toBeLessThan(3600)
  }
})

test.each<[string, Answer, string]>([
  [
    'errors in the answer',
    { data: [{ id: 'a' }], errors: ['gone'] },
    'received some errors: ["gone"]',
  ],
  ['a lost connection', new Error('socket closed'), 'socket closed'],
])('%s: the fetch fails, the store has nothing', async (_name, result, message) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  answer = () => result
  const fetching = new ItemFetcher<Item>(options).fetchItemsById({
    idsToFetch: ['a'],
    onItemPageReceived: () => {},
  })
  await expect(fetching).rejects.toThrow(message)
  // The store logs the failure and answers with what it has, here nothing. Item `a` came beside
  // the errors, but the fetcher throws before it hands on such a page.
  expect(await openStore().store.loadByIds(['a'])).toEqual({})
})

test('on a slow line an answer that has begun may take minutes', async () => {
  // Just the timers are faked; `performance.now`, which measures durations, stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const body = new ReadableStream({
    async pull(controller) {
      // The response itself is there at once, so the reading limit of 600,000 ms applies, and the
      // body takes half of that.
      await new Promise((resolve) => setTimeout(resolve, 300_000))
      controller.enqueue(new TextEncoder().encode('{"data":[{"id":"a"}],"meta":{"page":{}}}'))
      controller.close()
    },
  })
  vi.stubGlobal('fetch', async () => new Response(body))
  // A failure becomes a string, so it shows up in the comparison below instead of as an unhandled
  // rejection while the timers advance.
  const page = new ItemFetcher<Item>(options).fetchPage({ ids: ['a'] }).catch(String)
  await vi.advanceTimersByTimeAsync(300_000)
  expect(await page).toMatchObject({ data: [{ id: 'a' }] })
})

test('a pass through the whole list goes on where it broke off; the next asks for news', async () => {
  const clock = vi.spyOn(Date, 'now').mockReturnValue(1000)
  const pages: Record<string, Answer> = {
    start: { data: [{ id: 'a' }], next: 'second' },
    second: new Error('socket closed'),
  }
  answer = (query) => pages[query['page[cursor]'] ?? 'start']!
  await expect(openStore().store.loadAll()).rejects.toThrow('socket closed')

  clock.mockReturnValue(2000)
  pages.second = { data: [{ id: 'b' }] }
  const { store } = openStore()
  await store.loadAll()
  expect(store.hasLoadedAll).toBe(true)
  // Resumed from the kept cursor. The pass still counts as begun at 1000, not 2000, since its
  // first page may lack what changed in between.
  expect(queries.at(-1)).toEqual({ 'page[cursor]': 'second' })

  // What changed since the first start is asked for, also after a second interruption.
  clock.mockReturnValue(3000)
  pages.start = { data: [], next: 'second' }
  pages.second = new Error('socket closed')
  await expect(openStore().store.loadAll()).rejects.toThrow('socket closed')
  expect(queries.at(-2)).toEqual({ 'filter[updated_at][gt]': '1000' })
  clock.mockReturnValue(4000)
  pages.second = { data: [] }
  await openStore().store.loadAll()
  pages.start = { data: [] }
  await openStore().store.loadAll()
  // The pass for changes began at 3000 and was finished at 4000; its beginning is what counts.
  expect(queries.at(-1)).toEqual({ 'filter[updated_at][gt]': '3000' })
})

// The pass rejects once it notices the clearing, hence the `catch`; the load by ids skips the
// writing and still hands its items on.
test.each<[string, (store: CacheBackedStore<Item>) => Promise<unknown>]>([
  ['a pass through the whole list', (store) => store.loadAll().catch(() => {})],
  ['a load by ids', (store) => store.loadByIds(['a', 'b'])],
])('%s leaves nothing in a store that is cleared meanwhile', async (_name, load) => {
  const { store } = openStore()
  let sendAnswer = () => {}
  answer = () =>
    new Promise((resolve) => {
      sendAnswer = () => resolve({ data: [{ id: 'a' }, { id: 'b' }] })
    })
  const loading = load(store)
  // The clearing has to fall between request and answer. By then `sendAnswer` is set, too, as the
  // stub calls `answer` right after recording the query.
  await vi.waitUntil(() => queries.length > 0)
  await store.clearCache()
  sendAnswer()
  await loading
  expect(await Cache.keys()).toEqual([])
})

test('a named cache keeps its values apart from those of others', async () => {
  const [queue, other] = ['queue', 'other'].map((name) => FastCache.createInstance({ name }))
  await queue!.setItem('a', { count: 0 })
  await queue!.setItem('b', null)
  // A stored `null` is given back, while an absent key is left out, even one like `constructor`
  // that plain objects inherit.
  expect(await queue!.getItems(['a', 'b', 'constructor'])).toEqual({ a: { count: 0 }, b: null })
  await queue!.removeItem('a')
  expect([await queue!.keys(), await other!.keys()]).toEqual([['b'], []])
})
