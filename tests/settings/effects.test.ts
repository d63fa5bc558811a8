/*
 * Changes settings on the Account tab and checks what they do elsewhere in the app, or what the
 * server has stored. The table of cases drives most of it: a case's taps are made first, then the
 * library is opened and the effect is checked there. One phone and one account serve the whole
 * file, so settings pile up from case to case, and each effect has to end on the library's tab for
 * the next case. The separate tests after the table start from what the cases have left.
 */
import { afterEach, beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone, type Target } from '../openAsPhone'
import { openMenu, pressInBars } from '../reading/byFinger'
import { getText } from '../reading/reader'
import { answerAlert, inSettings, openTab } from './settingsOnPhone'

/** Far enough down the list that no case moves it away. */
const ARTICLE = 'Getting Started with Ombrel'

let server: RunningServer
let phone: Phone

/** The browser grants none while nobody looks at its screen. */
const WAKE_LOCKS = `
  heldWakeLocks = 0
  navigator.wakeLock.request = async () => {
    heldWakeLocks++
    return { release: async () => heldWakeLocks-- }
  }`

beforeAll(async () => {
  server = await serveApp()
  // An init script runs before the page's own scripts on every load, so the replacement is there
  // in time and the count starts again at 0 after a reload. The undeclared variable becomes a
  // global, which a later test reads by its name.
  phone = await openAsPhone(server, { prepare: (page) => page.addInitScript(WAKE_LOCKS) })
})
// Checked after every test, so that an error in the page shows up at the test that caused it.
afterEach(() => expect(phone.errors).toEqual([]))

/**
 * Rows that are in the page but hidden would shift the indexes, so they are left out.
 */
const rows = () => phone.page.getByRole('article').filter({ visible: true })
const titleOfRow = async (index: number) => (await rows().nth(index).getAttribute('aria-label'))!
const seesDocument = (title: string) =>
  phone.sees(getText(phone.page).getByText(title, { exact: true }).first())
/**
 * Reads the settings from the server and not from the phone, so it passes only once the change has
 * been sent.
 */
const pollSettings = () =>
  expect.poll(() => server.controls.readState(server.account.email)['settings'], {
    timeout: 20_000,
  })

/**
 * A target can be a function because the table is built while the file loads, before there is a
 * phone to make a locator from. It is also needed where a page and the switch on it bear the same
 * name.
 */
interface Case {
  /** What is tapped in the settings. */
  way: (string | RegExp | (() => Target))[]
  /** Begins on the library's tab, and ends there. */
  effect: () => Promise<unknown>
}

const CASES: Record<string, Case> = {
  'a swipe does what was chosen for it': {
    way: ['Customize swipes', /^Long swipe to the right/, 'Delete document', 'Back'],
    async effect() {
      const title = await titleOfRow(1)
      const { y } = await phone.reach(rows().nth(1))
      // Taken before the swipes, so that the tap further down can follow the flick at once,
      // without a search for the tab in between.
      const accountTab = await phone.reach(phone.page.getByRole('tab', { name: 'Account' }))
      await phone.finger.drag({ x: 60, y }, { x: 200, y }, { x: 370, y })
      await phone.glimpses(/deleted/i)
      await phone.seesNo(title)
      // A screen reader reads them out as they stand in the document.
      const tops = await rows().evaluateAll((all) => all.map((it) => it.getBoundingClientRect().y))
      // `toSorted` leaves `tops` in the order of the document, so this compares that order with
      // the one on the screen.
      expect(tops).toEqual(tops.toSorted((a, b) => a - b))

      // After so quick a swipe, the very next tap counts too.
      await phone.finger.flick({ x: 60, y }, { x: 370, y })
      await phone.finger.tap(accountTab)
      await phone.sees('Customize swipes')
      await openTab(phone, 'Library')
    },
  },
  'auto-advance opens the next document': {
    way: ['Auto-advance', () => phone.page.getByRole('switch', { name: 'Auto-advance' }), 'Back'],
    async effect() {
      // Both titles are read up front, since archiving the first changes which row stands where.
      const [first, next] = [await titleOfRow(0), await titleOfRow(1)]
      await phone.tap(first)
      await seesDocument(first)
      await pressInBars(phone, 'Move to archive')
      await seesDocument(next)
      await phone.back()
    },
  },
  'articles open in the long-form view': {
    way: ['Long-form defaults', 'Articles', 'Back'],
    async effect() {
      await phone.tap(ARTICLE)
      await seesDocument(ARTICLE)
      // Being in the page is enough, as the button need not be visible while reading.
      await phone.page.getByTestId('stylesButton').waitFor({ state: 'attached' })
      await phone.back()
    },
  },
  'articles open in pages, which turn at once; no tap calls the bars, and nothing leads back': {
    way: [
      ...['Tap-to-open UI', 'Return indicator'],
      ...['Paged scrolling defaults', 'Articles', 'Back'],
      ...['E-ink mode', 'Reduce page animations', 'Back'],
    ],
    async effect() {
      await phone.tap(ARTICLE)
      await seesDocument(ARTICLE)
      const root = getText(phone.page).locator('.document-root')
      // The text moves left as pages turn, so its left edge is below 0 after a tap on the right
      // and at 0 again on the first page.
      const pollLeft = () => expect.poll(async () => (await root.boundingBox())!.x)
      await phone.finger.tap({ x: 400, y: 400 })
      await pollLeft().toBeLessThan(0)
      expect(await root.evaluate((it) => getComputedStyle(it).transitionDuration)).toBe('0s')
      await phone.finger.tap({ x: 10, y: 400 })
      await pollLeft().toBe(0)
      expect(await phone.page.getByText(/^Return to/).count()).toBe(0)
      await openMenu(phone)
      await phone.sees('Document info')
      // The first tap may put the bars away that the menu brought up. The second would call them
      // back if a tap still did so.
      for (let tap = 0; tap < 2; tap++) {
        await phone.finger.tap({ x: 200, y: 600 })
        await phone.cannotReach('Document info')
      }
      await pressInBars(phone, 'Appearance')
      await phone.sees(phone.page.getByRole('radio', { name: 'Paged scroll', checked: true }))
      await phone.tap('Done')
      await phone.back()
    },
  },
  'the digest and the assistant are switched for the whole account': {
    way: ['Enable Daily Digest', 'Enable Whisperkind (AI)'],
    async effect() {
      await pollSettings().toMatchObject({
        digest: { enabled: false },
        isWhisperkindEnabled: false,
      })
      await phone.tap(ARTICLE)
      await seesDocument(ARTICLE)
      await pressInBars(phone, 'Document actions')
      // The menu has to be open before the count, or finding no assistant in it would mean
      // nothing.
      await phone.sees('Find in document')
      expect(await phone.find('Whisperkind').count()).toBe(0)
      await phone.back()
      await phone.back()
    },
  },
  'the default view opens after a restart, and every switch is as it was left': {
    way: [
      ...['Default view', () => phone.page.getByRole('radio', { name: 'Feed' }), 'Back'],
      ...['Open links in Ombrel', 'Ask to paste URLs', 'Volume button page turns'],
    ],
    async effect() {
      // The reload waits until the server has the new default, so it cannot overtake the change.
      await pollSettings().toMatchObject({ defaultPage: 'feed' })
      await phone.page.reload()
      await phone.sees('Feed actions')
      await openTab(phone, 'Account')
      await phone.sees('Volume button page turns')
      // Gathers the switches by label. The screen lock was not touched by any case and must still
      // be on; the other three were tapped once each.
      const switches = await phone.page
        .getByRole('switch')
        .evaluateAll((all) =>
          Object.fromEntries(all.map((it) => [it.ariaLabel, (it as HTMLInputElement).checked])),
        )
      expect(switches).toMatchObject({
        'Keep screen awake': true,
        'Open links in Ombrel': false,
        'Ask to paste URLs': false,
        'Volume button page turns': true,
      })
      await openTab(phone, 'Library')
    },
  },
}

test.each(Object.entries(CASES))('%s', async (_name, { way, effect }) => {
  await openTab(phone, 'Account')
  // A tap can change the screen, so each function is called just before its own tap.
  for (const target of way) await phone.tap(typeof target === 'function' ? target() : target)
  await openTab(phone, 'Library')
  await phone.sees(rows().first())
  await effect()
})

test('the screen is kept awake only while that is wanted', async () => {
  const pollLocks = () => expect.poll(() => phone.page.evaluate('heldWakeLocks'))
  // One lock is held from the start. Switching the setting off has to release it, which brings the
  // count back to 0.
  await pollLocks().toBe(1)
  await inSettings(phone, 'Keep screen awake')
  await pollLocks().toBe(0)
})

test('a book has its own styles only while they are wanted', async () => {
  const pollFont = () =>
    expect.poll(() =>
      getText(phone.page)
        .locator('#document-text-content p')
        .first()
        .evaluate((it) => getComputedStyle(it).fontFamily),
    )
  await openTab(phone, 'Home')
  await phone.tap('Books')
  await phone.tap('The Surveyor’s Apprentice')
  // The text counts as shown only when its root has lost the `transparent` class.
  await getText(phone.page).locator('.document-root:not(.transparent)').waitFor()
  await pollFont().toContain('Georgia')
  await pressInBars(phone, 'Appearance')
  await phone.tap('More style options')
  // The book's own font is in use first. This tap switches it off, and the app's font takes its
  // place.
  await phone.tap('Original EPUB styles')
  await pollFont().toContain('Source Serif')
  await phone.tap('Done')
  await phone.back()
  await openTab(phone, 'Library')
  await phone.sees(rows().first())
})

test('another workflow moves the documents that it announced, but only after "Move"', async () => {
  const title = await titleOfRow(0)
  await inSettings(phone, 'Library configuration', 'Classic')
  await phone.glimpses(/^\d+ documents will move from Inbox to Later\.$/)
  // Cancelling must leave the old workflow chosen. The second attempt goes through, and only then
  // does the server get the new list of locations.
  await answerAlert(phone, 'Cancel')
  await phone.sees(phone.page.getByRole('radio', { name: /^Triage/, checked: true }))
  await phone.tap('Classic')
  await answerAlert(phone, 'Move')
  await pollSettings().toMatchObject({ documentLocations: ['feed', 'later', 'archive'] })
  await phone.back()

  await openTab(phone, 'Library')
  await phone.seesNo(phone.page.getByRole('tab', { name: 'Inbox' }))
  await phone.sees(phone.page.getByRole('tab', { name: 'Later', selected: true }))
  // This title stood first in the library before the change, and has to turn up under Later now
  // that Inbox is gone.
  await phone.sees(title)
})

test('the help opens as a document', async () => {
  await inSettings(phone, 'View help documentation')
  await phone.sees(getText(phone.page).locator('#document-text-content p').first())
})
