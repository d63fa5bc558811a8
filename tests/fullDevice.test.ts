/*
 * Runs the app in a browser whose storage is nearly full, and checks which changes survive that.
 * setUp leaves one archived article stored on the phone but refused by the server, and hands out
 * reopenWithRoomFor, with which a test sets the free bytes and loads the app again. The faults
 * ordered as 'always' last until they are cleared, so a test clears them at the moment when the
 * server may hear of the changes.
 */
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openAsPhone } from './openAsPhone'
import { closeText, openText } from './reading/byFinger'

const PUSH = { method: 'POST', path: '/ombrel/api/state/update/' }
const CONTENTS = { path: '/ombrel/api/documents/content' }

/** With an archived article that the server doesn't know of yet. */
async function setUp() {
  const server = await serveApp()
  server.controls.orderFault({ ...CONTENTS, status: 503, times: 'always' })
  const phone = await openAsPhone(server)
  const { page } = phone
  const row = (title: string) => page.getByRole('article', { name: title })
  const archive = async (title: string) => {
    await phone.longPress(row(title))
    await phone.tap('Archive')
  }
  // The quota is set through a session on a second, blank page, which stays where it is while the
  // first one navigates. The app's page has to be brought back to the front after that.
  const browser = await page.context().newCDPSession(await page.context().newPage())
  await page.bringToFront()
  /** While the app is closed, since open files take more than they hold. */
  const reopenWithRoomFor = async (bytes: number) => {
    await page.goto('about:blank')
    const origin = server.address
    // Without a quotaSize this lifts the override set before. The next one is counted from the
    // usage just read: with 5,000,000 bytes in use and room for 8000, the quota becomes 5,008,000.
    await browser.send('Storage.overrideQuotaForOrigin', { origin })
    const { usage } = await browser.send('Storage.getUsageAndQuota', { origin })
    await browser.send('Storage.overrideQuotaForOrigin', { origin, quotaSize: usage + bytes })
    await page.goto(server.address)
  }
  await phone.sees(row('How Maps Learned'))
  server.controls.orderFault({ ...PUSH, status: 503, times: 'always' })
  await archive('How Maps Learned')
  // It closes once the change is stored.
  await phone.seesNo(page.getByRole('dialog'))
  await phone.seesNo(row('How Maps Learned'))
  return { server, phone, row, archive, reopenWithRoomFor }
}

test('without room the app opens what it has, says what it cannot save, and loses no change', async () => {
  const { server, phone, row, archive, reopenWithRoomFor } = await setUp()
  const { page } = phone
  await reopenWithRoomFor(0)
  await phone.sees(/Ombrel needs some free storage/)
  await reopenWithRoomFor(8000)
  await phone.tap(page.getByRole('tab', { name: 'Library' }))
  server.controls.clearFaults()
  // clearFaults has dropped the refusal of changes as well, but only that of the contents should
  // end, since a text has to load next.
  server.controls.orderFault({ ...PUSH, status: 503, times: 'always' })
  await openText(phone, row('A Queue Is a Promise'))
  await closeText(phone)
  await archive('A Queue Is a Promise')
  await phone.glimpses('Not saved: no storage left')
  await phone.tap('Close')
  await phone.seesNo('Not saved: no storage left')
  await phone.tap(page.getByRole('tab', { name: 'Search' }))
  await phone.tap(/Short reads/)
  await phone.tap('View actions')
  await phone.tap('Edit name and description')
  await phone.type(page.getByRole('textbox', { name: 'Name' }), 'Quick ones')
  await phone.tap('Save')
  await phone.glimpses('Not saved: no storage left')

  await reopenWithRoomFor(1e9)
  server.controls.clearFaults()
  await phone.sees(row('A Queue Is a Promise'))
  // The archiving from setUp has to arrive now. The later one was never saved, which is why its
  // row is back in the list.
  await expect
    .poll(() => server.controls.acceptedEvents().map(({ name }) => name))
    .toContain('document-triage-status-updated')
  expect(phone.errors).toEqual([])
})

test('without room, too, who has sent all changes signs out', async () => {
  const { server, phone, reopenWithRoomFor } = await setUp()
  await reopenWithRoomFor(8000)
  await phone.tap(phone.page.getByRole('tab', { name: 'Account' }))
  server.controls.clearFaults()
  await phone.tap(server.account.email)
  await phone.tap('Logout')
  await phone.page.getByText('Sign up for free').waitFor()
})
