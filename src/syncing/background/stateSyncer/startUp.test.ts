/*
 * Checks how an app starts when the first download, the profile or the database fails. The tests
 * call `client.setUp()` for the bare download, or `setUpStateTree()` where the alerts shown to the
 * user and their buttons matter. Faults are ordered between `start` and the set-up, because the
 * set-up makes the requests they should hit. Reusing a `device` shows what a later start makes of
 * what an earlier one left behind.
 */
import { expect, test, vi } from 'vitest'
import { makeDevice, type TestClient, type TestDevice } from '#/syncing/testClient.node'
import {
  email,
  pinView,
  readLibrary,
  readServerLibrary,
  server,
  setUpDevices,
  signIn,
  start,
} from '#/syncing/testDevices.node'

setUpDevices()

const STATE = { path: '/ombrel/api/state/' }

/** The pauses between two tries take no time. */
function hurry({ surroundings }: TestClient): void {
  // Kept before it is replaced, or the new function would call itself. Waits under a second still
  // take their time; a pause of 5000 ms, say, is over at once.
  const { wait } = surroundings
  surroundings.wait = (ms) => (ms < 1000 ? wait(ms) : Promise.resolve())
}

test('a first download outlasts a gap in the connection, and keeps what has come', async () => {
  const client = await start()
  hurry(client)
  server.controls.orderFault({ ...STATE, status: 503 })
  // Lets two requests by first, so that the connection breaks when the download is already under
  // way.
  server.controls.orderFault({ ...STATE, skip: 2, dropConnection: 'during', times: 4 })
  server.controls.orderFault({ ...STATE, status: 429 })
  await client.setUp()
  // A page that was fetched again must not be indexed twice, which would give more than 250.
  expect(client.indexedDocuments).toHaveLength(250)
  expect(await client.documents.countAll()).toBe(250)
})

test('a first page comes over a slow line that breaks off, but nobody waits long for a silent server', async () => {
  const client = await start()
  hurry(client)
  server.controls.setPageSize(1000)
  const { surroundings } = client
  const { requestWithAuth } = surroundings
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], shouldAdvanceTime: true })
  // A minute of silence and then a failure: the set-up must give up after this one request instead
  // of making the user wait through more.
  const ask = vi.fn<typeof requestWithAuth>(async () => {
    await vi.advanceTimersByTimeAsync(60_000)
    throw new TypeError('Failed to fetch')
  })
  surroundings.requestWithAuth = ask
  await expect(client.setUp()).rejects.toThrow('Failed to fetch')
  expect(ask).toHaveBeenCalledTimes(1)

  // The new behaviour keeps the call count, which already stands at 1. The body of call 2
  // therefore breaks off, and call 3 delivers the page.
  ask.mockImplementation(async (...request) => {
    await vi.advanceTimersByTimeAsync(100_000)
    const response = await requestWithAuth(...request)
    const page = await response.json()
    response.json = async () => {
      // With the 100 seconds before the answer began, a request takes 200. That exceeds the usual
      // limit of 120 seconds, so beginning and reading must each be given their own time.
      await vi.advanceTimersByTimeAsync(100_000)
      return ask.mock.calls.length > 2 ? page : Promise.reject(new TypeError('Failed to fetch'))
    }
    return response
  })
  await client.setUp()
  // Hands the timers back and keeps only the date faked, so that the database is read in real
  // time.
  vi.useFakeTimers({ toFake: ['Date'] })
  expect(await client.documents.countAll()).toBe(250)
})

test('a first download that broke off starts afresh', async () => {
  const device = makeDevice()
  const client = await start(device)
  hurry(client)
  server.controls.orderFault({ ...STATE, skip: 2, status: 500, times: 'always' })
  await expect(client.setUp()).rejects.toThrow('500')
  // Two documents that had already arrived. One is deleted and one changed on the server before
  // the restart, so keeping the old copies would show in the comparison.
  const [staleId, changedId] = (await client.documents.findAllIds()) as [string, string]
  server.controls.clearFaults()
  server.controls.changeDocument(email, staleId, { deleted_at: Date.now() })
  server.controls.changeDocument(email, changedId, { title: 'Changed meanwhile' })

  const restarted = await signIn(device)
  server.controls.setPageSize(1000)
  expect(await readLibrary(restarted)).toEqual(await readServerLibrary())
  // They would take the room of the new ones.
  expect(await restarted.documents.findDeletedIds()).toEqual([])
})

test('a first start that fails can be tried again, and then counts from the beginning', async () => {
  const client = await start()
  hurry(client)
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  server.controls.orderFault({ ...STATE, skip: 2, status: 500, times: 'always' })
  // Resolves although the download fails: the failure is shown as an alert.
  await setUpStateTree()
  server.controls.clearFaults()
  const alert = client.shownAlerts.pop()
  expect(alert?.title).toBe("Your library couldn't be loaded")
  // Some documents have been counted already. If the second try added to them, the count would end
  // above 250.
  expect(client.state.persistentStateNumberOfDocumentsAdded).toBeGreaterThan(0)

  alert?.buttons.find(({ text }) => text === 'Try again')?.onPress?.()
  await vi.waitUntil(() => client.state.persistentStateLoaded, { timeout: 5000 })
  expect(client.state.persistentStateNumberOfDocumentsAdded).toBe(250)
  expect(await client.documents.countAll()).toBe(250)
})

test('a profile that could not be had at the start comes later', async () => {
  const client = await start()
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout'], shouldAdvanceTime: true })
  server.controls.orderFault({ path: '/ombrel/api/profile_details/', status: 500 })
  await setUpStateTree()
  // Each round moves the clock on by ten seconds, so the test needn't know when the profile is
  // asked for again.
  await vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(10_000)
    expect(client.state.client.profile).toMatchObject({ email })
  })
  vi.useFakeTimers({ toFake: ['Date'] })
})

const failToStart = (breakClient: (client: TestClient) => void) => async (device: TestDevice) => {
  const client = await start(device)
  const { setUpStateTree } = await import('#/syncing/foreground/startUp/setUpStateTree')
  // Called after the start, when there is a client to break, and before the set-up that runs into
  // it.
  breakClient(client)
  await setUpStateTree()
  const [button] = client.shownAlerts.pop()!.buttons
  expect(button?.text).toBe('Apply upgrade and restart')
  // Pressing the button rejects in the tests, as there is no app to restart. The rejection is
  // passed on, and the test takes it as proof that the restart was reached.
  await button?.onPress?.()
}

async function findUnfitDatabase(device: TestDevice): Promise<void> {
  const path = '#/database/schemas/defineSchema'
  const defineSchema = () => Promise.reject(Object.assign(new Error('schema'), { code: 'DB6' }))
  // Affects only later imports, and replaces one export while keeping the others. It is undone
  // even when the start rejects, so that the next start gets the real schema.
  vi.doMock(path, async (importOriginal) => ({
    ...(await importOriginal<object>()),
    defineSchema,
  }))
  await start(device).finally(() => vi.doUnmock(path))
}

test.each([
  [
    'for no known reason',
    failToStart(({ syncer }) => {
      vi.spyOn(syncer, 'setUpInitialState').mockRejectedValue(new Error('a fault of ours'))
    }),
  ],
  [
    'because of its database',
    failToStart(({ database }) => {
      const error = Object.assign(new Error(), { reason: 'the form changed' })
      vi.spyOn(database, 'initialize').mockRejectedValue(error)
    }),
  ],
  ['with a database that cannot be made to fit', findUnfitDatabase],
])('a start that fails %s loads all anew, and keeps what was not sent', async (_kind, fail) => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.background.getAndSetProfileData()
  // Offline before the pin, so that the device holds the only copy when the start fails.
  client.goOffline()
  await pinView(client, 'unsent')
  await client.close()

  await expect(fail(device)).rejects.toThrow('no app that could start anew')

  const again = await signIn(device)
  await again.background.getAndSetProfileData()
  await again.sync()
  // The pin can have come only from what the device kept through the failed start.
  expect(server.controls.readState(email).home).toEqual({ views: ['unsent'] })
})
