/*
 * Flicks through the feed's digest and through a plain snapping page with the same finger strokes,
 * and compares the shares of frames on time. The plain page goes first and is closed before the
 * app is measured. The row falls short when too few frames are on time, when too many pages are
 * alive, or when the cards turned don't match the flicks.
 */
import type { Page } from 'playwright-core'
import { Finger } from '../../tests/finger'
import { formatShare, measureFrames } from './frames'
import type { Result } from './measure'
import { type Reader, SCREEN, servePlainPage, withApp } from './reader'

const CARDS = 30
/** The app's own, and those of the cards around the one that shows. More would be a leak. */
const MAX_PAGES_ALIVE = 7
const LIMIT = 0.99
/** From one flick to the next: the card comes to rest, and gets a glance. */
const PACE_MS = 1000
const PITCH = SCREEN.height - 10

async function flickThrough(page: Page) {
  const finger = await Finger.on(page)
  let pagesAlive = 0
  const shareOnTime = await measureFrames(page, async () => {
    for (let card = 0; card < CARDS; card++) {
      await finger.flick({ x: 200, y: 600 }, { x: 200, y: 350 })
      await page.waitForTimeout(PACE_MS)
      // Counted after each rest, with the page's main frame included; the highest count is kept.
      pagesAlive = Math.max(pagesAlive, page.frames().length)
    }
  })
  return { shareOnTime, pagesAlive }
}

export const compareDigest = (reader: Reader): Promise<Result> =>
  withApp(reader, async (page) => {
    const plainPage = await reader.context.newPage()
    const card = `<div style="height: ${PITCH}px; scroll-snap-align: start; scroll-snap-stop: always">A letter</div>`
    // Two cards more than there are flicks, so the last flick still has a card to turn to and
    // isn't stopped by the end of the page.
    const html = `<!doctype html><html style="scroll-snap-type: y mandatory"><meta name="viewport" content="width=device-width">${card.repeat(CARDS + 2)}`
    await plainPage.goto(await servePlainPage(reader, () => html))
    const plain = await flickThrough(plainPage)
    await plainPage.close()

    await page.getByRole('tab', { name: 'Feed', exact: true }).tap()
    await page.getByLabel('Open as digest').tap()
    await page.getByTitle('Preview').first().waitFor()
    await page.waitForTimeout(PACE_MS)
    const { shareOnTime, pagesAlive } = await flickThrough(page)
    const offset = await page.locator('[style*=scroll-snap-type]').evaluate((it) => it.scrollTop)
    // Were the screen 800 px high, the pitch would be 790, and an offset of 23,700 would count as
    // 30 cards.
    const turned = Math.round(offset / PITCH)
    return {
      what: `Frames on time while flicking through ${CARDS} cards of the feed`,
      yardstick: 'A plain page that snaps',
      reached: formatShare(shareOnTime),
      compared: formatShare(plain.shareOnTime),
      ratio: '',
      limit: formatShare(LIMIT),
      isShort: shareOnTime < LIMIT || pagesAlive > MAX_PAGES_ALIVE || turned !== CARDS,
      remark: `${turned} cards turned; at most ${pagesAlive} pages alive`,
    }
  })
