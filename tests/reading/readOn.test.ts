/*
 * Checks what happens around an open text when the library changes: another device deletes it,
 * archives its neighbour or reads on, or the reader archives, jumps and undoes. Other devices are
 * played through server.controls or a TestClient; phone.leaveAndReturn then follows, after which
 * the phone is expected to know of the change. What the phone does itself is awaited on the server
 * before a test interferes, since a late change of its own could hide the other's. The text is
 * looked up through getText, rows and switches through the page.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'
import { closeText, lookUp, openMenu, openText, pressInBars, select } from './byFinger'
import { getText } from './reader'

test('who moves or writes on a text that another device has deleted meanwhile is told that it is gone', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const title = 'Getting Started with Ombrel'
  // Hidden rows are included because the open text covers the list. Without that, the count below
  // could be 0 simply because the row is covered, and not because the document has gone.
  const row = phone.page.getByRole('article', { name: title, includeHidden: true })
  await phone.tap(row)
  await phone.sees(getText(phone.page).getByText(title, { exact: true }).first())
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((it) => it.title === title)!
  server.controls.changeDocument(server.account.email, id, { deleted_at: Date.now() })
  await phone.leaveAndReturn()
  await expect.poll(() => row.count()).toBe(0)
  const message = 'This document is no longer in your library'
  await select(phone, 'paste a link')
  await phone.glimpses(message)
  // The same message is expected three times. It has to vanish before the next attempt, or the
  // next glimpse could be of the old one.
  await phone.seesNo(message)
  await pressInBars(phone, 'Notes and tags')
  await phone.glimpses(message)
  // The sheet for notes must not open, as there is no document left to hold what would be written.
  await phone.seesNo(phone.page.getByRole('dialog'))
  await phone.seesNo(message)
  await pressInBars(phone, 'Move to archive')
  await phone.glimpses(message)
})

test('archiving goes on down the list as it stood when the document was opened, past what has left it', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const { email } = server.account
  const rows = phone.page.getByRole('article').filter({ visible: true })
  const titles = () => rows.evaluateAll((all) => all.map((it) => it.getAttribute('aria-label')!))
  const sees = (title: string) =>
    phone.sees(getText(phone.page).getByText(title, { exact: true }).first())
  await phone.tap('Account')
  await phone.tap('Auto-advance')
  await phone.tap(phone.page.getByRole('switch', { name: 'Auto-advance' }))
  await phone.tap('Back')
  await phone.tap('Library')
  await phone.tap('Library actions')
  // In this order an opened document moves to the end of the list, so going by the current list
  // would lose the place. That makes the test tell the order at opening from the order afterwards.
  await phone.tap('Sort documents')
  await phone.tap('Date last opened')
  await phone.tap('Old → Recent')
  await phone.tap('Done')
  // Read before anything is opened, as the order changes from then on. The list needs at least
  // four rows.
  const [first, second, moved, fourth] = (await titles()) as [string, string, string, string]
  await phone.tap(first)
  await sees(first)
  const find = async (title: string) =>
    Object.values((await new TestClient(server).pull()).documents).find((it) => it.title === title)!
  // Waits until the opening is on record, since that is what reorders the list. Archiving earlier
  // would test a list that still stood as before.
  await expect.poll(async () => (await find(first)).lastOpenedAt, { timeout: 20_000 }).toBeTruthy()
  await pressInBars(phone, 'Move to archive')
  await sees(second)

  // The third document leaves the list while the second is open, so it is still part of the order
  // that the phone remembers.
  server.controls.changeDocument(email, (await find(moved)).id, {
    triage_status: 'archive',
    last_status_update: Date.now(),
  })
  await phone.leaveAndReturn()
  await expect
    .poll(() => phone.page.getByRole('article', { name: moved, includeHidden: true }).count())
    .toBe(0)
  await pressInBars(phone, 'Move to archive')
  // After the second comes the third, which has been archived elsewhere, so the fourth is the next
  // that can be shown.
  await sees(fourth)
})

test('a second touch on the button below a text archives it no second time, so that Undo brings it back', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const rows = phone.page.getByRole('article').filter({ visible: true })
  const title = (await rows.first().getAttribute('aria-label'))!
  await phone.tap(title)
  const button = getText(phone.page).getByText('Archive and next')
  await button.scrollIntoViewIfNeeded()
  // So soon after the opening, the first would be passed over, too.
  await setTimeout(600)
  // Two clicks in quick succession, the second of them while the text is already on its way out.
  // If it archived once more, Undo would have that second action to take back, and the text would
  // stay archived.
  await button.dblclick()
  await phone.tap('Undo')
  // It is sent after all that it takes back.
  const getNames = () => server.controls.events().map(({ name }) => name)
  // Once this event is on the server, the archiving sent before it is there too. An earlier look
  // might find "new" only because nothing had arrived.
  await expect.poll(getNames).toContain('undo-action')
  const { documents } = await new TestClient(server).pull()
  const document = Object.values(documents).find((it) => it.title === title)
  expect(document?.triage_status).toBe('new')
})

test('as an archived text slides away, its buttons pass beneath the finger and take no touch', async () => {
  const phone = await openAsPhone(await serveApp())
  await openText(phone, 'How Maps Learned to Admit What They Don’t Know')
  await openMenu(phone)
  const button = await phone.reach('Move to archive')
  const cover = phone.page.getByTestId('touchCover')
  // A cover left from the opening has to go first, or the wait below would be met by that one.
  await cover.waitFor({ state: 'detached' })
  // The wait starts together with the tap, because the cover is there only for the length of the
  // slide and could be missed if the tap were awaited first.
  await Promise.all([cover.waitFor(), phone.finger.tap(button)])
})

test('a text that lies open is gone on with, wherever others have left it, only by who reads on in it', async () => {
  const server = await serveApp()
  const { email } = server.account
  const client = new TestClient(server)
  const { documents } = await client.pull()
  const title = 'How Maps Learned to Admit What They Don’t Know'
  const other = 'Getting Started with Ombrel'
  const [id, otherId] = [title, other].map(
    (name) => Object.values(documents).find((it) => it.title === name)!.id,
  ) as [string, string]
  server.controls.changeDocument(email, id, { word_count: 10_000 })
  // Tells which text the server would offer to go on with.
  const getContinued = () => server.controls.readState(email).currentlyReadingId
  const phone = await openAsPhone(server)
  /** Another device reads on, and an hour later in another text. */
  const openUntilOthersRead = async (scrollDepth: number) => {
    await openText(phone, title)
    // The phone's own opening has to be stored first. If it arrived after the push below, it would
    // replace the other device's choice.
    await expect.poll(getContinued).toBe(id)
    const readingPosition = { scrollDepth, serializedPosition: null }
    // An hour back, so that the last check can tell the phone's new time from this one.
    const lastOpenedAt = Date.now() - 3_600_000
    server.controls.changeDocument(email, id, { readingPosition, lastOpenedAt })
    await client.push([{ op: 'replace', path: '/currentlyReadingId', value: otherId }])
    await phone.leaveAndReturn()
  }
  await openUntilOthersRead(0.7)
  await phone.sees(/^Return to .*70/)
  await phone.leaveAndReturn()
  await closeText(phone)
  // The first round only leaves, returns and closes. None of that counts as reading on, so the
  // other text is still the one offered.
  await phone.sees(`Continue: ${other}`)

  await openUntilOthersRead(0.8)
  const returning = Date.now()
  // Following the offer is what counts as reading on: the text becomes the continued one again,
  // with a new time of opening.
  await phone.tap(/^Return to .*80/)
  await phone.cannotReach(/^Return to/)
  await expect.poll(getContinued).toBe(id)
  const { readingPosition, lastOpenedAt } = server.controls.readDocument(email, id)!
  // The screen may reach further than the place.
  expect(readingPosition?.scrollDepth).toBeGreaterThanOrEqual(0.8)
  expect(lastOpenedAt).toBeGreaterThanOrEqual(returning)
})

test('who was led away in a new text returns to its start, also after an undone "Read on from here"', async () => {
  const server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  const { id, title } = Object.values(documents).find((it) => /^The Long River/.test(it.title!))!
  // Without either position the text has no place to return to but its start.
  server.controls.changeDocument(server.account.email, id, {
    ...{ readingPosition: undefined, currentScrollPosition: undefined },
    ...{ triage_status: 'new', last_status_update: Date.now() },
  })
  const phone = await openAsPhone(server)
  await openText(phone, title!)
  // Leads away from the start by a search, so that there is a jump to return from.
  await lookUp(phone, '37.')
  await phone.tap('Read on from here')
  await phone.tap('Undo')
  // Undo has to bring back the offer as well as the old place. Had the jump stayed in force, the
  // start would no longer be what is offered.
  await phone.tap(/^Return to start/)
  await phone.sees(getText(phone.page).getByRole('heading', { name: title! }))
})
