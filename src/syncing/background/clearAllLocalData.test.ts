/*
 * Checks what becomes of changes, downloaded data and running work when an account's data is
 * removed from a device. The usual path is to sign in on a device, make changes that are not sent,
 * clear the session id and then the local data, and sign in again on the same device to compare
 * the server with the client. Changes have to wait for their own account and must not reach
 * another one. Further tests cover devices without room, work that is still running as the data
 * goes, and the questions put to the person before anything is given up.
 */
import { keyBy } from 'lodash-es'
import { describe, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import { DiskFullError } from '#/platform/sqlite/errors'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'
import { makeDevice, type TestClient, type TestDevice } from '#/syncing/testClient.node'
import {
  add,
  edit,
  email,
  makeDocument,
  markText,
  PUSH,
  pinView,
  readServerLibrary,
  remove,
  removeHighlight,
  server,
  setUpDevices,
  shareThreeHighlights,
  signIn,
  start,
  syncInTurn,
  writeNote,
} from '#/syncing/testDevices.node'

setUpDevices()

// The change has to be kept in each state a device can be in at the sign-out: with the database at
// hand, with its instance destroyed, and before the profile has been fetched.
test.each(['database in use', 'database no longer readable', 'profile never come'])(
  'changes of a session that has ended wait for their account, %s',
  async (condition) => {
    const device = makeDevice()
    const client = await signIn(device)
    if (condition !== 'profile never come') {
      await client.background.getAndSetProfileData()
    }
    await pinView(client, 'unsent')
    // The refused push leaves the view unsent and brings up the alert whose first button logs the
    // person out.
    server.controls.orderFault({ ...PUSH, status: 401 })
    await client.sync(1)
    expect(client.shownAlerts[0]?.message).toContain('not logged in to the correct account')
    client.shownAlerts[0]?.buttons[0]?.onPress?.()
    expect(client.onLoggedOut).toHaveBeenCalledTimes(1)
    await client.sessionIdStore.clear()
    if (condition === 'database no longer readable') {
      // Happens before the clearing, so the change has to be kept without this database instance.
      await client.database.destroyInstance()
    }
    await client.background.clearAllLocalData(false)

    // From here on the log shows just what happens under the second account.
    server.controls.clearLogs()
    const signUp = await fetch(`${server.address}/api/mobile_signup/`, {
      method: 'POST',
      body: new URLSearchParams({
        first_name: 'Eve',
        email: 'eve@ombrel.example',
        password1: 'other-reading-corner',
      }),
    })
    const { sessionid } = await signUp.json()
    const other = await start(device, sessionid)
    await other.setUp()
    await other.background.getAndSetProfileData()
    await other.sync()
    // The second account's sync sent nothing, so the waiting change was not taken for its own.
    expect(server.controls.events()).toEqual([])
    await other.sessionIdStore.clear()
    await other.background.clearAllLocalData(false)

    const again = await signIn(device)
    await again.background.getAndSetProfileData()
    await again.sync()
    // Back under the first account the change reaches the server, and the client shows it too.
    expect(server.controls.readState(email).home).toEqual({ views: ['unsent'] })
    expect(again.persistent.home).toEqual({ views: ['unsent'] })
  },
)

test('news that break off as the account ends are no fault', async () => {
  const { surroundings, syncer } = await signIn()
  const { accountWork } = await import('#/foundations/accountWork')
  // Ends the account's work at the moment the answer arrives, so the pull finds the account gone
  // when it wants to go on.
  surroundings.requestWithAuth = async () => {
    accountWork.end()
    return new Response('')
  }
  const news = syncer.puller.pullLatestStateFromCloud(true)
  await expect(news).rejects.toThrow("The account's data has been removed")
})

test('changes that were never sent do not come back to an account whose library was erased since', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.background.getAndSetProfileData()
  const [id] = (await client.documents.findAllIds()) as [string]
  // An added highlight, a deletion and its undoing leave several kinds of unsent changes, which
  // could bring the document back if they were sent later.
  await add(client, markText(id, 'highlight'))
  await remove(client, [id])
  await client.undo.undoDocumentAction(client.lastEvent()!, 'tap')
  // Erases the library on the server while the device still holds its changes. The next sync then
  // ends in the alert about the wrong account.
  await fetch(`${server.address}/ombrel/delete_account`, {
    method: 'POST',
    headers: { MOBILESESSION: server.controls.signIn(email) },
  })
  await client.sync(1)
  expect(client.shownAlerts[0]?.message).toContain('not logged in to the correct account')
  await client.sessionIdStore.clear()
  await client.background.clearAllLocalData(false)

  const again = await signIn(device)
  await again.background.getAndSetProfileData()
  await again.sync()
  // The same person signs in again, but the old changes are not replayed into the emptied library.
  expect((await readServerLibrary()).documents).toEqual({})
  await add(again, makeDocument('new'))
  await again.sync()
  // Changes made after the new sign-in are still sent, and they arrive alone.
  expect(Object.keys((await readServerLibrary()).documents)).toEqual(['new'])
})

// Each pair below holds the end of a test's title and a function that makes the phone lose its
// library. The tests then let phone and tablet change the same things without knowing of each
// other, and expect that nothing either of them wrote is lost.
describe('with changes that are still unsent, a library is downloaded anew', () => {
  const signOut = async ({ background, sessionIdStore }: TestClient) => {
    await sessionIdStore.clear()
    await background.clearAllLocalData(false)
  }
  const afterSignOut = ['after a sign-out', signOut] as const
  const forDamagedState = [
    'since its state could not be read',
    async (phone: TestClient) => {
      // Takes away the stored state but leaves the session, so this is a restart and not a
      // sign-out.
      await phone.syncer.records.deleteKeyValuePair('persistentStateBlob2')
      await phone.close()
    },
  ] as const
  const forDamagedDatabase = [
    'since the database could not be opened',
    async (phone: TestClient) => {
      // Destroyed before the sign-out, so the clearing can't rely on an open database.
      await phone.database.destroyInstance()
      await signOut(phone)
    },
  ] as const
  const withoutLastFetch = [
    'after a sign-out that left no time of the last pull',
    async (phone: TestClient) => {
      // Without this record, nothing on the device tells when it last pulled from the server.
      await phone.syncer.records.deleteKeyValuePair('stateFetchMeta')
      await signOut(phone)
    },
  ] as const
  const afterUpdate = [
    'for a version that stores it in another way',
    async (phone: TestClient) => {
      const { withDatabaseFile } = await import('#/database/databaseFile')
      // The file is edited directly below, so the client has to let go of it first.
      await phone.close()
      // Changes the RxDB version noted inside the database, so that at the next start the storage
      // looks as if another version had written it.
      await withDatabaseFile((connection) =>
        connection.transaction((run) =>
          run({
            query: `UPDATE "_rxdb_internal-0" SET data = json_set(data, '$.data.rxdbVersion', '15.2.0')
              WHERE id = 'storage-token|storageToken'`,
            method: 'test',
          }),
        ),
      )
    },
  ] as const
  // Signs in on the same device, where the unsent changes wait, and syncs both clients in turn so
  // that each gets what the other has sent.
  const returnTo = async (device: TestDevice, tablet: TestClient) => {
    const phone = await signIn(device)
    await phone.background.getAndSetProfileData()
    await syncInTurn(phone, tablet)
    return phone
  }

  test.each([afterSignOut, withoutLastFetch])(
    '%s: a document keeps the notes of both clients',
    async (_, end) => {
      const device = makeDevice()
      const [phone, tablet] = [await signIn(device), await signIn()]
      await phone.background.getAndSetProfileData()
      const [id] = (await phone.documents.findAllIds()) as [string]
      await edit(phone, id, { notes: 'From the phone' })
      await edit(tablet, id, { notes: 'From the tablet' })
      // Just the tablet syncs here; the phone's note is still unsent when its library goes.
      await tablet.sync()
      await end(phone)
      // The array is built before the loop begins, so both clients have synced by the time the
      // first is looked at.
      for (const { documents } of [await returnTo(device, tablet), tablet]) {
        const { notes } = (await documents.findOne(id))!
        // The tablet's note was on the server first, so it comes first, and the phone's is put
        // after the separator.
        expect(notes).toBe('From the tablet\n\n---\n\nFrom the phone')
      }
    },
  )

  test.each([afterSignOut, forDamagedState, forDamagedDatabase, afterUpdate])(
    '%s: highlights keep the notes of whoever knew nothing of their deletion',
    async (_, end) => {
      const device = makeDevice()
      const { phone, tablet, id } = await shareThreeHighlights(device)
      await phone.background.getAndSetProfileData()
      // Each client deletes the highlight that the other one annotates: the phone removes `first`
      // and the tablet `second`. Both have to survive with their notes, as whoever wrote the note
      // did not know of the deletion.
      await removeHighlight(phone, 'first')
      await writeNote(phone, 'second', 'from-phone')
      await removeHighlight(tablet, 'second')
      await writeNote(tablet, 'first', 'from-tablet')
      await tablet.sync(7)
      await end(phone)
      for (const { documents } of [await returnTo(device, tablet), tablet]) {
        const { children } = (await documents.findOne(id))!
        const highlights = keyBy(await documents.findByIds(children!), 'id')
        expect(highlights).toMatchObject({
          first: { children: ['from-tablet'] },
          second: { children: ['from-phone'] },
        })
      }
    },
  )

  test.each([afterSignOut, forDamagedState, forDamagedDatabase, afterUpdate])(
    '%s: a document stays that another device has annotated without knowing of its deletion',
    async (_, end) => {
      const device = makeDevice()
      const { phone, tablet, id } = await shareThreeHighlights(device)
      await phone.background.getAndSetProfileData()
      const ids = [id, 'first', 'second', 'third']
      // The phone's deletion of the document and its three highlights is unsent when the tablet's
      // note reaches the server.
      await remove(phone, ids, 'delete-all-documents-in-list')
      await writeNote(tablet, 'first', 'a-thought')
      await tablet.sync(7)
      await end(phone)
      for (const { documents } of [await returnTo(device, tablet), tablet]) {
        // The document, its three highlights and the new note make five.
        expect(await documents.findByIds([...ids, 'a-thought'])).toHaveLength(5)
      }
    },
  )
})

test("a device knows of an account's data from the download until the last of it is gone", async () => {
  const { background, sessionIdStore } = await signIn()
  // The profile has not come yet, and may never.
  expect.soft(await background.isAccountOnDevice()).toBe(true)

  await background.getAndSetProfileData()
  const { Cache } = await import('#/database/cache')
  let isKnownMidway: boolean | undefined
  // Stands in for one step of the clearing, to ask from inside it whether the account still counts
  // as being on the device.
  vi.spyOn(Cache, 'clear').mockImplementationOnce(async () => {
    isKnownMidway = await background.isAccountOnDevice()
  })
  await sessionIdStore.clear()
  await background.clearAllLocalData(false)
  // True while the clearing is under way, false once it is done. If the answer turned false too
  // early, a clearing that broke off could go unnoticed.
  expect([isKnownMidway, await background.isAccountOnDevice()]).toEqual([true, false])
})

test('a profile that is on its way at a sign-out leaves nothing; the next person needs no restart', async () => {
  const client = await signIn()
  const { background } = client
  const { accountWork } = await import('#/foundations/accountWork')
  const { keyValueStore } = await import('#/platform/keyValueStore')
  // The delay keeps the profile on its way while the data is cleared.
  server.controls.orderFault({ path: '/ombrel/api/profile_details/', delayMs: 1000 })
  // The handler is attached at once, so the rejection during the clearing counts as handled, and
  // its name can be checked afterwards.
  const profile = background.getAndSetProfileData().catch(({ name }: Error) => name)
  await client.sessionIdStore.clear()
  await background.clearAllLocalData(false)
  expect(await profile).toBe('AccountGoneError')
  expect(await keyValueStore('keptUpdates').keys()).toEqual([])
  await client.close()

  // The same client is set up again without a new start of the app: first a session, then account
  // work, which the sign-out had ended, then the database.
  await client.sessionIdStore.set(server.controls.signIn(email))
  accountWork.begin()
  await client.database.initialize()
  await client.setUp()
  await background.getAndSetProfileData()
  await pinView(client, 'new')
  await client.sync()
  expect(server.controls.readState(email).home).toEqual({ views: ['new'] })
})

test('news that come in during a sign-out move nothing to where the library has it by default', async () => {
  const client = await signIn()
  // The order of the locations is changed, so that a document put back to the default could be
  // told from one left alone.
  await client.runDocumentLocationsUpdateActions({
    isDryRun: false,
    newDocumentLocations: ['feed', 'later', 'shortlist', 'archive'] as never,
    options: { userInteraction: 'tap' },
  })
  await add(client, { ...makeDocument('read'), triage_status: 'shortlist' } as Document)
  await client.sync(5)
  // Touches the title alone, so `triage_status` has to come out as it was.
  const patch = [{ op: 'replace' as const, path: '/documents/read/title', value: 'New title' }]
  // Deliberately not awaited: the global state is reset while the update is being applied.
  const applying = client.onBackgroundStateUpdates([{ patch, reverse: [], timestamp: 1 }])
  const { resetGlobalState } = await import('#/store/state/globalState')
  resetGlobalState()
  await applying
  expect(await client.documents.findOne('read')).toMatchObject({
    title: 'New title',
    triage_status: 'shortlist',
  })
})

test('what is still being written as the data begins to go waits for its account too', async () => {
  const device = makeDevice()
  const client = await signIn(device)
  await client.background.getAndSetProfileData()
  const [id] = (await client.documents.findAllIds()) as [string]
  // Not awaited, so the edit is still being written when the clearing begins. It has to be kept
  // like changes that were stored long before.
  const writing = edit(client, id, { notes: 'Last words' })
  await client.sessionIdStore.clear()
  await Promise.all([writing, client.background.clearAllLocalData(false)])

  const again = await signIn(device)
  await again.background.getAndSetProfileData()
  await again.sync()
  expect(server.controls.readDocument(email, id)?.notes).toBe('Last words')
})

test('nothing is cleared while changes can neither be sent nor kept, until the person gives them up', async () => {
  const client = await signIn()
  const { openDatabase } = await import('#/platform/sqlite')
  const { findUnsentUpdates } = await import('#/database/migration/storageMigration')
  // Waits until exactly one alert is shown and takes it out of the list, so that the next question
  // can be counted anew. Gives back what the alert said and offered.
  const answer = async (text: string) => {
    await vi.waitFor(() => expect(client.shownAlerts).toHaveLength(1))
    const [{ message, buttons }] = client.shownAlerts.splice(0) as [(typeof client.shownAlerts)[0]]
    buttons.find((button) => button.text === text)!.onPress!()
    return { message, choices: buttons.map((button) => button.text) }
  }
  await client.background.getAndSetProfileData()
  await client.syncer.records.setKeyValuePairs({ stateFetchMeta: null })
  // About 60,000 characters, too much to fit into the space that is left once the limit below
  // applies.
  await pinView(client, 'unsent'.repeat(9999))
  const device = await openDatabase('key-values')
  // SQLite doesn't lower this limit below the current size of the file, so the database stays
  // usable but can't grow.
  await device.run('PRAGMA max_page_count = 1')
  // Not awaited here, because it goes on only after the questions have been answered.
  const clearing = client.background.clearAllLocalData(false)
  expect(await answer('Try again')).toEqual({
    message: expect.stringContaining('Free up some storage'),
    choices: ['Try again', 'Discard changes'],
  })
  // Trying again without more room brings the same question back, and the change is still there.
  await vi.waitFor(() => expect(client.shownAlerts).toHaveLength(1))
  expect(await findUnsentUpdates()).toHaveLength(1)

  // Now nobody knows whose they are, and room doesn't help.
  await device.run('PRAGMA max_page_count = 99999')
  await device.run("DELETE FROM entries WHERE store = 'keptUpdates'")
  await answer('Try again')
  const { message, choices } = await answer('Discard changes')
  // More room would not help now, so the message no longer speaks of storage, and discarding is
  // the one choice left.
  expect([message, choices]).toEqual([expect.not.stringContaining('storage'), ['Discard changes']])
  // Settles after the person has given the changes up, and not before.
  await clearing
  expect(await findUnsentUpdates()).toEqual([])
})

test('a library that is gone is asked nothing more, however long the app still runs', async () => {
  // With `shouldAdvanceTime` the clock still moves along with real time, so ordinary waiting
  // works, while the test can also jump ahead by minutes.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'setInterval'], shouldAdvanceTime: true })
  const { background } = await signIn()
  const { startCrashReporter } = await import('#/platform/crashReporter')
  startCrashReporter({ endpoint: null, release: 'test' })
  // Late work that fails would show up as an error on the console, so this spy has to stay
  // untouched.
  const report = vi.spyOn(console, 'error')
  const { contentStores } = await import('#/syncing/background/items/contentStores')
  await background.loadDocumentContentInBackground()
  await contentStores.documentContent.loadAll()
  await background.clearAllLocalData(false)
  // An item that arrives after the library was cleared, as from a request that was already on its
  // way.
  contentStores.documentContent.emit(ItemStoreEvent.ReceivedFromServer, {
    items: [{ id: '1', status: 'success', html: '<p>Late</p>' }],
  })
  // Ten minutes give timers left over from before the clearing the chance to fire.
  await vi.advanceTimersByTimeAsync(10 * 60_000)
  expect(report).not.toHaveBeenCalled()
  // Leaves just `Date` faked, so timers run by themselves again.
  vi.useFakeTimers({ toFake: ['Date'] })
})

test('local data goes only when nothing is lost, or when the person says so', async () => {
  const client = await signIn()
  await pinView(client, 'sent')
  // Online, the view is sent first, so nothing would be lost and no choice has to be made.
  expect(await client.confirmLocalDataCanGo()).toBe(true)
  expect(server.controls.readState(email).home).toEqual({ views: ['sent'] })

  client.goOffline()
  await pinView(client, 'unsent')
  // The order matters: cancelling keeps the change, so the second round still has something to
  // discard.
  for (const [button, isConfirmed, unsentCount] of [
    ['Cancel', false, 1],
    ['Discard changes', true, 0],
  ] as const) {
    // Not awaited yet, as it settles when a button of the alert is pressed.
    const answer = client.confirmLocalDataCanGo()
    const alert = await vi.waitUntil(() => client.shownAlerts.pop())
    alert.buttons.find(({ text }) => text === button)?.onPress?.()
    expect(await answer).toBe(isConfirmed)
    expect(await client.syncer.pusher.foregroundToServerUpdatesStillQueued()).toBe(unsentCount)
  }

  client.goOnline()
  const { listUnsavedLinks, noteLink } = await import('#/store/unsavedLinks')
  const link = { url: 'https://example.com/', source: 'test', askedAt: 0, hasFailed: true }
  noteLink(link)
  // Links that could not be saved are treated like unsent changes: cancelling keeps them,
  // discarding empties the list.
  for (const [button, left] of [
    ['Cancel', [link]],
    ['Discard changes', []],
  ] as const) {
    const answer = client.confirmLocalDataCanGo()
    const alert = await vi.waitUntil(() => client.shownAlerts.pop())
    // The link counts as one change and is listed by what the person did.
    expect(alert.message).toMatch(/^1 change .*Add document/)
    alert.buttons.find(({ text }) => text === button)?.onPress?.()
    await answer
    expect(listUnsavedLinks()).toEqual(left)
  }
})

/** Gives what makes room again. */
function fillDevice({ database }: TestClient): () => void {
  const { state_syncing_updates } = database.collections
  // Only writes to the collection of updates are refused, so changes can still be sent but not
  // noted as sent.
  const writes = (['bulkUpsert', 'deleteByIds'] as const).map((name) =>
    vi.spyOn(state_syncing_updates, name).mockRejectedValue(new DiskFullError('full')),
  )
  return () => writes.forEach((write) => void write.mockRestore())
}

test('what a full device has sent counts as sent, goes once, and is noted when there is room', async () => {
  const client = await signIn()
  const [id] = (await client.documents.findAllIds()) as [string]
  client.goOffline()
  await pinView(client, 'sent')
  await edit(client, id, { title: 'Sent' })
  // The device fills up after both changes were stored, so on the disk they still look unsent.
  const makeRoom = fillDevice(client)
  client.goOnline()
  await client.sync(30)
  // One event for each of the two changes, although the syncs went on while nothing could be noted
  // down.
  expect(server.controls.events()).toHaveLength(2)
  // What was sent is remembered although the disk says otherwise, so the person isn't asked about
  // it.
  expect(await client.confirmLocalDataCanGo()).toBe(true)

  // With room again, further syncs bring the records on the disk into line with what was sent.
  makeRoom()
  await client.sync(12)
  const { records } = client.syncer
  expect(await records.getAllUpdatesFromDisk(0)).toEqual([])
  expect(await records.getAllUpdatesFromDisk(1)).toHaveLength(1)
})

test('changes that are given up on a full device are asked about once', async () => {
  const client = await signIn()
  client.goOffline()
  await pinView(client, 'unsent')
  // The function that makes room is not kept: the device stays full until the end of the test.
  fillDevice(client)
  const answer = client.confirmLocalDataCanGo()
  const alert = await vi.waitUntil(() => client.shownAlerts.pop())
  alert.buttons.find(({ text }) => text === 'Discard changes')?.onPress?.()
  expect(await answer).toBe(true)
  await client.background.clearAllLocalData(false)
  // The discarded change could not be deleted from the disk, yet the clearing must not ask about
  // it a second time.
  expect(client.shownAlerts).toEqual([])
})
