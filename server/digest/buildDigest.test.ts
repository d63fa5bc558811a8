import { afterEach, expect, test, vi } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'

afterEach(() => void vi.useRealTimers())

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
  expect(query.split(' OR ')).toContain('in:shortlist')
})

test('whoever opens the app a little earlier each morning has a new digest each day, with other documents', async () => {
  const client = new TestClient(host.server)
  await client.push([{ op: 'add', path: '/settings/digest', value: { enabled: true } }])
  await client.runJob('generate-first-daily-digest')
  const readDigest = async () => {
    const { sortRules, extraData } = (await client.pull()).filteredViews!['todays-digest']!
    return sortRules![0]!.manualOverride!.slice(extraData!['feedDocsLength'] as number)
  }
  const digests = [await readDigest()]
  const start = Date.now()
  for (const hours of [14, 23.5, 47, 50]) {
    vi.useFakeTimers({ now: start + hours * 3_600_000, toFake: ['Date'] })
    await client.fetch('/ombrel/api/trigger_cloud_syncs/')
    digests.push(await readDigest())
  }
  const [first, sameEvening, second, third, later] = digests
  expect(sameEvening).toEqual(first)
  expect(second).not.toEqual(first)
  expect(third).not.toEqual(second)
  expect(later).toEqual(third)
})
