/*
 * Drives lists, sheets, drawer and menus by finger and by keyboard, and checks that a touch or key
 * reaches only what was meant, that lists keep their place, and that focus goes where it should.
 * Touches go through the shared phone, while changes from another device go through the server and
 * arrive when the phone leaves and returns. The page is not loaded anew between tests, so a test
 * has to close what it opened and end where the next one starts. Documents stay changed as well:
 * the last test deletes one that many others rely on.
 */
import { setTimeout } from 'node:timers/promises'
import { range } from 'lodash-es'
import type { Locator } from 'playwright-core'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { PHONE, type Point } from '../finger'
import { openAsPhone, type Phone } from '../openAsPhone'

let server: RunningServer
let phone: Phone

// Waiting for a row makes sure that the library has arrived before the first test touches
// anything.
beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  await phone.sees(row('How Maps Learned'))
})
// Takes the errors out while checking them, so that one error fails only the test in which it came
// up.
afterEach(() => expect(phone.errors.splice(0)).toEqual([]))

/**
 * The name matches as a part, so the beginning of a title will do. Tabs are matched exactly, as
 * other names may contain theirs.
 */
const row = (name: string) => phone.page.getByRole('article', { name })
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })
/**
 * Height on the screen in whole pixels, so that fractions do not count as movement; -1 for
 * something that has no box.
 */
const getTop = async (locator: Locator) => Math.round((await locator.boundingBox())?.y ?? -1)
/**
 * An element contains itself, so this holds when the focus is on it as well as on something
 * within.
 */
const hasFocus = (locator: Locator) => locator.evaluate((it) => it.contains(document.activeElement))
/**
 * Reads again until the matcher that follows is satisfied, for up to 20 seconds. The result has to
 * be awaited, or nothing is checked.
 */
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 20_000 })
async function scrollDown() {
  await phone.canMove()
  await phone.finger.scroll({ x: 200, y: 680 }, { x: 200, y: 180 })
}

test('a picture that was missed without a connection comes when it is back', async () => {
  // The site's icon is known from the library.
  const pictures = phone.page.getByRole('article').filter({ visible: true }).first().locator('img')
  // The connection is cut before the Feed shows, so that its picture has no chance to load; only
  // the icon is there. The second one has to come by itself, without another touch.
  await phone.page.context().setOffline(true)
  await phone.tap(tab('Feed'))
  await phone.sees('Add feed')
  await soon(() => pictures.count()).toBe(1)
  await phone.page.context().setOffline(false)
  await soon(() => pictures.count()).toBe(2)
  await phone.tap(tab('Library'))
})

/** Whether a second touch at the same place would reach one, up to so many milliseconds after the first. */
async function wouldSecondTouchReach(
  selector: '[role=article]' | '[role=dialog]' | '[role=alertdialog] button',
  point: Point,
  within = 300,
): Promise<boolean> {
  // It has to listen before the touch: a busy page takes touches first.
  const watch = await phone.page.evaluateHandle(
    ({ x, y, selector, within }) => {
      // Settles on true at the first frame in which the topmost element at the point lies in the
      // selector, and on false when the time is up. So something that can be touched for a mere
      // moment is noticed too.
      const answer = new Promise<boolean>((resolve) => {
        const begin = ({ timeStamp: start }: Event) => {
          const look = () => {
            // The event's time stamp and performance.now run on the same clock, so time that a
            // busy page took before calling this counts towards the limit.
            if (performance.now() > start + within) resolve(false)
            else if (document.elementFromPoint(x, y)?.closest(selector)) resolve(true)
            else requestAnimationFrame(look)
          }
          look()
        }
        // Capturing on the document puts this ahead of handlers further down, which might stop the
        // event. Only the first touch counts.
        document.addEventListener('touchend', begin, { once: true, capture: true })
      })
      // Wrapped in an object, because a bare promise would be awaited by evaluateHandle, which
      // would then wait for a touch that comes only after it returns.
      return { answer }
    },
    { ...point, selector, within },
  )
  await phone.finger.tap(point)
  return watch.evaluate(({ answer }) => answer)
}

test.each([
  ['beside a sheet', 'Library actions', 'Manage tags'],
  ['beside the drawer', 'Open menu', 'Books'],
])('a second touch %s, which the first one closed, reaches no document', async (...names) => {
  const [, opener, content] = names
  const { y } = await phone.reach(row('How Maps Learned'))
  // The height of a row, but far to the right, where the sheet or drawer leaves the page
  // uncovered. The first touch closes it, and the row is what a second one would hit.
  const point = { x: 400, y }
  await phone.tap(opener)
  await phone.sees(content)
  expect(await wouldSecondTouchReach('[role=article]', point)).toBe(false)
  await phone.cannotReach(content)
})

test.each([
  ['Home', [], 'Shortlist'],
  ['Feed', ['Feed actions', 'Manage feeds'], 'Plain Text'],
])('on %s, a second touch on what opened a list reaches no document in it', async (...names) => {
  const [start, way, name] = names
  await phone.tap(tab(start))
  for (const step of way) await phone.tap(step)
  // The name is touched where it stands, and the list opens beneath the finger; its documents must
  // not take touches within the next 300 ms.
  expect(await wouldSecondTouchReach('[role=article]', await phone.reach(name))).toBe(false)
  await phone.sees(phone.page.getByRole('article'))
  // Closes what lies over its first screen.
  await phone.tap(tab(start))
  await phone.tap(tab('Library'))
})

test('a search for a tag is over once another tab was open', async () => {
  await phone.tap(tab('Library'))
  await phone.tap('Open menu')
  await phone.type('Find tag', 'zz')
  await phone.back()
  // Until the drawer counts as out of sight.
  await setTimeout(1000)
  await phone.tap(tab('Home'))
  await phone.tap(tab('Library'))
  await phone.tap('Open menu')
  await phone.sees('Find tag')
  expect(await phone.find('Find tag').inputValue()).toBe('')
  await phone.back()
})

test('a second touch on the button that opened a sheet reaches nothing in it', async () => {
  const buttons = phone.page.getByRole('button', { name: 'Document actions' })
  const point = await phone.reach(row('Mikael Aalto').locator(buttons))
  // The button has to be low on the screen, where the sheet comes up under the finger. Higher up,
  // the check below would pass without proving anything.
  expect(point.y).toBeGreaterThan(500)
  expect(await wouldSecondTouchReach('[role=dialog]', point)).toBe(false)
  await phone.sees('Archive')
  await phone.back()
})

test('a second touch on a button that asks first gives no answer', async () => {
  await phone.tap('Library actions')
  await phone.tap('Bulk actions')
  const point = await phone.reach('Delete all documents')
  expect(await wouldSecondTouchReach('[role=alertdialog] button', point)).toBe(false)
  await phone.tap('Cancel')
  // Neither does a key that is held.
  const { keyboard } = phone.page
  await phone.page.getByRole('button', { name: 'Delete all documents' }).focus()
  await keyboard.down('Enter')
  const answer = phone.page.getByRole('alertdialog').getByRole('button').first()
  await expect.poll(() => answer.evaluate((it) => it === document.activeElement)).toBe(true)
  // A second press without a release in between is what a held key sends. It comes once the answer
  // has the focus, which is when it could do harm; that Cancel can still be tapped shows that no
  // answer was given.
  await keyboard.down('Enter')
  await keyboard.up('Enter')
  await phone.tap('Cancel')
  await phone.back()
  await phone.seesNo('Delete all documents')
})

test('where a question comes up beneath the finger, a slow second touch gives no answer', async () => {
  const { page } = phone
  // A lower screen makes the answer come to lie just where the first touch was.
  await page.setViewportSize({ width: 390, height: 760 })
  await phone.tap(tab('Account'))
  await phone.tap(server.account.email)
  await phone.tap('Delete my account')
  const point = await phone.reach('Delete my Corvalen Account')
  const answer = page.getByRole('alertdialog').getByText('Delete my Corvalen account')
  expect(await wouldSecondTouchReach('[role=alertdialog] button', point, 1500)).toBe(false)
  // Soon it can be given, and it does lie there.
  const { y } = await phone.reach(answer)
  // Makes sure that the test is about something: the answer lies within 20 pixels of the first
  // touch, so an earlier second one would have hit it.
  expect(Math.abs(y - point.y)).toBeLessThan(20)
  await phone.tap('Cancel')
  // The phone is shared, so its usual size is put back for the tests that follow.
  await page.setViewportSize(PHONE.viewport!)
  await phone.tap(tab('Account'))
  await phone.tap(tab('Library'))
})

test('a slow touch beside a sheet closes it, and presses nothing', async () => {
  const beneath = await phone.reach(row('How Maps Learned'))
  await phone.tap('Library actions')
  await phone.sees('Manage tags')
  await phone.finger.down(beneath)
  // Long enough that the sheet could already be closing while the finger is still down; lifting it
  // must not open the row beneath.
  await setTimeout(300)
  await phone.finger.up()
  await phone.seesNo('Manage tags')
  await phone.sees(row('How Maps Learned'))
})

test.each([
  ['swipe the row', { x: -270, y: 0 }],
  ['scroll the list, which would leave the row', { x: 0, y: -150 }],
])('a finger that has opened the menu of a row does not go on to %s', async (_, way) => {
  const { y } = await phone.reach(row('How Maps Learned'))
  await phone.finger.down({ x: 330, y })
  // The finger stays down until the menu is there, so the movement that follows belongs to the
  // touch that opened it.
  await phone.sees('Note and tags')
  await phone.finger.moveTo({ x: 330 + way.x, y: y + way.y })
  // Gives the row or list time to answer the movement before the finger is lifted; the menu has to
  // be there still.
  await setTimeout(150)
  await phone.finger.up()
  await phone.sees('Note and tags')
  await phone.back()
  await phone.seesNo('Note and tags')
  await phone.sees(row('How Maps Learned'))
})

test('the menu of a document is closed by its cross, however long the words of the title', async () => {
  // One word without a place to break, which could push the cross out of the screen. The document
  // keeps this title for the rest of the run.
  const title = 'Grundstücksverkehrsgenehmigungszuständigkeitsübertragungsverordnung'
  const { documents } = await new TestClient(server).pull()
  const queue = Object.values(documents).find((doc) => doc.title === 'A Queue Is a Promise')!
  server.controls.changeDocument(server.account.email, queue.id, { title })
  await phone.leaveAndReturn()
  await phone.longPress(row(title))
  await phone.tap('Close')
  await phone.seesNo('Note and tags')
})

test('a swipe from the edge opens the drawer, and a view stays open while another tab shows', async () => {
  const { y } = await phone.reach(row('How Maps Learned'))
  await phone.finger.scroll({ x: 10, y }, { x: 330, y })
  await phone.tap('Books')
  await phone.sees(row('Slow Water'))
  // The swipe crosses a row on its way, so it must not have been taken as one that files the
  // document away: no event about location or status may have been sent.
  expect(server.controls.events().map(({ name }) => name)).not.toContainEqual(
    expect.stringMatching(/location|status/),
  )
  await phone.tap(tab('Feed'))
  await phone.tap(tab('Library'))
  await phone.sees(row('Slow Water'))
  // The first tap only brings the tab back with its view still open. This second one, on the tab
  // already showing, closes the view.
  await phone.tap(tab('Library'))
  await phone.sees(row('How Maps Learned'))
})

test('a list keeps its place while another shows, and when a row comes in above', async () => {
  await scrollDown()
  const mark = row('What a Glacier')
  await phone.sees(mark)
  const top = await getTop(mark)
  // Holds on to the element itself, since a search by role passes over what is hidden and would
  // not find it while the Feed shows.
  const hidden = (await mark.elementHandle())!
  await phone.tap(tab('Feed'))
  await phone.sees('Add feed')
  expect(Math.round((await hidden.boundingBox())!.y)).toBe(top)
  // A hidden list has to refuse the focus, or Tab would wander through rows that nobody sees.
  await hidden.focus()
  expect(await hidden.evaluate((it) => it === document.activeElement)).toBe(false)
  await phone.tap(tab('Library'))
  await phone.sees('Add document')
  await soon(() => getTop(mark)).toBe(top)

  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((it) => it.triage_status === 'later')!
  const count = phone.page.getByText('14', { exact: true })
  // Moving a document into the list with a fresh time puts a row above the one watched. Without a
  // correction of the scroll position, that one would slide down by a row.
  server.controls.changeDocument(email, id, {
    triage_status: 'new',
    last_status_update: Date.now(),
  })
  await phone.leaveAndReturn()
  // The new count shows that the change has arrived; comparing the place earlier would prove
  // nothing.
  await count.first().waitFor({ state: 'attached' })
  await soon(() => getTop(mark)).toBe(top)
})

test('Home and the list of tags keep their place, too', async () => {
  await phone.tap(tab('Home'))
  const configure = phone.page.getByText('Configure Home')
  await configure.waitFor()
  await scrollDown()
  const homeTop = await getTop(configure)
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find((it) => it.triage_status === 'archive')!
  const names = range(40).map((index) => `topic ${index}`)
  // Forty tags on one archived document make the list long enough to scroll. Each is shown with
  // its number of documents, hence "topic 36 1" below.
  const tags = Object.fromEntries(
    names.map((name) => [name, { name, type: 'manual' as const, created: 1 }]),
  )
  server.controls.changeDocument(email, id, { tags })
  await phone.tap(tab('Library'))
  await phone.tap('Library actions')
  await phone.tap('Manage tags')
  const tag = phone.page.getByRole('button', { name: 'topic 36 1', exact: true })
  await phone.leaveAndReturn()
  for (let turn = 0; turn < 4; turn++) await scrollDown()
  await phone.sees(tag)
  const tagTop = await getTop(tag)
  await phone.tap(tag)
  await phone.sees('Tag actions')
  await phone.back()
  await soon(() => getTop(tag)).toBe(tagTop)
  await phone.back()
  await phone.tap(tab('Home'))
  await soon(() => getTop(configure)).toBe(homeTop)
  await phone.tap(tab('Library'))
})

test('Tab goes through the rows as they are shown, and round in a sheet or drawer', async () => {
  const { keyboard } = phone.page
  await scrollDown()
  await scrollDown()
  await phone.sees(row('Discover Marlowick'))
  await row('Discover Marlowick').focus()
  const places: number[] = []
  for (let press = 0; press < 24; press++) {
    await keyboard.press('Shift+Tab')
    // Notes where the row that holds the focus lies in the list, not on the screen, because the
    // list scrolls along as the focus moves.
    places.push(
      await phone.page.evaluate(
        () => document.activeElement!.closest<HTMLElement>('[style*=absolute]')!.offsetTop,
      ),
    )
  }
  // Two stops a row, none of which is passed over.
  const steps = [...new Set(places)].map((place, index, all) => place - (all[index - 1] ?? place))
  // Places of 900, 900, 800, 800 and 700 become 900, 800 and 700, and so the steps 0, -100 and
  // -100. The first has nothing before it and is left out; the others must be equal, so no row is
  // skipped, and negative, so the way leads upwards.
  expect(new Set(steps.slice(1)).size).toBe(1)
  expect(steps[1]).toBeLessThan(0)

  await phone.tap(tab('Library'))
  const sheet = phone.page.getByRole('dialog', { name: 'Library actions' })
  const drawer = phone.page.locator('[tabindex="-1"]', { hasText: 'Books' }).last()
  for (const [name, holder] of [
    ['Library actions', sheet],
    ['Open menu', drawer],
  ] as const) {
    const opener = phone.page.getByRole('button', { name })
    await opener.press('Enter')
    await soon(() => hasFocus(holder)).toBe(true)
    // Goes over the end in both directions: back from the first stop, forward again, and back once
    // more. The focus must not leave the sheet or drawer at any step.
    for (const key of ['Shift+Tab', 'Tab', 'Tab', 'Shift+Tab', 'Shift+Tab']) {
      await keyboard.press(key)
      expect(await hasFocus(holder)).toBe(true)
    }
    await phone.back()
    // Closing gives the focus back to the button, so that a reader by key goes on from where they
    // were.
    await soon(() => hasFocus(opener)).toBe(true)
  }

  await phone.sees(row('How Maps Learned'))
  await row('How Maps Learned').press('Enter')
  await phone.page.frameLocator('iframe').getByRole('heading').first().waitFor()
  await phone.back()
  await soon(() => hasFocus(row('How Maps Learned'))).toBe(true)

  await phone.longPress(row('How Maps Learned'))
  await phone.sees('Note and tags')
  await phone.back()
  await phone.seesNo('Note and tags')

  // Its row may be another document's by then, which Enter would open.
  await row('How Maps Learned').focus()
  await scrollDown()
  await scrollDown()
  await soon(() => phone.page.evaluate(() => document.activeElement?.tagName)).toBe('BODY')
})

test('a pull refreshes the feed: what was seen leaves it', async () => {
  await phone.tap(tab('Feed'))
  const first = phone.page.getByRole('article').first()
  // Looked up by its name, because the locator for the first article would point to the next one
  // as soon as this one is gone.
  const seen = row((await first.getAttribute('aria-label'))!)
  await phone.longPress(first)
  await phone.tap('Mark as seen')
  await phone.sees('Mark as unseen')
  await phone.back()
  const from = await phone.reach(seen)
  // Pulls the list down by 250 pixels from its top, which is what asks for a refresh; until then
  // the article may stay although it is seen.
  await phone.finger.scroll(from, { x: from.x, y: from.y + 250 })
  await phone.seesNo(seen)
})

test('Home is put in order by keyboard, and its strips rest at a page', async () => {
  await phone.tap(tab('Home'))
  await phone.tap('Configure Home')
  await phone.tap('Add Articles')
  const handle = phone.page.getByRole('slider', { name: 'Move Articles' })
  // Each press moves the new section up by one place. The value is awaited before the next press,
  // so that none is lost while the list is being rearranged.
  for (let place = 4; place >= 1; place--) {
    await handle.press('ArrowUp')
    await soon(() => handle.getAttribute('aria-valuenow')).toBe(String(place))
  }
  await phone.tap('Done')
  await soon(() => phone.page.getByRole('heading').nth(1).innerText()).toBe('Articles')

  const cards = phone.page.getByRole('article')
  const { y } = await phone.reach(cards.first())
  const getLeft = async (index: number) => (await cards.nth(index).boundingBox())!.x
  const left = await getLeft(0)
  // The finger moves only 70 pixels, yet the strip has to come to rest a whole page on: the fourth
  // card then stands where the first was, give or take 4 pixels.
  await phone.finger.scroll({ x: 300, y }, { x: 230, y })
  await soon(async () => Math.abs((await getLeft(3)) - left)).toBeLessThan(4)
})

test('the menu of a document closes when another device deletes it', async () => {
  const client = new TestClient(server)
  const title = 'How Maps Learned'
  await phone.tap(tab('Library'))
  await phone.tap(row(title).getByRole('button', { name: 'Document actions' }))
  await phone.sees('Delete document')
  const documents = Object.values((await client.pull()).documents)
  const { id } = documents.find((document) => document.title?.startsWith(title))!
  // Deletes through the server as another device would, while the menu stands open on the phone;
  // the change arrives when the phone returns. This has to stay last, as earlier tests need the
  // document.
  await client.push([{ op: 'remove', path: `/documents/${id}` }])
  await phone.leaveAndReturn()
  await phone.seesNo(phone.page.getByRole('dialog'))
  await phone.seesNo(row(title))
})
