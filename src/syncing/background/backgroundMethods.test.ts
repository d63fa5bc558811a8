/*
 * Runs the background methods against a fake `fetch`, a fake state syncer and fake timers, so that
 * polls, retries and requests can be checked to the millisecond. `followPolls` installs the
 * syncer, whose pushes land in the same `addresses` list as the request paths; that shows whether
 * changes are pushed before the server is asked for news. A test replaces `answer` to choose what
 * the server replies from then on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'

// Hoisted above the imports, so that the base address is set before an imported module can read
// it.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://127.0.0.1:1'
})

import { NetworkStatus, networkDetector } from '#/foundations/network/networkDetector'
import { documentsDirectory, writeFileAsText } from '#/platform/files'
import { backgroundMethods } from '#/syncing/background/backgroundMethods'
import { setStateSyncer } from '#/syncing/background/currentSyncer'
import type { StateSyncer } from '#/syncing/background/stateSyncer/StateSyncer'

let answer: () => Response
const addresses: string[] = []

beforeEach(() => {
  addresses.length = 0
  answer = () => Response.json({})
  const fetch = vi.fn(async (url: string) => {
    addresses.push(url.replace('http://127.0.0.1:1', ''))
    return answer()
  })
  vi.stubGlobal('fetch', fetch)
  vi.useFakeTimers()
  networkDetector.status = NetworkStatus.Online
  // Installed also for tests that don't look at polls, so that `triggerCloudSyncs` has a syncer to
  // push through.
  followPolls()
})
afterEach(() => vi.useRealTimers())

/** Gives the times, from now on, at which the syncer is asked to pull; in `late`, for what may take long. */
function followPolls(countUnsent = () => 0, late: number[] = []): number[] {
  // Times count from this call, so it has to come before the poll that is measured.
  const start = Date.now()
  const times: number[] = []
  setStateSyncer({
    pushAllQueuedUpdates: async () => {
      addresses.push('changes')
      return countUnsent()
    },
    syncServerStateForNext: () => times.push(Date.now() - start),
    pullLateNews: () => late.push(Date.now() - start),
  } as unknown as StateSyncer)
  return times
}

// In the offline case the poll tries again every 1500 ms, at 1500, 3000 and 4500. The network is
// back at 4000, so the first pull comes at 4500 and the second at 6000.
test.each([
  ['once', 1, false, 0, [0]],
  ['three times, with a look for news', 3, true, 0, [0, 1500, 3000]],
  ['twice, offline at first', 2, false, 4000, [4500, 6000]],
])('polling %s', async (_name, times, shouldTriggerCloudSyncs, offlineMs, expectedTimes) => {
  const latePulls: number[] = []
  const polls = followPolls(undefined, latePulls)
  if (offlineMs > 0) {
    networkDetector.status = NetworkStatus.Offline
    setTimeout(() => {
      networkDetector.status = NetworkStatus.Online
    }, offlineMs)
  }
  backgroundMethods.pollLatestState(times, shouldTriggerCloudSyncs)
  // Runs well past the last expected pull, so that a surplus one would show up too.
  await vi.advanceTimersByTimeAsync(20_000)
  expect(polls).toEqual(expectedTimes)
  // What is asked for several times may take longer than that.
  expect(latePulls.length > 0).toBe(times > 1)
  // Computed here because it depends on the time zone of the machine that runs the test.
  const offset = new Date().getTimezoneOffset()
  const request = `/ombrel/api/trigger_cloud_syncs/?offset=${offset}`
  expect(addresses).toEqual(shouldTriggerCloudSyncs ? ['changes', request] : [])
})

test('a look for news is repeated until the server has heard it, and what it brings is pulled, also what comes late', async () => {
  const latePulls: number[] = []
  const polls = followPolls(undefined, latePulls)
  answer = () => new Response(null, { status: 503 })
  backgroundMethods.pollLatestState(1, true)
  await vi.advanceTimersByTimeAsync(15_000)
  answer = () => Response.json({})
  await vi.advanceTimersByTimeAsync(60_000)
  // The looks at 0 and 10,000 ms meet the 503 and the one at 20,000 succeeds, which makes three.
  // The first pull belongs to the poll itself, the second to the poll that follows the successful
  // retry.
  expect(addresses.filter((it) => it !== 'changes')).toHaveLength(3)
  expect(polls).toEqual([0, 20_000])
  // Another successful look would add a late pull, so a single entry after ten more minutes shows
  // that success ends the retries.
  await vi.advanceTimersByTimeAsync(600_000)
  expect(latePulls).toEqual([20_000])
})

// A look is put off by 10 seconds while something is unsent. Changes sent after 15 seconds hold
// back the looks at 0 and 10,000 ms, and the one at 20,000 goes out. If they are never sent, six
// are put off, from 0 to 50,000, and the seventh goes out at 60,000. The count lives in the module
// and a successful look resets it, so the next case starts from zero.
test.each([
  ['until they are sent', 15_000, 20_000],
  ['but not for good', Number.POSITIVE_INFINITY, 60_000],
])(
  'a look for news waits for changes that are still unsent, %s',
  async (_, sentAfterMs, lookAt) => {
    const start = Date.now()
    followPolls(() => (Date.now() - start < sentAfterMs ? 1 : 0))
    const looks = () => addresses.filter((it) => it !== 'changes')
    backgroundMethods.pollLatestState(1, true)
    await vi.advanceTimersByTimeAsync(lookAt - 1000)
    expect(looks()).toEqual([])
    await vi.advanceTimersByTimeAsync(60_000)
    expect(looks()).toHaveLength(1)
  },
)

test('typed text cannot change what is asked of the server', async () => {
  await backgroundMethods.getRssSuggestions('cats & dogs#1')
  await backgroundMethods.checkIfNonceExists('a&b=%')
  // Encoded, `&`, `#` and `=` stay part of the value and can't begin another parameter or a
  // fragment.
  expect(addresses).toEqual([
    '/ombrel/api/rss_feed_search?query=cats%20%26%20dogs%231',
    '/ombrel/api/nonce_exists?nonce=a%26b%3D%25',
  ])
})

test('an exported list goes to its importer, whose refusal says why', async () => {
  const file = { name: 'links.csv', mimeType: 'text/csv', uri: `${documentsDirectory}links.csv` }
  await writeFileAsText(file.uri, 'URL,Title')
  await backgroundMethods.uploadInstapaperCSV(file)
  expect(addresses).toEqual(['/ombrel/instapaper_csv/'])
  const { headers, body } = vi.mocked(fetch).mock.calls[0]![1]!
  // `fetch` writes this header itself for form data, with the boundary between the parts; one set
  // by hand would lack that boundary.
  expect(new Headers(headers).has('Content-Type')).toBe(false)
  const part = (body as FormData).get('instapaper_csv_file') as File
  expect([part.name, part.type, await part.text()]).toEqual(['links.csv', 'text/csv', 'URL,Title'])
  answer = () => Response.json({ reason: 'No such columns' }, { status: 400 })
  await expect(backgroundMethods.uploadInstapaperCSV(file)).rejects.toMatchObject({
    response: { status: 400 },
  })
})

test('only a refusal to look for news is no failure', async () => {
  // A 403 resolves, so the look counts as done and no retry is scheduled, whereas the 500 below
  // rejects.
  answer = () => new Response(null, { status: 403 })
  await expect(backgroundMethods.triggerCloudSyncs()).resolves.toBeUndefined()
  answer = () => new Response(null, { status: 500 })
  await expect(backgroundMethods.triggerCloudSyncs()).rejects.toMatchObject({
    response: { status: 500 },
  })
  // Not in the range of refused requests, yet no answer either.
  const json = async () => ({ reason: 'Too busy' })
  // A plain object is used because the `Response` constructor throws a RangeError for a status
  // outside 200 to 599.
  answer = () =>
    ({ ok: false, status: 600, url: '/x', headers: new Headers(), json }) as unknown as Response
  await expect(backgroundMethods.getUserFeedSuggestions()).rejects.toThrow(
    '600 for /x Reason: Too busy',
  )
})
