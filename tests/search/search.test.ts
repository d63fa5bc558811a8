/*
 * Searches the library on a phone and checks the results, their snippets and how the list scrolls.
 * One phone and page serve all the tests, and before the first of them the setup waits until a
 * phrase from inside a text is found, which shows that the index is filled. The tests build on
 * each other: the connection is cut in the first and restored only when a correction from the
 * server is needed, and the last one leaves the page's timers altered.
 */
import type { Page } from 'playwright-core'
import { beforeAll, expect, test, vi } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openAsPhone, type Phone } from '../openAsPhone'
import { closeText, openText } from '../reading/byFinger'
import { inSettings, openTab } from '../settings/settingsOnPhone'

const GLACIER = 'What a Glacier Sounds Like'

const searchField = (page: Page) => page.getByPlaceholder('Search your Library')

/**
 * Empties the field before filling it, so that asking again for the same words starts a new
 * search. A missing result gives false after two seconds instead of an error, which lets callers
 * try until the index has caught up.
 */
async function isFound(page: Page, text: string): Promise<boolean> {
  await searchField(page).fill('')
  await searchField(page).fill(text)
  const line = page.getByText(`Results for "${text}"`)
  return line.waitFor({ timeout: 2000 }).then(
    () => true,
    () => false,
  )
}

let server: RunningServer
let phone: Phone
let page: Page

beforeAll(async () => {
  server = await serveApp()
  phone = await openAsPhone(server)
  page = phone.page
  await phone.tap('Search')
  await phone.tap(searchField(page))
  // The texts follow a while after the library.
  await vi.waitUntil(() => isFound(page, 'fjord microphone'), 60_000)
  await phone.seesNo(/until Ombrel finishes indexing/)
})

test('finds a word of a text offline, and remembers the search once a result was opened', async () => {
  const field = searchField(page)
  // From here on results can only come from the phone itself.
  await page.context().setOffline(true)
  await field.fill('frying bacon')
  await page.getByText('1 Results for "frying bacon"').waitFor()
  await field.fill('melting closely')
  await page.getByText('1 Results for "melting closely"').waitFor()
  const match = page.getByText('melting closely', { exact: true })
  // The matching words stand in an element of their own, which must be bold.
  expect(await match.evaluate((element) => getComputedStyle(element).fontWeight)).toBe('700')
  await field.fill('xylophone')
  await page.getByText('No results found').waitFor()

  await field.fill('melting')
  await openText(phone, GLACIER)
  const text = page.frameLocator('[data-testid=readingPage] iframe')
  await text.getByText('Lower a microphone').waitFor()
  await closeText(phone)
  // The search is remembered because a result was opened from it. An empty field then lists it,
  // and a tap runs it again.
  await field.fill('')
  await page.getByText('Recent searches').waitFor()
  await phone.tap('melting')
  await page.getByText('Results for "melting"').waitFor()
}, 120_000)

test('results begin at the top, and show their matches as the text has them', async () => {
  await expect.poll(() => isFound(page, 'promise void')).toBe(true)
  await page.getByText('<').first().waitFor()
  // The snippet comes from a text with code in it. Its angle brackets must show as such, not as
  // their escaped form.
  expect(await page.getByText('&lt;').count()).toBe(0)

  // In the sample library this word stands late in the snippets of rows with long titles.
  await expect.poll(() => isFound(page, 'people')).toBe(true)
  const matches = page.getByText(/^people$/i)
  await matches.nth(2).waitFor()
  // Looks at the first marked match of each snippet and keeps those that lie below the visible
  // part: if the snippet ends at 300, a match that begins at 296 counts as cut off. Returning the
  // texts makes a failure say which rows are meant.
  const cutOff = await matches.evaluateAll((elements) =>
    elements
      .filter((it) => it.parentElement!.querySelector('[style*=background]') === it)
      .filter(
        (it) =>
          it.getBoundingClientRect().top > it.parentElement!.getBoundingClientRect().bottom - 5,
      )
      .map((it) => it.parentElement!.textContent),
  )
  expect(cutOff).toEqual([])

  // Takes the greatest offset of all the boxes on the page, so it need not know which of them
  // scrolls.
  const readOffset = () =>
    page.evaluate(() =>
      Math.max(...[...document.querySelectorAll('div')].map((it) => it.scrollTop)),
    )
  await expect.poll(() => isFound(page, 'the')).toBe(true)
  // More rows come as one scrolls on.
  const scrollOn = async () => {
    await phone.finger.scroll({ x: 200, y: 750 }, { x: 200, y: 200 })
    return readOffset()
  }
  await expect.poll(scrollOn).toBeGreaterThan(1800)
  // The list is far down by now. A new search must not keep that offset, which could lie beyond
  // its fewer rows.
  await searchField(page).fill('water')
  await page.getByText('Results for "water"').waitFor()
  await expect.poll(readOffset).toBe(0)
})

test('a result that was found by its author shows another once that is corrected', async () => {
  await page.context().setOffline(false)
  const { documents } = await new TestClient(server).pull()
  const { id, author } = Object.values(documents).find(({ title }) => title === GLACIER)!
  await expect.poll(() => isFound(page, author!)).toBe(true)
  // The words in the field are still the old author's name, and the row that they found must take
  // on the new one.
  server.controls.changeDocument(server.account.email, id, { overrides: { author: 'Ada Søren' } })
  await phone.leaveAndReturn()
  await phone.sees('Ada Søren')
})

test('finds the texts again after its index was cleared', async () => {
  await inSettings(phone, 'Debugging', 'Clear search database and content')
  await phone.glimpses('Search database and content cache cleared.')
  await openTab(phone, 'Search')
  // The index is rebuilt from nothing, hence the long wait.
  await vi.waitUntil(() => isFound(page, 'fjord microphone'), 60_000)
})

test('a list may become shorter before the browser has told the sizes of its rows', async () => {
  // Timers with no delay or a delay of zero now run after 1500 milliseconds, while the others keep
  // theirs. That holds back work put off until just after a layout, so the searches below can
  // change the list first.
  await page.evaluate(() => {
    const { setTimeout } = window
    const wait = (task: TimerHandler, ms?: number, ...rest: unknown[]) =>
      setTimeout(task, ms || 1500, ...rest)
    Object.assign(window, { setTimeout: wait })
  })
  // Goes from a word with many results to a phrase with few, twice, so that rows vanish while work
  // for them is still waiting.
  for (const text of ['the', 'frying bacon', 'water', 'melting closely']) {
    await searchField(page).fill(text)
    await page.getByText(`Results for "${text}"`).waitFor()
  }
  // Those timers that were set before have run by then.
  await page.evaluate(() => new Promise((done) => setTimeout(done)))
  expect(phone.errors).toEqual([])
})
