import { expect, test } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'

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
