/*
 * Checks what the app shows when its screen is made anew or its code starts again: which document
 * is open, which sheets are gone, and whether a link is followed once for each time it was
 * pressed. The tests tell two cases apart: `makeScreenAnew` replaces the screen while the code
 * runs on, whereas `restart` ends the code too and keeps what the device has stored. Most of them
 * check on the server or after a pause that nothing more happened.
 */
import { setTimeout } from 'node:timers/promises'
import { expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import { serveApp } from '../app'
import { startPhone, startWithLastText } from './phone'
import { isWebView } from './screen'

test('a new screen shows the document that was open but no sheet, and follows a new link', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.tap('Library actions')
  await phone.sees('Sort documents')
  // The code runs on, so whatever it remembers of the open sheet could bring that back.
  await phone.makeScreenAnew()
  await phone.tap('Library')
  // Shows that the new library is there; before that, a missing sheet would prove nothing.
  await phone.sees('Library actions')
  expect(phone.texts()).not.toContain('Sort documents')

  await phone.tap('A Queue Is a Promise')
  await (await phone.webPage()).getByText('A queue makes four promises').dblclick()
  await phone.sees('Note')
  const canPullSidebar = () => phone.takesDrag(isWebView, { x: -200, y: 0 })
  // The handles of the highlight are there to be dragged.
  await expect.poll(canPullSidebar).toBe(false)
  await phone.makeScreenAnew()
  // `getOffset` waits until the view stands still, so this is its final place and not a moment of
  // its entrance.
  expect(await phone.getOffset(isWebView)).toEqual({ x: 0, y: 0 })
  await phone.seesNo('Note')
  await expect.poll(canPullSidebar).toBe(true)
  // The highlight must have outlived the screen, and the new page must still open its sheet.
  await (await phone.webPage()).locator('qv-highlight').first().tap()
  await phone.sees('Note')
  phone.back()
  await phone.seesNo(isWebView)

  await phone.makeScreenAnew(`tallvane:///read/${idOf('The Surveyor’s Apprentice')}`)
  await phone.sees(isWebView)
})

test('the link that started the app is followed once, and again when it is pressed again', async () => {
  const server = await serveApp({ appFolder: undefined })
  const address = `${server.address}/samples/articles/on-keeping-a-commonplace-book`
  const link = `tallvane:///save?url=${encodeURIComponent(address)}`
  // Gives the statuses and not just their number, so that a saving that failed shows as well.
  const listSaves = () =>
    server.controls
      .requests()
      .filter(({ path }) => path === '/ombrel/api/add/')
      .map(({ status }) => status)
  const countSaves = () => listSaves().length
  const phone = await startPhone(server)
  await phone.sees('Inbox')
  // Set without an event, so the app has to ask for the link when it starts.
  phone.device.startLink = link
  phone.restart()
  await phone.sees(isWebView)
  phone.back()
  await phone.seesNo(isWebView)

  // The device still holds the start link while the user signs out and in again. Following it a
  // second time would show as a second entry in `listSaves`.
  await phone.tap('Account')
  await phone.tap(server.account.email)
  await phone.tap('Logout')
  await phone.signIn(server.account)
  await phone.tap('A Queue Is a Promise')
  await phone.sees(isWebView)
  expect(listSaves()).toEqual([200])

  await phone.makeScreenAnew(link)
  await phone.waitFor('the second saving', () => countSaves() === 2)

  phone.pressLink(link)
  await phone.waitFor('the third saving', () => countSaves() === 3)
  // The start link is still the one that `pressLink` set and the app has followed through the
  // event, so this new screen must leave the count at 3.
  await phone.makeScreenAnew()
  await phone.tap('Account')
  expect(countSaves()).toBe(3)

  // Before the code that the system had ended can hear of it.
  phone.restart()
  phone.pressLink(link)
  await phone.sees(isWebView)
  // The link was there both as an event and as the start link, yet it must add one saving: not
  // none, and not two.
  expect(countSaves()).toBe(4)
})

test('what another device reads opens at the start, but not later', async () => {
  const server = await serveApp({ appFolder: undefined })
  const { controls, account } = server
  startWithLastText(server, { currentlyReadingId: null })
  const phone = await startPhone(server)
  await phone.sees('Inbox')
  phone.restart()
  await phone.tap('Library')
  phone.leave()
  // Changed while the app is in the background, so it hears of it on coming back.
  controls.changeState(account.email, { currentlyReadingId: idOf('The Surveyor’s Apprentice') })
  phone.comeBack()
  await phone.sees('Continue: The Surveyor’s Apprentice')
  // Gives the app time to open the document wrongly; it should merely offer to continue.
  await setTimeout(1000)
  await phone.seesNo(isWebView)

  phone.restart()
  await phone.sees(isWebView)
})

test('a text that was deleted since it was read is not looked for at the start', async () => {
  const server = await serveApp({ appFolder: undefined })
  // No document has this id, so the server names a text that can't be fetched.
  startWithLastText(server, { currentlyReadingId: '01deleted' })
  const phone = await startPhone(server)
  await phone.sees('Inbox')
  phone.restart()
  await phone.sees('Library')
  // As long as the app waits for a document that may be on its way.
  await setTimeout(7000)
  expect(phone.texts()).not.toContain('Document not found')
})

test('a document that is nowhere is said to be missing, and Back leaves it', async () => {
  const phone = await startPhone(await serveApp({ appFolder: undefined }))
  await phone.makeScreenAnew('tallvane:///read/01nowhere')
  await phone.sees('Document not found')
  await phone.tap('Support and feedback')
  await phone.sees('Bug report')
  // The first Back must close the sheet alone. Its end is awaited, so that the second one reaches
  // the screen underneath.
  phone.back()
  await phone.seesNo('Bug report')
  phone.back()
  await phone.seesNo('Document not found')
})
