/*
 * Runs the digest against a test server and reads the result as an app would, by pulling the state
 * and looking at the view `todays-digest`. The ids in the `manualOverride` of its first sort rule
 * are the digest: feed posts first, then library, then shortlist. Tests arrange documents through
 * pushes or the server's controls, have a digest made by a job, a sync request or a control, and
 * then pull again. Those about days move a faked clock forward.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'

// A faked date would otherwise stay for the next test, whose digest would then be made on the
// wrong day.
afterEach(() => void vi.useRealTimers())

const HOUR_MS = 3_600_000
const DAY_MS = 24 * HOUR_MS

const host = provideTestServer({ library: 'sample' })

test("the digest's view finds what the digest takes from the shortlist", async () => {
  const client = new TestClient(host.server)
  const { documents } = await client.pull()
  const id = Object.values(documents).find((it) => it.triage_status === 'later')!.id
  const path = `/documents/${id}/triage_status`
  await client.push([{ op: 'replace', path, value: 'shortlist' }])
  await client.runJob('generate-first-daily-digest')
  const { query, sortRules } = (await client.pull()).filteredViews!['todays-digest']!
  expect(sortRules?.[0]?.manualOverride).toContain(id)
  // Split at its operators, so that the term has to stand there as a whole and not as a piece of a
  // longer one.
  expect(query.split(' OR ')).toContain('in:shortlist')
})

test('a post that somebody has put on the shortlist by a tag stands in the digest once', async () => {
  const client = new TestClient(host.server)
  const { documents } = await client.pull()
  const posts = Object.values(documents).filter((it) => it.triage_status === 'feed')
  // The digest takes only the first five unseen posts by `saved_at`, so the newest is sure to be
  // among them.
  const newest = posts.sort((a, b) => b.saved_at! - a.saved_at!)[0]!
  // The post stays in the feed and also gets the tag, which makes it a candidate for two parts of
  // the digest. An opened post would not be taken as a feed item, hence the cleared
  // `firstOpenedAt`.
  host.server.controls.changeDocument(host.server.account.email, newest.id, {
    tags: { shortlist: { name: 'shortlist', type: 'manual', created: Date.now() } },
    firstOpenedAt: undefined,
  })
  await client.runJob('generate-first-daily-digest')
  const { sortRules } = (await client.pull()).filteredViews!['todays-digest']!
  expect(sortRules![0]!.manualOverride!.filter((id) => id === newest.id)).toHaveLength(1)
})

test('each day has its digest, with other documents, however late at night somebody looks', async () => {
  const client = new TestClient(host.server)
  // Eight o'clock UTC tomorrow. At offset 0 a digest made then ends at the next 4:00, twenty hours
  // later.
  const atEight = (Math.floor(Date.now() / DAY_MS) + 1) * DAY_MS + 8 * HOUR_MS
  // Only the date is faked. Timers stay real, so requests to the server can still finish.
  const setTime = (hours: number) =>
    vi.useFakeTimers({ now: atEight + hours * HOUR_MS, toFake: ['Date'] })
  setTime(0)
  await client.push([{ op: 'add', path: '/settings/digest', value: { enabled: true } }])
  await client.runJob('generate-first-daily-digest')
  const readDigest = async () => {
    const { sortRules, extraData } = (await client.pull()).filteredViews!['todays-digest']!
    // Unopened feed posts come again the next day, so they are cut off and only the parts that
    // move on are compared.
    return sortRules![0]!.manualOverride!.slice(extraData!['feedDocsLength'] as number)
  }
  const digests = [await readDigest()]
  // Counted from eight: 14 is 22:00 on the same day, 23.5 is 7:30 on the next and past the end at
  // 4:00, 41.2 is 1:12 at night and still before the following end, 47 is 7:00 and after it, 60 is
  // that evening, and 71 is the fourth morning.
  for (const hours of [14, 23.5, 41.2, 47, 60, 71]) {
    setTime(hours)
    await client.fetch('/ombrel/api/trigger_cloud_syncs/?offset=0')
    digests.push(await readDigest())
  }
  const [first, sameEvening, second, sameNight, third, stillThird, fourth] = digests
  expect([sameEvening, sameNight, stillThird]).toEqual([first, second, third])
  expect(second).not.toEqual(first)
  expect(third).not.toEqual(second)
  expect(fourth).not.toEqual(third)
})

test('half of what a digest takes from a list is new there', async () => {
  const client = new TestClient(host.server)
  const { email } = host.server.account
  await client.push([{ op: 'add', path: '/settings/digest', value: { enabled: true } }])
  await client.runJob('generate-first-daily-digest')
  const { documents } = await client.pull()
  const later = Object.values(documents).find((it) => it.triage_status === 'later')!
  for (const id of ['one', 'two', 'three']) {
    // All three are newer than the digest, but only half of the four library places go to new
    // documents. The others continue below the last one taken, so the third copy stays out while
    // the list is long enough.
    host.server.controls.changeDocument(email, id, { ...later, saved_at: Date.now() + 60_000 })
  }
  // One that is made in the last hour of a day lasts until the end of the next.
  vi.useFakeTimers({ now: Date.now() + DAY_MS + HOUR_MS, toFake: ['Date'] })
  // West of Greenwich, the day begins later.
  await client.fetch('/ombrel/api/trigger_cloud_syncs/?offset=300')
  const { sortRules, expires_at } = (await client.pull()).filteredViews!['todays-digest']!
  const ids = sortRules![0]!.manualOverride!
  expect(ids.filter((id) => ['one', 'two', 'three'].includes(id))).toHaveLength(2)
  // 4:00 plus 300 minutes is 9:00 UTC. The whole number also shows that no extra millisecond was
  // added.
  expect((expires_at! / HOUR_MS) % 24).toBe(9)
})

test('each document gets its turn, though those from last time are archived or deleted', async () => {
  const client = new TestClient(host.server)
  const { email } = host.server.account
  const { documents } = await client.pull()
  const now = Date.now()
  const setTime = (days: number) => vi.useFakeTimers({ now: now + days * DAY_MS, toFake: ['Date'] })
  const save = (id: string, saved_at: number) =>
    host.server.controls.changeDocument(email, id, { triage_status: 'later', saved_at })
  // With the sample documents archived, feed posts too, just the ones saved below can fill the
  // digest.
  for (const id of Object.keys(documents)) {
    host.server.controls.changeDocument(email, id, { triage_status: 'archive' })
  }
  const old = Array.from({ length: 12 }, (_, index) => `old ${index}`)
  // Falling dates put them in the order of their numbers, behind whatever is saved later.
  old.forEach((id, index) => void save(id, 1_000_000 - index))

  const seen = new Set<string>()
  const ends = new Set<number | undefined>()
  for (let day = 1; day <= 8; day++) {
    // On each second day for the second time, as for somebody who switches it off and on.
    setTime(Math.ceil(day / 2))
    save(`new ${day}`, Date.now() - 1)
    save(`also new ${day}`, Date.now() - 1)
    host.server.controls.renewDigest(email)
    const { sortRules, expires_at } = (await client.pull()).filteredViews!['todays-digest']!
    ends.add(expires_at)
    for (const [index, id] of sortRules![0]!.manualOverride!.entries()) {
      seen.add(id)
      if (old.includes(id)) {
        // Takes away what was just shown, including the last one taken, from which the next digest
        // has to find its place.
        const end = index % 2 ? { triage_status: 'archive' } : { deleted_at: Date.now() }
        host.server.controls.changeDocument(email, id, end as never)
      }
    }
  }
  // At most two of four places go to new documents, so eight digests have at least sixteen for the
  // twelve old ones.
  expect(old.filter((id) => !seen.has(id))).toEqual([])
  // Two digests of one day would share their end, so the second gets one a millisecond later.
  expect(ends.size).toBe(8)
})

test('a story that two feeds have brought stands in the digest once, until one of them is seen', async () => {
  const client = new TestClient(host.server)
  const { email } = host.server.account
  const ids = ['of-one-feed', 'of-another']
  const countIn = async () => {
    // Without the old view nothing is left of when the last digest was made or where it ended, so
    // each count starts afresh.
    await client.push([{ op: 'remove', path: '/filteredViews/todays-digest' }])
    await client.runJob('generate-first-daily-digest')
    const { sortRules } = (await client.pull()).filteredViews!['todays-digest']!
    return sortRules![0]!.manualOverride!.filter((id) => ids.includes(id)).length
  }
  for (const id of ids) {
    // The date lies far in the future, which puts both posts ahead of the others and within the
    // five that are taken.
    host.server.controls.changeDocument(email, id, {
      ...{ category: 'rss', triage_status: 'feed', saved_at: 4e12 },
      url: 'https://paper.example/story',
    })
  }
  expect(await countIn()).toBe(1)
  host.server.controls.changeDocument(email, ids[0]!, { firstOpenedAt: Date.now() })
  // Opening one marks the address as seen, which drops the unopened twin as well.
  expect(await countIn()).toBe(0)
})
