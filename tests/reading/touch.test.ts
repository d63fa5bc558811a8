/*
 * Plays a reader's gestures on emulated phones and checks after them which passages of the open
 * text are highlighted. One server is started for the whole run, while each test opens phones of
 * its own, so highlights and settings that reach the account outlast a test. That makes the order
 * count: the autohighlighting switch is flipped in two tests, and each begins from the state in
 * which the one before left it. Places to touch are looked up from the words just before each
 * gesture, because the page may have moved or changed since the last one.
 */
import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { serveApp } from '../app'
import { openAsPhone, type Phone, type Target } from '../openAsPhone'
import { below, closeText, findHandle, openText, select } from './byFinger'
import { findWords, getHighlights, getText, showWords } from './reader'

const TITLE = 'How Maps Learned to Admit What They Don’t Know'
const HELD_MS = 900

let server: RunningServer
beforeAll(async () => {
  server = await serveApp()
})

/**
 * Each call gives a new phone, so a second call within one test acts as another device of the same
 * account.
 */
async function openOnPhone(title: Target): Promise<Phone> {
  const phone = await openAsPhone(server)
  await openText(phone, title)
  return phone
}

const getNoteField = (page: Page) => page.getByPlaceholder('Add a highlight note...')

test('a highlight is made, noted, resized, merged and parted again with a finger', async () => {
  const phone = await openOnPhone(TITLE)
  const { page, finger } = phone
  // Compares the whole list in its order, so a surplus, lost or misplaced highlight fails as well
  // as a wrong text. It polls because a gesture takes effect a while after the finger has gone.
  const expectHighlights = (...texts: string[]) =>
    expect.poll(() => getHighlights(page)).toEqual(texts)
  await showWords(page, 'The Mountains of Kong')

  await select(phone, 'nearly every good map')
  await expectHighlights('nearly every good map')
  await phone.tap('Note')
  await getNoteField(page).fill('Which maps?')
  // Leaving by Back must keep what was typed: the second phone looks for this note at the end of
  // the test.
  await phone.back()
  await getNoteField(page).waitFor({ state: 'detached' })
  await phone.canMove()
  // A tap within the highlight brings up its handles again, which the drags below need.
  await finger.tap((await findWords(page, 'good map')).start)

  // Neither a trembling tap nor a drag onto a mere blank may cost it its words.
  const end = await findHandle(phone, 'end')
  await finger.drag(end, { x: end.x + 3, y: end.y + 2 })
  // The finger stays down over both moves. The first takes the end to "for ninety", the second
  // goes on below "Africa on", where no words lie, and on lifting the end must still be the one
  // from the first move.
  await finger.down(await findHandle(phone, 'end'))
  for (const words of ['for ninety', 'Africa on']) {
    await finger.moveTo(below((await findWords(page, words)).end), 1)
  }
  await finger.up()
  await expectHighlights('nearly every good map for ninety')

  // Handles shorten as well as lengthen: the start moves past "nearly every", which leaves "good
  // map for ninety".
  await finger.drag(await findHandle(phone, 'start'), below((await findWords(page, 'good')).start))
  const first = 'good map for ninety'
  await expectHighlights(first)

  const second = 'French officer walked'
  await select(phone, second)
  await expectHighlights(first, second)
  // Pulls the start of the second highlight back in two steps. The first stops right behind "for
  // ninety", where the first highlight ends, and the next goes into it at "map for", which makes
  // the two overlap and merge.
  await finger.drag(
    await findHandle(phone, 'start'),
    below((await findWords(page, 'for ninety')).end),
  )
  await finger.drag(
    await findHandle(phone, 'start'),
    below((await findWords(page, 'map for')).start),
  )
  await page.getByText('2 highlights merged').waitFor()
  await expect
    .poll(() => getHighlights(page))
    .toEqual([expect.stringMatching(/^good map.*walked$/)])
  // Undo takes back only the merging. The second highlight then begins with "years", the word that
  // follows "for ninety", because the drag before the merging still counts.
  await phone.tap('Undo')
  await expect.poll(() => getHighlights(page)).toEqual([first, expect.stringMatching(/^years/)])
  await finger.drag(await findHandle(phone, 'start'), below((await findWords(page, second)).start))
  await expectHighlights(first, second)

  // Closing and reopening shows that the highlights were stored and not merely drawn.
  await closeText(phone)
  await openText(phone, TITLE)
  await expectHighlights(first, second)

  // The second phone has only what the server gives it, so both highlights and the note must have
  // got there, through resizing, merging and undoing.
  const { page: other, finger: otherFinger } = await openOnPhone(TITLE)
  await expect.poll(() => getHighlights(other)).toEqual([first, second])
  await showWords(other, first)
  await otherFinger.tap((await findWords(other, 'map for')).start, 2)
  await expect.poll(() => getNoteField(other).inputValue()).toBe('Which maps?')
})

test('the bar of a highlight leaves its handles free', async () => {
  const phone = await openAsPhone(server, { viewport: { width: 360, height: 640 } })
  const { page, finger } = phone
  await openText(phone, TITLE)
  // They end at the right edge, in the middle of the screen.
  const words = 'a range of hills'
  const { start } = await findWords(page, words)
  // Brings the words to half of the 640 pixels of height: if they start at 500, the page scrolls
  // by 180.
  await getText(page)
    .locator('body')
    .evaluate((_, top) => scrollBy({ top, behavior: 'instant' }), start.y - 320)
  await select(phone, words)
  await phone.sees('Delete highlight')
  // The bar is up by now. If it covered the end handle, this drag would begin on the bar and the
  // highlight would not grow.
  await finger.drag(
    await findHandle(phone, 'end'),
    below((await findWords(page, 'row of molars')).end),
  )
  await expect.poll(() => getHighlights(page)).toContain(`${words} like a row of molars`)
})

test('in the first line of a text, too, a highlight can be taken by the knob above it', async () => {
  const phone = await openOnPhone(TITLE)
  const { page, finger } = phone
  await select(phone, 'most of its history')
  const { x, y } = await findHandle(phone, 'start')
  // Touches 18 pixels above the point of the handle. The drag must still take hold of it and
  // shorten the highlight to "its history".
  await finger.drag({ x, y: y - 18 }, below((await findWords(page, 'its history')).start))
  await expect.poll(() => getHighlights(page)).toContain('its history')
})

test('without autohighlighting the button takes what is selected, and scrolling takes nothing', async () => {
  const phone = await openOnPhone(/^Eleven Hours to Lisbon/)
  const { page, finger } = phone
  const paragraphs = getText(page).locator('#document-text-content p')
  const [paragraph, next] = [
    (await paragraphs.nth(1).textContent())!,
    (await paragraphs.nth(2).textContent())!,
  ]
  await showWords(page, paragraph.slice(0, 20))
  // With autohighlighting on, a double tap marks the whole paragraph and not only the word under
  // the finger.
  await finger.tap((await findWords(page, paragraph.slice(3, 20))).start, 2)
  await expect.poll(() => getHighlights(page)).toEqual([paragraph])

  await phone.tap('More actions')
  await phone.tap(page.getByRole('switch'))
  await phone.tap('Done')
  await page.getByText('Toggle autohighlighting').waitFor({ state: 'detached' })

  // Takes four words in a row without capitals or punctuation, the first of at least four letters:
  // "He said that under the low clouds" would give "said that under the".
  const words = next.match(/[a-z]{4,}( [a-z]+){3}/)![0]
  await showWords(page, words)
  await select(phone, words)
  // Scrolls by 40 pixels while the words are selected. The selection must outlast this, for the
  // button takes it afterwards, and the list must still hold nothing but the paragraph.
  await finger.drag({ x: 150, y: 600 }, { x: 150, y: 560 })
  expect(await getHighlights(page)).toEqual([paragraph])
  await phone.tap('Highlight')
  await expect.poll(() => getHighlights(page)).toEqual([paragraph, words])

  // The next test begins with it.
  await finger.tap((await findWords(page, words)).start)
  await phone.tap('More actions')
  await phone.tap(page.getByRole('switch'))
  await phone.tap('Done')
  await phone.seesNo('Toggle autohighlighting')
})

test('a second touch on a button of the bar marks nothing in the text below', async () => {
  const phone = await openOnPhone('A Queue Is a Promise')
  const { page, finger } = phone
  const words = 'Most home-made queues'
  const known = 'Graph the age of the oldest job.'
  // This text already has a highlight of its own, which comes after those made here. Without
  // arguments that one alone is expected.
  const expectHighlights = (...texts: string[]) =>
    expect.poll(() => getHighlights(page)).toEqual([...texts, known])
  await select(phone, words)
  await expectHighlights(words)
  await phone.tap('More actions')
  await phone.tap(page.getByRole('switch'))
  await phone.tap('Done')
  await phone.seesNo('Toggle autohighlighting')

  await finger.tap((await findWords(page, words)).start)
  // The bar goes away with the first touch, so the second could fall through to the words beneath
  // and mark them, which the list would show.
  await phone.tapTwice('Delete highlight')
  await expectHighlights()
  await select(phone, words)
  await phone.tapTwice('Highlight')
  await expectHighlights(words)
  await finger.tap((await findWords(page, words)).start)
  await phone.tap('Delete highlight')
  await expectHighlights()

  // Whoever takes their time means the paragraph.
  await phone.canMove()
  await finger.tap((await findWords(page, words)).start, 2)
  await expectHighlights(expect.stringMatching(`^${words} keep`))
})

test('Back closes a text in which the same word was held twice', async () => {
  const phone = await openOnPhone('A Queue Is a Promise')
  const { page, finger } = phone
  const [word] = (await getText(page)
    .locator('#document-text-content p')
    .first()
    .textContent())!.match(/\w{5,}/)!
  const { start } = await findWords(page, word)
  // Both holds rest on the same point for 900 milliseconds, so the second one meets the word
  // already selected.
  for (let hold = 0; hold < 2; hold++) await finger.longPress(start, () => setTimeout(HELD_MS))
  await closeText(phone)
  await phone.reach('Account')
})
