/*
 * Checks that a gesture or a key acts on nothing but what it was meant for, even when rows or
 * cards change places meanwhile. One server and one phone serve all the tests, which run in order
 * and change the library as they go; the last needs the digest that the one before it opened.
 * Moves are read from the server through watchLocations, which notes the starting places when it
 * is called.
 */
import { pickBy } from 'lodash-es'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { Document } from '../../server/library/documentTypes'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.sees(phone.page.getByRole('article').first())
})
// Reading with splice empties the list, so an error counts against one test and not against those
// after it.
afterEach(() => expect(phone.errors.splice(0)).toEqual([]))

const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 20_000 })
const row = (name: string) => phone.page.getByRole('article', { name })

/** The place of each document, by its title. */
async function getLocations(): Promise<Record<string, string | undefined>> {
  // Asked of the server, so a move on the phone counts only once it has been sent.
  const { documents } = await new TestClient(server).pull()
  const titled = Object.values(documents).filter(({ title }) => title)
  return Object.fromEntries(titled.map((it) => [it.title!, it.triage_status]))
}

/** Gives what tells where documents have gone since. */
async function watchLocations() {
  // Fixed at the call, while the returned function pulls afresh each time: if A and B were both
  // new and A is now later, it gives A alone.
  const before = await getLocations()
  return async () => pickBy(await getLocations(), (it, title) => it !== before[title])
}

/**
 * Makes the phone ask for news after the change, but doesn't wait for the row to go; the caller
 * does.
 */
async function moveOnOtherDevice(title: string, triage_status: Document['triage_status']) {
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((it) => it.title === title)!
  server.controls.changeDocument(server.account.email, id, { triage_status })
  await phone.leaveAndReturn()
}

test('a swipe whose document another device moves meanwhile archives nothing; the next one does', async () => {
  const [first, second] = await Promise.all(
    ['How Maps Learned', 'A Queue Is a Promise'].map((it) => row(it).getAttribute('aria-label')),
  )
  const getMoved = await watchLocations()
  const { y } = await phone.reach(row(first!))
  await phone.finger.down({ x: 100, y })
  await phone.finger.moveTo({ x: 380, y })
  // The finger is still down, 280 pixels along, and lifts only when the row has gone.
  await moveOnOtherDevice(first!, 'later')
  await phone.seesNo(row(first!))
  await phone.finger.up()

  // Reached only now, as the list has changed since the first row left.
  const from = await phone.reach(row(second!))
  await phone.finger.drag({ x: 100, y: from.y }, { x: 380, y: from.y })
  await phone.seesNo(row(second!))
  await soon(getMoved).toEqual({ [first!]: 'later', [second!]: 'archive' })
})

test('a second swipe on a row, heard of when that has gone, leaves the next one alone', async () => {
  const rows = phone.page.getByRole('article')
  const first = (await rows.nth(0).getAttribute('aria-label'))!
  const second = (await rows.nth(1).getAttribute('aria-label'))!
  const getMoved = await watchLocations()
  const swipe = async (name: string, end?: number) => {
    const { y } = await phone.reach(row(name))
    await phone.finger.flick({ x: 100, y }, { x: 380, y }, end)
  }
  const whileThere = Date.now()
  await swipe(first)
  await phone.seesNo(row(first))
  // Passes a time from before the first row left. If this swipe archived the second row, the one
  // after it would find no row to reach and would fail.
  await swipe(second, whileThere)
  await swipe(second)
  await phone.seesNo(row(second))
  await soon(getMoved).toEqual({ [first]: 'archive', [second]: 'archive' })
})

test('a phone that is turned under a swipe does nothing that the row has not said', async () => {
  const rows = phone.page.getByRole('article')
  const [turned, next] = await Promise.all(
    [0, 1].map(async (index) => (await rows.nth(index).getAttribute('aria-label'))!),
  )
  const getTurned = async () =>
    Object.values((await new TestClient(server).pull()).documents).find(
      ({ title }) => title === turned,
    )
  const before = await getTurned()
  const { width, height } = phone.page.viewportSize()!
  const { y } = await phone.reach(row(turned!))
  await phone.finger.down({ x: 100, y })
  await phone.finger.moveTo({ x: 380, y })
  // Width and height change places under the finger and are put back once it has lifted.
  await phone.page.setViewportSize({ width: height, height: width })
  await phone.finger.up()
  await phone.page.setViewportSize({ width, height })

  // The next row's swipe shows that gestures still work. Waiting for it also gives a wrong move of
  // the turned row time to arrive before the whole document is compared.
  const getMoved = await watchLocations()
  const from = await phone.reach(row(next!))
  await phone.finger.drag({ x: 100, y: from.y }, { x: 380, y: from.y })
  await soon(getMoved).toEqual({ [next!]: 'archive' })
  expect(await getTurned()).toEqual(before)
})

/** The title of the digest's card that is on the screen. */
async function getShownCard(): Promise<string> {
  // The shown card has its top within 10 pixels of the screen's. Between two cards there may be
  // none, and the result is an empty string.
  const label = await phone.page.getByRole('button', { name: /^Open / }).evaluateAll((cards) => {
    const isShown = (card: Element) => Math.abs(card.getBoundingClientRect().top) < 10
    return cards.find(isShown)?.ariaLabel
  })
  return label?.slice('Open '.length) ?? ''
}

test('a second tap on the button that saves a card presses none of those that take its place', async () => {
  await phone.tap('Feed')
  await phone.tap('Open as digest')
  const point = { ...(await phone.reach('Save to Later')), x: 60 }
  // The promise comes back inside an object: a bare one would be awaited here, before the tap that
  // is to settle it.
  const watch = await phone.page.evaluateHandle(({ x, y }) => {
    const findButton = () => document.elementFromPoint(x, y)?.closest('[role=button]')
    const save = findButton()
    const answer = new Promise((resolve) => {
      // Looks once a frame until the save button no longer lies at the point. The answer is
      // undefined if no button at all is there then.
      const look = () =>
        findButton() === save ? requestAnimationFrame(look) : resolve(findButton()?.textContent)
      look()
    })
    return { answer }
  }, point)
  await phone.finger.tap(point)
  expect(await watch.evaluate(({ answer }) => answer)).toBeUndefined()
  await phone.tap('Tags')
  await phone.sees(phone.page.getByRole('dialog'))
  await phone.back()
})

test('the Enter key saves no card that has left the screen', async () => {
  const save = phone.page.getByRole('button', { name: 'Save to Later' })
  await phone.tap('Next page')
  await phone.reach('Save to Later')
  const shown = await getShownCard()
  // Enter presses what has the focus, so the focus must not stay on a save button once its card
  // has gone.
  await save.first().focus()
  await phone.page.mouse.move(200, 400)
  await phone.page.mouse.wheel(0, 120)
  // Waits until another card stands at the top; an empty string would still be the way between
  // two.
  await soon(getShownCard).not.toBeOneOf([shown, ''])
  // Its last pixels may still be there.
  await soon(() =>
    save.evaluateAll((all) => all.includes(document.activeElement as HTMLElement)),
  ).toBe(false)
})
