import { closeArticle, copyFinishedPage, listArticles, openArticle, whenReadable } from './articles'
import { compare, type Result } from './measure'
import { type Reader, servePlainPage, withApp } from './reader'

const ROUNDS = 5
/** Until the screen has slid away. */
export const CLOSING_MS = 600

/**
 * Each is opened for the first time, after its row has fetched its text as rows on screen do. One more
 * than the rounds, to warm up with.
 */
export const articlesToOpen = listArticles(ROUNDS + 1, 10_000)

const lacksFonts = () => [...document.fonts].some(({ status }) => status === 'error')

export const compareOpening = (reader: Reader): Promise<Result> =>
  withApp(reader, async (page) => {
    let finishedPage = ''
    const address = await servePlainPage(reader, () => finishedPage)
    const plainPage = await reader.context.newPage()
    const result = await compare({
      what: 'An article of 10,000 words, from tap to readable text, which may still slide in',
      yardstick: 'The same finished HTML as a plain page',
      limit: 1.5,
      rounds: ROUNDS,
      async run(round) {
        await page.bringToFront()
        const ms = await openArticle(page, articlesToOpen[round]!)
        finishedPage = await copyFinishedPage(page)
        await closeArticle(page)
        await page.waitForTimeout(CLOSING_MS)
        return ms
      },
      async runYardstick() {
        await plainPage.bringToFront()
        await plainPage.goto(address, { waitUntil: 'commit' })
        const readableAt = await plainPage.evaluate(whenReadable)
        if (await plainPage.evaluate(lacksFonts)) {
          throw new Error('The plain page could not load its fonts.')
        }
        return readableAt - (await plainPage.evaluate(() => performance.timeOrigin))
      },
    })
    await plainPage.close()
    return result
  })
