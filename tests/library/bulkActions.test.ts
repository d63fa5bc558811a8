/*
 * Checks what the app does to many documents at once, and to forms and menus that stay open while
 * another device changes the library. Most tests share one server and one phone, and go on from
 * the screen and the documents that the tests before have left, so they can't be reordered or run
 * alone. Changes of another device are made on the server through its controls, and leaveAndReturn
 * then lets the phone take them in. Results are read from the server with a fresh client, and
 * polled, since the phone sends its changes later.
 */
import { beforeAll, expect, test } from 'vitest'
import type { Document } from '../../server/library/documentTypes'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { pressInBars } from '../reading/byFinger'
import { answerAlert } from '../settings/settingsOnPhone'

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.sees('Add document')
})

const row = (name: string) => phone.page.getByRole('article', { name })
/**
 * Exact, because a name given as a string would otherwise match any tab that contains it.
 */
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })

/**
 * Pulls the whole library anew at each call, so a result is a snapshot and does not follow later
 * changes. Documents without a triage_status are left out whatever the caller asks for.
 */
async function findOnServer(isWanted: (doc: Document) => boolean = () => true) {
  const { documents } = await new TestClient(server).pull()
  return Object.values(documents).filter((doc) => doc.triage_status && isWanted(doc))
}

test('above and below are offered for a row that stood in the list as the menu opened', async () => {
  const [maps] = await findOnServer(({ title }) => /^How Maps Learned/.test(`${title}`))
  await phone.longPress(row('How Maps Learned'))
  await phone.tap('Bulk actions')
  await phone.glimpses('Delete below documents')
  server.controls.changeDocument(server.account.email, maps!.id, {
    triage_status: 'archive',
    last_status_update: Date.now(),
  })
  await phone.leaveAndReturn()
  // The row has to be gone before the next check, or the menu would be seen in a list that still
  // holds it.
  await row('How Maps Learned').waitFor({ state: 'detached' })
  await phone.sees('Delete below documents')
  await phone.tap('Done')
  await phone.tap('Library actions')
  await phone.tap('Bulk actions')
  await phone.sees('Delete all documents')
  // count() doesn't wait. That "Delete all documents" was seen just before shows that the menu is
  // drawn, so zero means the action is not offered.
  expect(await phone.find('Delete below documents').count()).toBe(0)
  await phone.tap('Done')
  await phone.seesNo('Delete all documents')
})

test('nothing is offered for what stands above the first row of a list', async () => {
  // Sorted as the list is expected to stand, the latest saved first.
  const [first] = (await findOnServer(({ triage_status }) => triage_status === 'new')).sort(
    (a, b) => Number(b.saved_at) - Number(a.saved_at),
  )
  await phone.longPress(row(first!.title as string))
  await phone.tap('Bulk actions')
  await phone.sees('Delete below documents')
  expect(await phone.find('Delete above documents').count()).toBe(0)
  await phone.tap('Done')
})

test('mails of a sender are ended from one of them, which stays, once that is confirmed', async () => {
  await phone.tap(row('The Tuesday Ladle'))
  await pressInBars(phone, 'Document info')
  await phone.tap('Unsubscribe')
  await phone.glimpses(/^Removing this email subscription to odile@tuesdayladle.example will/)
  await answerAlert(phone, 'Remove')
  // Only the named parts are compared, so other subscriptions in the state don't matter.
  await expect
    .poll(() => server.controls.readState(server.account.email), { timeout: 20_000 })
    .toMatchObject({
      emailSubscriptions: { 'odile@tuesdayladle.example': { subscribed: false } },
    })
  await phone.sees(row('The Tuesday Ladle'))
})

/** The rows build on each other: each begins where the one before has ended. */
test.each<{
  screen: string
  /** Ends with the actions that the screen offers. */
  go: () => Promise<void>
  /** Nothing where no bulk action may be offered. */
  deletes?: (doc: Document) => boolean
  /**
   * Runs after the deletion and brings the phone to where the next row begins.
   */
  leave?: () => Promise<void>
}>([
  {
    screen: 'a card of Home, after a look at the Archive',
    async go() {
      await phone.tap(tab('Archive'))
      await phone.sees(row('The Repair Café'))
      await phone.tap(tab('Home'))
      await phone.longPress(row('The Surveyor’s Apprentice'))
      await phone.sees('Edit metadata')
    },
  },
  {
    screen: 'a new folder without feeds',
    async go() {
      await phone.tap(tab('Feed'))
      await phone.tap('Add feed')
      await phone.tap('Add new folder')
      await phone.type(phone.page.getByRole('dialog').getByRole('textbox'), 'Nothing yet')
      // The second tap must not make a second folder, which the count below checks on the server.
      await phone.tapTwice('Next')
      await phone.sees('Find feed')
      await phone.tapTwice('Next')
      await phone.sees('Folder empty')
      // Counts by name, since two folders made by a double tap would differ only in their keys.
      const countFolders = () => {
        const { filteredViews } = server.controls.readState(server.account.email)
        const views = Object.values(filteredViews as Record<string, { name: string }>)
        return views.filter(({ name }) => name === 'Nothing yet').length
      }
      await expect.poll(countFolders).toBe(1)
      await phone.seesNo('Mark all as seen')
      await phone.tap('View actions')
      await phone.sees('Delete folder')
    },
  },
  {
    screen: 'a folder whose feeds were taken out',
    async go() {
      await phone.tap('Open menu')
      await phone.tap('Science & kitchen')
      // Both feeds are taken out one at a time, and the sheet is opened anew for each.
      for (const feed of ['Small Hours', 'Kitchen Physics']) {
        await phone.tap('Manage feeds')
        await phone.tap(phone.page.getByRole('dialog').getByText(feed, { exact: true }))
        await phone.tap('Done')
      }
      await phone.sees('Folder empty')
      await phone.tap('View actions')
      await phone.sees('Delete folder')
    },
  },
  {
    screen: 'the list over an open document',
    async go() {
      await phone.tap(tab('Library'))
      await phone.tap(tab('Inbox'))
      await phone.tap(row('What a Glacier'))
      await phone.tap('Open the menu')
      await phone.tap('Document info')
      await phone.tap(phone.page.getByRole('button', { name: /^Domain/ }))
      await phone.tap('Library actions')
    },
    // Has to pick the same documents as the list on the screen, here all from one domain, whatever
    // their triage_status.
    deletes: ({ url }) => String(url).includes('smallhours.example'),
    // The list is empty by now, and its menu still has to lead to the tags.
    async leave() {
      await phone.tap('Library actions')
      await phone.tap('Manage tags')
      await phone.sees('Find tag')
      await phone.back()
    },
  },
  {
    screen: 'the Inbox, when it is back',
    go: () => phone.tap('Library actions'),
    deletes: ({ triage_status }) => triage_status === 'new',
  },
])('"Delete all documents" from $screen', async ({ go, deletes, leave }) => {
  await go()
  if (deletes) {
    // Taken before anything is deleted. The ids are then compared as a whole and in order, so a
    // document too many fails the test just as one too few does.
    const kept = (await findOnServer((doc) => !deletes(doc))).map(({ id }) => id)
    await phone.tap('Bulk actions')
    await phone.tap('Delete all documents')
    await phone.tap('OK')
    await expect
      .poll(async () => (await findOnServer()).map(({ id }) => id), { timeout: 20_000 })
      .toEqual(kept)
  } else {
    // The menu is already open here, since `go` has waited for one of its other actions. Going
    // back closes it for the next row.
    expect(await phone.find('Bulk actions').count()).toBe(0)
    await phone.back()
  }
  await leave?.()
  expect(phone.errors).toEqual([])
})

test('the Trash gives a document back, and can be emptied', async () => {
  await phone.tap('Open menu')
  await phone.tap('Trash')
  await phone.tap(row('Getting Started'))
  await phone.tap('Restore Document')
  // An array in toMatchObject has to match in length, too. The Inbox was emptied by the last row
  // above, so the restored document must be the only one in it.
  await expect
    .poll(() => findOnServer(({ triage_status }) => triage_status === 'new'), { timeout: 20_000 })
    .toMatchObject([{ title: 'Getting Started with Ombrel' }])
  await phone.tap('Empty Trash')
  await phone.tap('Delete')
  await phone.sees('You have no documents in your trash.')

  // Returns only once the row is visible in the Trash, so the phone knows of the deletion before
  // the test goes on.
  const deleteElsewhere = async (name: string) => {
    const [doc] = await findOnServer(({ title }) => `${title}`.startsWith(name))
    server.controls.changeDocument(server.account.email, doc!.id, { deleted_at: Date.now() })
    await phone.leaveAndReturn()
    await row(name).filter({ visible: true }).waitFor()
  }
  await deleteElsewhere('On Keeping')
  await phone.tap('Empty Trash')
  // Arrives while the question is still open. The answer may only take what was in the Trash when
  // it was asked, so this one stays and "On Keeping" goes.
  await deleteElsewhere('The Repair Café')
  await phone.tap('Delete')
  await phone.sees(row('The Repair Café'))
  await phone.seesNo(row('On Keeping'))
  await phone.tap(tab('Library'))
  await phone.sees(row('Getting Started'))
})

test('a form closes with a word when another device takes away what it is about, and stays closed', async () => {
  const { email } = server.account
  // A phone of its own, which hides the shared one within this test and is closed at the end. The
  // shared one stays on its screen.
  const phone = await openAsPhone(server)
  const sheet = phone.page.getByRole('dialog')
  const later = await findOnServer(({ triage_status }) => triage_status === 'later')
  // The next test looks for this document under its title in Later, so it must be neither deleted
  // nor changed here.
  const isFree = ({ title }: Document) => !`${title}`.startsWith('The Error Message')
  const [gone, other] = later.filter(isFree) as [Document, Document]
  await phone.tap(phone.page.getByRole('tab', { name: 'Later', exact: true }))
  await phone.longPress(phone.page.getByRole('article', { name: `${gone.title}` }))
  await phone.tap('Edit metadata')
  await phone.type('Title', 'A better one')
  // The form is open with unsaved text at this point, and its document goes away beneath it.
  server.controls.changeDocument(email, gone.id, { deleted_at: Date.now() })
  await phone.leaveAndReturn()
  await phone.glimpses('This document is no longer in your library')
  await phone.tap(phone.page.getByRole('article', { name: `${other.title}` }))
  await pressInBars(phone, 'Document info')
  await phone.sees(phone.page.getByRole('tab', { name: 'Notebook' }))
  await phone.back()
  await phone.back()

  const name = 'only here'
  // One document alone carries this tag, so that taking it off there ends the tag itself.
  server.controls.changeDocument(email, other.id, {
    tags: { [name]: { name, type: 'manual', created: Date.now() } },
  })
  await phone.leaveAndReturn()
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  await phone.tap(name)
  await phone.tap('Tag actions')
  await phone.tap('Edit tag')
  await phone.type(sheet.getByRole('textbox'), 'elsewhere')
  server.controls.changeDocument(email, other.id, { tags: {} })
  await phone.leaveAndReturn()
  await phone.glimpses('This tag no longer exists')
  await phone.seesNo(sheet)
  await phone.page.context().close()
})

test('saving metadata keeps what another device changed meanwhile', async () => {
  const [{ id }] = (await findOnServer(({ title }) => /^The Error Message/.test(`${title}`))) as [
    Document,
  ]
  const { email } = server.account
  await phone.tap(tab('Later'))
  await phone.longPress(row('The Error Message'))
  await phone.tap('Edit metadata')
  await phone.type('Author', 'Somebody')
  // This sheet goes then, and saves what was typed.
  await phone.tap('Language')
  await phone.sees('Document language')
  await phone.page.keyboard.type('Germ')
  await phone.sees('German')
  await phone.back()
  await phone.longPress(row('The Error Message'))
  await phone.tap('Edit metadata')
  // Polled, as the field may show its value later than the sheet appears. It proves that leaving
  // for the language has saved the author.
  await expect.poll(() => phone.page.getByLabel('Author').inputValue()).toBe('Somebody')
  await phone.type('Author', 'Somebody Else')

  const readingPosition = { scrollDepth: 0.6, serializedPosition: null }
  const summary = 'A story of many words. '.repeat(20)
  // Sent while the form is open with the old title in it. The summary has 460 characters, enough
  // to be folded behind "More" further down.
  server.controls.changeDocument(email, id, { title: 'Errors Matter', readingPosition, summary })
  await phone.leaveAndReturn()
  // By its text: with a sheet open, nothing behind it has a role.
  await phone.glimpses(phone.page.getByText('Errors Matter'))
  await phone.tap('Save')

  // The overrides are compared as a whole: had the form saved every field, the old title would
  // stand beside the author and hide the new one.
  await expect
    .poll(() => server.controls.readDocument(email, id), { timeout: 20_000 })
    .toHaveProperty('overrides', { author: 'Somebody Else' })
  expect(server.controls.readDocument(email, id)).toMatchObject({ readingPosition })
  await phone.longPress(row('Errors Matter'))
  await phone.tap('More')
  await phone.tap('Less')
  await phone.sees('More')
  await phone.back()
})

// Fixes the rows below one document, then changes the list in three ways before the question is
// answered: the row moves to the top, others come in, and one leaves. Only the rows that stood
// below at first and are still in Later may be deleted.
test('"Delete below" takes what stood below the row as its menu opened, and still does when answered', async () => {
  await phone.tap(tab('Later'))
  await phone.tap('Library actions')
  await phone.tap('Sort documents')
  await phone.tap('Date last opened')
  await phone.tap('Done')
  // Repeats the order of the list: last opened first, those never opened count as 0 and come last,
  // and equal ones go by id.
  const later = (await findOnServer(({ triage_status }) => triage_status === 'later')).sort(
    (a, b) => Number(b.lastOpenedAt ?? 0) - Number(a.lastOpenedAt ?? 0) || (a.id < b.id ? -1 : 1),
  )
  // The first row that was never opened. With opening times 900, 400, none, none, none, place is
  // 2, the third row is held and the last two are below. At least three unopened documents are
  // needed, or nothing would be left to delete after one is moved away.
  const place = later.findIndex(({ lastOpenedAt }) => !lastOpenedAt)
  const [held, ...below] = later.slice(place)
  await phone.longPress(row(held!.title as string))
  // It is the first of the list now.
  await phone.tap('Mark as seen')
  await phone.sees('Mark as unseen')
  await phone.tap('Bulk actions')
  await phone.tap('Delete below documents')
  await phone.sees('OK')

  const move = (id: string, triage_status: 'later' | 'archive') =>
    server.controls.changeDocument(server.account.email, id, {
      triage_status,
      last_status_update: Date.now(),
    })
  const incoming = await findOnServer(({ triage_status }) => triage_status === 'archive')
  for (const { id } of incoming) move(id, 'later')
  // pop also takes it out of `below`, so it counts among the kept ones.
  const movedAway = below.pop()!
  move(movedAway.id, 'archive')
  // With 9 documents in Later and 3 incoming, one moved away leaves 11.
  const count = String(later.length + incoming.length - 1)
  await phone.leaveAndReturn()
  // The new count shows that the phone has taken in the moves, so the answer is given with the
  // changed list. Attached is enough, as the open question may cover it.
  await phone.page.getByText(count, { exact: true }).first().waitFor({ state: 'attached' })
  const deleted = below.map(({ id }) => id)
  // Read after the moves and before the answer, so it holds the row itself, the incoming documents
  // and the one moved away.
  const kept = (await findOnServer(({ id }) => !deleted.includes(id))).map(({ id }) => id)
  await phone.tap('OK')
  await expect
    .poll(async () => (await findOnServer()).map(({ id }) => id), { timeout: 20_000 })
    .toEqual(kept)
})
