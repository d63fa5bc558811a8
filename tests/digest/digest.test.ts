/*
 * Drives a phone browser through the daily digest, and through the feed paged in the same way,
 * against a server whose state the tests read and change directly. The server and the phone are
 * shared, and a test goes on from the screen, the page and the documents that the one before it
 * left, so their order matters. Moves are made by finger, wheel, key or button. Their outcome is
 * read from the page that the pager rests on, the card that fills the screen, and what has reached
 * the server.
 */
import { setTimeout } from 'node:timers/promises'
import { omit, range } from 'lodash-es'
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { PHONE } from '../finger'
import { openAsPhone, type Phone } from '../openAsPhone'

let server: RunningServer
let phone: Phone

beforeAll(async () => {
  server = await serveApp()
  server.controls.isInUse = true
  // Takes the digest out of the settings and the views and keeps the rest, so that the first test
  // finds it switched off. This has to be done before the phone opens the app.
  server.controls.changeState(server.account.email, {
    settings: { ...(getState()['settings'] as object), digest: undefined },
    filteredViews: omit(getViews(), 'todays-digest'),
  })
  phone = await openAsPhone(server)
})
afterEach(async () => {
  // Comes before the check of errors, so that a test that fails while offline does not leave the
  // next one offline too.
  await phone.page.context().setOffline(false)
  expect(phone.errors).toEqual([])
})

/**
 * `manualOverride` holds the ids of the digest's documents in the order of its cards.
 */
interface DigestView {
  expires_at: number
  sortRules: [{ manualOverride: string[] }]
}

const GONE = 'This document is no longer in your library'

/**
 * Changes reach the server, and come back from it, some time after the tap, so what depends on
 * them is read again until it fits.
 */
const soon = <T>(read: () => T | Promise<T>) => expect.poll(read, { timeout: 40_000 })
const tab = (name: string) => phone.page.getByRole('tab', { name, exact: true })
const header = (text: string) =>
  phone.glimpses(phone.page.getByRole('heading', { name: text, exact: true }))
const getState = () => server.controls.readState(server.account.email)
const getViews = () => getState()['filteredViews'] as Record<string, DigestView>
const getDigest = () => getViews()['todays-digest']!
/**
 * Counts documents, not pages. The two agree up to page 4; page 5 holds "Continue" and no
 * document, so document 5 is on page 6 and document 7 on page 8.
 */
const getDocument = (page: number) =>
  server.controls.readDocument(
    server.account.email,
    getDigest().sortRules[0].manualOverride[page]!,
  )!
const changeDigest = (changes: Partial<DigestView>) =>
  server.controls.changeState(server.account.email, {
    filteredViews: { ...getViews(), 'todays-digest': { ...getDigest(), ...changes } },
  })
/**
 * Moves the finger up from 650, by default to 450. The longest flick used here, 550, ends at 100.
 */
async function flick(length = 200) {
  await phone.canMove()
  await phone.finger.flick({ x: 200, y: 650 }, { x: 200, y: 650 - length })
}
/** In pages, as a fraction. */
const getPlace = () =>
  phone.page
    .locator('[style*=scroll-snap-type]')
    .evaluate((it) => it.scrollTop / (it.clientHeight - 10))
/** Names the card that reaches from the top of the screen to its bottom. */
const getShownCard = () =>
  phone.page.locator('[style*=scroll-snap-type] [aria-label^="Open "]').evaluateAll(
    (cards) =>
      cards.find((card) => {
        const { top, bottom } = card.getBoundingClientRect()
        // The bounds allow for a small gap around the card. While the pager glides no card may fit
        // them, and the result is then undefined.
        return Math.abs(top) < 10 && Math.abs(bottom - innerHeight) < 30
      })?.ariaLabel,
  )
/** Also where the card held another document before. */
async function showsOwnPreview() {
  // The label reads "Open " and the title, so the rest of it must equal the heading inside the
  // card's own frame. The frame may be filled later than the label, hence the polling.
  const label = (await getShownCard())!
  const card = phone.page.getByLabel(label, { exact: true }).locator('..')
  const title = card.getByTitle('Preview').contentFrame().locator('h1')
  await soon(() => title.textContent()).toBe(label.slice('Open '.length))
}
/** Twice in a row: a flick may pass a page on its way. */
const restsOn = (page: number) =>
  soon(async () => [await getPlace(), await setTimeout(200).then(getPlace)]).toEqual([page, page])

test('the digest is switched on, and goes one card a flick, a turn of the wheel or a key', async () => {
  await phone.tap(tab('Home'))
  await phone.tap('Enable daily digest')
  await soon(getDigest).toBeDefined()
  // Eleven documents: five to review from the feed, and six to revisit later.
  await phone.tap(phone.page.getByRole('button', { name: 'Daily Digest 11' }))
  await header('Review Feed 1 / 5')
  const preview = phone.page.getByTitle('Preview').first().contentFrame()
  await preview.locator('#document-text-content p').first().waitFor()

  await flick()
  await restsOn(1)
  // The wheel scrolls what lies beneath the mouse, so it is first brought over the pager.
  await phone.page.mouse.move(200, 400)
  await phone.page.mouse.wheel(0, 120)
  await restsOn(2)
  await phone.page.keyboard.press('ArrowDown')
  await restsOn(3)
  await header('Review Feed 4 / 5')
  const card = await getShownCard()
  // From the last button, Tab must go to the card on the screen and not to one of those already
  // passed, which come earlier in the pager.
  await phone.page.getByRole('button', { name: 'Next page' }).focus()
  await phone.page.keyboard.press('Tab')
  expect(await phone.page.evaluate(() => document.activeElement!.ariaLabel)).toBe(card)
  // Pages 0 to 2 have been passed and page 3 is on the screen. The poll ends once the first three
  // are marked and the fourth is not.
  await soon(() => [0, 1, 2, 3].map((page) => Boolean(getDocument(page).firstOpenedAt))).toEqual([
    true,
    true,
    true,
    false,
  ])
})

test('a card saves and opens its document, and the digest opens where it was left', async () => {
  // The digest still rests on page 3. Saving the document elsewhere must not take its card out:
  // the header says 4 / 5 again further down.
  await phone.tap('Save to Later')
  await soon(() => getDocument(3).triage_status).toBe('later')
  await phone.tap('Tags')
  await phone.sees(phone.page.getByRole('dialog'))
  await phone.back()
  await phone.tap(`Open ${getDocument(3).title}`)
  // The digest's own button lies beneath the opened document and must be out of reach until that
  // is closed.
  await phone.cannotReach('Exit')
  await phone.back()
  await phone.tap('Exit')
  await phone.tap('Daily Digest')
  await header('Review Feed 4 / 5')
  await restsOn(3)
  // This is the card on page 8, further on than the digest has come, so the next test meets it on
  // its way.
  server.controls.changeDocument(server.account.email, getDocument(7).id, {
    deleted_at: Date.now(),
  })
  await phone.leaveAndReturn()
  await soon(() => phone.page.getByText(GONE).count()).toBe(1)
})

test('the rest is worked through offline, past a deleted document, to the end', async () => {
  await phone.page.context().setOffline(true)
  // Page 4 is the last card of the feed's part, page 5 the one with "Continue".
  for (const page of [4, 5]) {
    await phone.tap('Next page')
    await restsOn(page)
  }
  // The next card's "Archive" comes beneath the finger.
  const finger = await phone.reach('Continue')
  for (const wait of [0, 500]) {
    await setTimeout(wait)
    await phone.finger.tap(finger)
  }
  await restsOn(6)
  await header('Revisit Later 1 / 6')
  await phone.tap('Archive')
  await phone.glimpses('Moved to Archive')
  await phone.sees(phone.page.getByRole('button', { name: 'Archive', pressed: true }))
  for (const page of [7, 8, 9, 10, 11]) {
    await flick()
    await restsOn(page)
    if (page === 8) await phone.sees(GONE)
  }
  // Page 11 was the last card, so this flick leads to the closing page.
  await flick()
  await phone.tap('Done')
  await phone.sees('Digest done')
  await phone.page.context().setOffline(false)
  // What was done offline is sent only now. Once the end of the digest has arrived, the archiving,
  // which was done before it, is expected to be there as well and is read without polling.
  await soon(() => getState()['dailyDigestProgress']).toMatchObject({ done: true })
  expect(getDocument(5).triage_status).toBe('archive')
})

test('a stale digest is shown if no new one comes, and gives way to the next', async () => {
  // Without this call no new digest is made, so the app has only the expired one to show.
  server.controls.orderFault({
    path: '/ombrel/api/trigger_cloud_syncs/',
    status: 500,
    times: 'always',
  })
  const [{ manualOverride }] = getDigest().sortRules
  changeDigest({
    expires_at: Date.now() - 1,
    // The last one was deleted before this device could hear of it.
    sortRules: [
      { ...getDigest().sortRules[0], manualOverride: manualOverride.with(-1, 'unknown') },
    ],
  })
  // The index counts from 0, so the digest must open at 2 / 5.
  server.controls.changeState(server.account.email, {
    dailyDigestProgress: { currentIndex: 1, done: false },
  })
  await phone.page.reload()
  await phone.tap(tab('Home'))
  // Eleven less two: the document deleted earlier, and the id that belongs to none. Both are left
  // out, and so the notice of a missing document must not appear either.
  await phone.tap(phone.page.getByRole('button', { name: 'Daily Digest 9' }))
  await phone.sees('Building your Daily Digest')
  await header('Review Feed 2 / 5')
  expect(await phone.page.getByText(GONE).count()).toBe(0)
  await phone.back()
  server.controls.clearFaults()
  await phone.tap('Daily Digest')
  // How many cards the new digest has is left open; what matters is that it starts from its first.
  await phone.glimpses(phone.page.getByRole('heading', { name: /Review Feed 1 / }))
  await phone.back()
})

test('a note on a card is written on while the next digest takes its place', async () => {
  await phone.tap('Daily Digest')
  await phone.tap('Save to Later')
  await phone.tap('More')
  await phone.tap('Note and tags')
  await phone.tap(tab('Note'))
  const note = phone.page.getByPlaceholder('Add a document note...')
  await phone.tap(note)
  await phone.page.keyboard.type('One ')
  // The element itself is kept, as the same selector would also find the pager that replaces it.
  // Once it has left the page, the next digest has taken its place.
  const pager = await phone.page.locator('[style*=scroll-snap-type]').elementHandle()
  // One millisecond is enough to make it another digest.
  changeDigest({ expires_at: getDigest().expires_at + 1 })
  await phone.leaveAndReturn()
  await soon(() => pager!.evaluate((it) => it.isConnected)).toBe(false)
  // Typed without tapping the note again, so the words arrive only if the field has kept its
  // focus, and "One " is still there only if it has kept its text.
  await phone.page.keyboard.type('two')
  expect(await note.inputValue()).toBe('One two')
  await phone.tap('Done')
  await phone.sees('Exit')
  await phone.page.keyboard.press('ArrowDown')
  // The digest is left on page 1, where the last test of all expects to find it.
  await restsOn(1)
  await phone.back()
})

test('the feed is paged as a digest: what was passed is seen, and stays until it is left', async () => {
  await phone.tap(tab('Feed'))
  await phone.tap('Open as digest')
  // This moves the first card's document out of the feed. Its card must be there again when the
  // pager comes back to page 0.
  await phone.tap('Save to Later')
  await phone.sees('Tags')
  const countSeen = () =>
    server.controls.events().filter(({ name }) => name === 'document-opened-first-time').length
  // Earlier tests have opened documents too, so only the events after this moment count.
  const seenBefore = countSeen()
  await flick()
  await restsOn(1)
  await soon(() => countSeen() - seenBefore).toBeGreaterThanOrEqual(1)
  await phone.tap('Previous page')
  await restsOn(0)
  await phone.sees('Tags')
})

test('the hardest flick turns one card, which fills the screen also when that is turned', async () => {
  // Holds on to the frames of the previews. They must still be in the page after four flicks,
  // which shows that they were used again and not replaced.
  const webPages = await phone.page.getByTitle('Preview').elementHandles()
  for (const page of [1, 2, 3, 4]) {
    await flick(550)
    await restsOn(page)
    await showsOwnPreview()
  }
  // The later cards are written into them, as loading a page holds up the next flick.
  const areKept = await Promise.all(webPages.map((page) => page.evaluate((it) => it.isConnected)))
  expect(areKept).not.toContain(false)
  const title = await getShownCard()
  // The height of a page changes with the window, so the pager has to scroll anew to stay on page
  // 4 with the same card.
  for (const size of [{ width: 820, height: 1180 }, PHONE.viewport!]) {
    await phone.page.setViewportSize(size)
    await restsOn(4)
    await soon(getShownCard).toBe(title)
  }
})

test('a pull on the first card takes out what has been seen', async () => {
  // Gathers the cards of pages 4 to 0, all of which the pull must take out.
  const seen = [await getShownCard()]
  for (const page of [3, 2, 1, 0]) {
    await phone.tap('Previous page')
    await restsOn(page)
    seen.push(await getShownCard())
  }
  await phone.finger.drag({ x: 200, y: 200 }, { x: 200, y: 300 }, { x: 200, y: 500 })
  // `undefined` is listed as well, since the poll would otherwise end while no card fills the
  // screen.
  await soon(getShownCard).not.toBeOneOf([...seen, undefined])
  await restsOn(0)
  await phone.tap('Exit')
  await phone.sees('Feed actions')
})

test('the shown card stays when posts come in above it, and they stay unseen', async () => {
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const post = Object.values(documents).find((it) => it.triage_status === 'feed')!
  const addPosts = (name: string, count: number) =>
    range(count).map((index) => {
      const id = `${name} ${index}`
      // Each post is a millisecond newer than the one before, and the newest comes first: "early
      // 24" is on page 0 and "early 23" on page 1.
      const saved = { saved_at: Date.now() + index, firstOpenedAt: undefined, children: [] }
      server.controls.changeDocument(email, id, { ...post, ...saved, title: id })
      return id
    })
  const early = addPosts('early', 25)
  await phone.leaveAndReturn()
  await phone.sees('early 24')
  await phone.tap('Open as digest')
  await phone.sees('Save to Later')
  await flick()
  await restsOn(1)
  expect(await getShownCard()).toBe('Open early 23')

  const late = addPosts('late', 30)
  await phone.leaveAndReturn()
  // Thirty posts have come in above the card, which moves it from page 1 to 31.
  await restsOn(31)
  expect(await getShownCard()).toBe('Open early 23')
  await phone.tap('Tap to open')
  await phone.sees('Open the menu')
  await phone.back()
  await phone.sees('Tap to open')
  await flick()
  await restsOn(32)
  await phone.tap('Previous page')
  await restsOn(31)

  // Another device works through the feed meanwhile.
  late.push(...addPosts('last', 5))
  // These are "early 5" to "early 9", which lie below the shown card. Only the five posts added
  // above it move it, from page 31 to 36.
  for (const id of early.slice(5, 10)) {
    server.controls.changeDocument(email, id, { deleted_at: Date.now() })
  }
  await phone.leaveAndReturn()
  await restsOn(36)
  await soon(getShownCard).toBe('Open early 23')
  await flick()
  await restsOn(37)
  const isSeen = (id: string) => Boolean(server.controls.readDocument(email, id)!.firstOpenedAt)
  // The three that have been on the screen. The 35 posts above were scrolled past only by the
  // pager's own correction, which must not count as seeing them.
  await soon(() => early.filter(isSeen)).toEqual(['early 22', 'early 23', 'early 24'])
  expect(late.filter(isSeen)).toEqual([])
})

test('a card that glides arrives, and no other is seen, when the window changes meanwhile', async () => {
  const { width, height } = PHONE.viewport!
  const sizes = [
    { width: height, height: width },
    // As by the browser's own bars.
    { width, height: height - 56 },
  ]
  for (const [index, size] of sizes.entries()) {
    const page = 38 + index
    await flick()
    // Past the page before, but not necessarily arrived: the window changes while the card still
    // glides.
    await soon(getPlace).toBeGreaterThan(page - 1)
    await phone.page.setViewportSize(size)
    await restsOn(page)
    await phone.page.setViewportSize(PHONE.viewport!)
    await restsOn(page)
  }
  await flick()
  await restsOn(40)
  const isSeen = (index: number) =>
    server.controls.readDocument(server.account.email, `early ${index}`)!.firstOpenedAt
  // With 35 posts above them, "early 24" is on page 35 and "early 19" on page 40, where the flicks
  // have ended. A jump to any other card during a change of size would show up here.
  await soon(() => range(25).filter(isSeen)).toEqual([19, 20, 21, 22, 23, 24])
  await phone.tap('Exit')
})

test('who has come to the end of the feed is led to what comes in later, and from there to the end', async () => {
  const { email } = server.account
  const { documents } = await new TestClient(server).pull()
  const posts = Object.values(documents).filter((it) => it.triage_status === 'feed')
  // With every post marked as opened, the one added next is the only unseen one.
  for (const { id } of posts) {
    server.controls.changeDocument(email, id, { firstOpenedAt: Date.now() })
  }
  // Two posts may be added within the same millisecond; `order` makes sure that the second is the
  // newer.
  const addPost = (id: string, order = 0) => {
    const saved = { saved_at: Date.now() + order, firstOpenedAt: undefined, children: [] }
    server.controls.changeDocument(email, id, { ...posts[0]!, ...saved, title: id })
  }
  addPost('yesterday')
  await phone.tap(tab('Feed'))
  await phone.leaveAndReturn()
  await phone.sees('yesterday')
  await phone.tap('Open as digest')
  await phone.sees('Save to Later')
  expect(await getShownCard()).toBe('Open yesterday')
  await flick()
  await restsOn(1)
  await phone.sees('All caught up')
  addPost('today')
  addPost('today, later', 1)
  await phone.leaveAndReturn()
  // The pager stood on the page after the last card. It must now show the newest post, not stay at
  // the end.
  await soon(getShownCard).toBe('Open today, later')
  await phone.sees('Save to Later')
  // By itself, a digest marks nothing as seen.
  await phone.page.waitForTimeout(500)
  expect(server.controls.readDocument(email, 'today, later')!.firstOpenedAt).toBeUndefined()
  // "today" is on page 1, and page 2 is the end again.
  for (const page of [1, 2]) {
    await flick()
    await restsOn(page)
  }
  await phone.tap('Done')
  await phone.sees('Feed actions')
})

test('each card comes once, also where passing it changes its place in the feed', async () => {
  const { email } = server.account
  const post = server.controls.readDocument(email, 'today')!
  const addPosts = (...ids: string[]) => {
    // Cleared, as the copied post may have been opened already, and the order chosen below depends
    // on it.
    const unseen = { firstOpenedAt: undefined, lastOpenedAt: undefined }
    for (const id of ids) {
      server.controls.changeDocument(email, id, { ...post, ...unseen, title: id })
    }
  }
  addPosts('one', 'other', 'red', 'yellow')
  await phone.leaveAndReturn()
  await phone.sees('yellow')
  await phone.tap('Feed actions')
  await phone.tap('Sort documents')
  await phone.tap('Date last opened')
  await phone.tap('Done')
  await phone.tap(tab('Feed'))
  await phone.tap('Open as digest')
  await phone.sees('Save to Later')
  // Passing a card opens its document and so gives it another place in this order. The pager must
  // still go through the cards as they stood at the start, with none repeated or left out.
  for (const [page, title] of ['one', 'other', 'red'].entries()) {
    await restsOn(page)
    expect(await getShownCard()).toBe(`Open ${title}`)
    await flick()
  }
  await restsOn(3)
  addPosts('late')
  await phone.leaveAndReturn()
  // The new post moves "yellow" one page on, but it stays on the screen. The flick after it must
  // lead to "late", not to a card already passed.
  await restsOn(4)
  expect(await getShownCard()).toBe('Open yellow')
  await flick()
  await soon(getShownCard).toBe('Open late')
  await phone.tap('Exit')
})

test('the digest goes on where it was left also in browsers that tell no end of scrolling', async () => {
  await phone.page.evaluate(() => {
    // Code that looks for this property now takes the browser to have no `scrollend` event. A
    // reload would bring it back, so the app is not loaded again in this test.
    delete (window as Partial<Window>).onscrollend
  })
  await phone.tap(tab('Home'))
  await phone.tap('Daily Digest')
  await phone.sees('Tags')
  await restsOn(1)
  for (const page of [2, 3]) {
    await flick()
    await restsOn(page)
  }
  await phone.tap('Exit')
  await phone.tap('Daily Digest')
  await restsOn(3)
})
