/*
 * Orders faults on a running test server and checks what a client then gets. A fault is ordered
 * through the controls first and met by the requests or jobs that follow. The last test steers the
 * server over HTTP, as another process would.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { provideTestServer, TestClient } from '../testClient'
import type { Fault } from './testControls'

const host = provideTestServer({ testControls: true })
const STATE = '/ombrel/api/state/'
// A fault for POST that only GETs follow is not used up, and one with "always" stays, so either
// would outlast its test.
afterEach(() => host.server.controls.clearFaults())

/** What four requests get: a status, or "dropped". */
const outcomes: [name: string, fault: Fault, expected: (number | string)[]][] = [
  ['one answer', { path: STATE, status: 503 }, [503, 200, 200, 200]],
  ['answers after some', { path: STATE, skip: 1, times: 2, status: 401 }, [200, 401, 401, 200]],
  ['all', { path: STATE, times: 'always', dropConnection: 'before' }, Array(4).fill('dropped')],
  [
    'a status that no framework sends',
    { path: STATE, status: 600, body: 'text' },
    [600, 200, 200, 200],
  ],
  ['another call', { path: STATE, method: 'POST', status: 500 }, [200, 200, 200, 200]],
]

test.each(outcomes)('a fault can hit %s', async (_, fault, expected) => {
  const client = new TestClient(host.server)
  // The controls count down on a copy, so the table stays as it is. With skip 1 and times 2 the
  // first request passes, the next two get 401, and then the fault is gone.
  host.server.controls.orderFault(fault)
  const seen: (number | string)[] = []
  for (let request = 0; request < expected.length; request += 1) {
    seen.push(
      await client.fetch(STATE).then(
        ({ status }) => status,
        () => 'dropped',
      ),
    )
  }
  expect(seen).toEqual(expected)
})

test('the true answer can be changed, and large pushes refused', async () => {
  const client = new TestClient(host.server)
  const { controls } = host.server
  controls.orderFault({
    path: STATE,
    change: [{ op: 'replace', path: '/rssFoldersAndItems', value: {} }],
  })
  expect(await (await client.fetch(STATE)).json()).toMatchObject({
    rssFoldersAndItems: {},
    documents: {},
  })

  // Two events are more than one and are refused; a single one passes. The log still holds 2 + 1,
  // as events are logged before a fault is chosen.
  controls.orderFault({ path: `${STATE}update/`, moreEventsThan: 1, times: 'always', status: 413 })
  expect((await client.push([], [])).status).toBe(413)
  expect((await client.push([])).status).toBe(200)
  expect(controls.events()).toHaveLength(3)
})

test('a job can fail, or never end', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const client = new TestClient(host.server)
  const type = 'generate-first-daily-digest'
  for (const [outcome, status] of [
    ['failure', 'failure'],
    ['never', 'started'],
  ] as const) {
    // Each fault is used up by one job, and neither lets the work begin, so no view exists until
    // the third run.
    host.server.controls.orderJobFault({ type, delayMs: 5, outcome })
    await expect(client.runJob(type)).rejects.toThrow(`ended as ${status}`)
  }
  expect((await client.pull()).filteredViews).toBeUndefined()
  await client.runJob(type)
  expect((await client.pull()).filteredViews).toHaveProperty('todays-digest')
})

test('a reset brings the first state back, also for tests in another process', async () => {
  const order = (name: string, ...args: unknown[]) =>
    fetch(`${host.server.address}/test-controls/${name}`, {
      method: 'POST',
      body: JSON.stringify(args),
    })
  await new TestClient(host.server).push([{ op: 'add', path: '/experience', value: 5 }])
  expect((await order('reset')).status).toBe(200)
  // The reset ended earlier sessions, so the state is read with a new one.
  const sessionId = await (await order('signIn', host.server.account.email)).json()
  const state = await fetch(host.server.address + STATE, {
    headers: { mobilesession: sessionId as string },
  })
  expect(await state.json()).not.toHaveProperty('experience')
})
