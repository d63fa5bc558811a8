import type { Page } from 'playwright-core'
import { closeArticle, listArticles, openArticle, serveArticles } from './articles'
import { compare, type Report } from './measure'
import { CLOSING_MS } from './opening'
import { startReader, withApp } from './reader'
import { timeStart } from './start'

const DOCUMENTS = 100
const ROUNDS = 15
/** Each is opened for the first time; one more than the rounds, to warm up with. */
const articles = listArticles(ROUNDS + 1, 10_000)
const TABS = ['Home', 'Library', 'Feed']
/** What a change sets off is over by then. */
const CHANGE_MS = 700

async function goThroughTabs(page: Page): Promise<void> {
  for (const name of TABS) {
    // Not through Playwright's locators: their script would count as work of the app.
    const { x, y } = await page.evaluate((name) => {
      const tabs = [...document.querySelectorAll('[role=tab]')]
      const tab = tabs.find(({ textContent }) => textContent === name)!
      const { x, y, width, height } = tab.getBoundingClientRect()
      return { x: x + width / 2, y: y + height / 2 }
    }, name)
    await page.touchscreen.tap(x, y)
    await page.waitForTimeout(CHANGE_MS)
  }
}

/** The work of the main thread, for each change; it goes on after the tab shows. */
async function measureChangeOfTab(page: Page): Promise<number> {
  await page.bringToFront()
  const session = await page.context().newCDPSession(page)
  // The processor's time, not the clock's, which counts what else the machine does.
  await session.send('Performance.enable', { timeDomain: 'threadTicks' })
  const getWork = async () => {
    const { metrics } = await session.send('Performance.getMetrics')
    return metrics.find(({ name }) => name === 'TaskDuration')!.value * 1000
  }
  const before = await getWork()
  await goThroughTabs(page)
  const work = (await getWork()) - before
  await session.detach()
  return work / TABS.length
}

/** What a reader waits for most, in turns with another build of the app. */
export async function compareWithOlder(
  appFolders: [now: string, older: string],
  isChosen: (row: string) => boolean,
  { show, attempt }: Report,
): Promise<void> {
  const savedAddresses = (await serveArticles(articles)).reverse()
  const [now, older] = await Promise.all(
    appFolders.map((appFolder) => startReader({ appFolder, documents: DOCUMENTS, savedAddresses })),
  )
  const yardstick = 'The older build'
  if (isChosen('start')) {
    await attempt('start against the older build', async () =>
      show(
        await compare({
          what: `Start to a usable list, ${DOCUMENTS} documents stored`,
          yardstick,
          limit: 0.85,
          rounds: ROUNDS,
          run: () => timeStart(now!),
          runYardstick: () => timeStart(older!),
        }),
      ),
    )
  }
  const comparePages = (
    row: string,
    comparison: { what: string; limit: number; rounds: number },
    run: (page: Page, round: number) => Promise<number>,
  ) =>
    isChosen(row) &&
    attempt(`${row} against the older build`, () =>
      withApp(now!, (page) =>
        withApp(older!, async (olderPage) =>
          show(
            await compare({
              ...comparison,
              yardstick,
              run: (round) => run(page, round),
              runYardstick: (round) => run(olderPage, round),
            }),
          ),
        ),
      ),
    )
  await comparePages(
    'opening',
    { what: 'An article of 10,000 words, from tap to readable text', limit: 0.75, rounds: ROUNDS },
    async (page, round) => {
      await page.bringToFront()
      const ms = await openArticle(page, articles[round]!)
      await closeArticle(page)
      await page.waitForTimeout(CLOSING_MS)
      return ms
    },
  )
  await comparePages(
    'tabs',
    { what: 'A change to a tab that was open before: work', limit: 0.5, rounds: ROUNDS },
    measureChangeOfTab,
  )
}
