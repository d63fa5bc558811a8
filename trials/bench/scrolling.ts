/*
 * Measures how evenly a long list and a long text scroll under touch strokes in the app, with a
 * plain page beside each. Both measurements bring the app to its starting place and pass a stroke
 * as a callback to one shared comparison, which takes turns between the two pages and condenses
 * the rounds into a single result. The app's page has to stay open until the last round is over,
 * since the callback strokes it each time.
 */
import type { Page } from 'playwright-core'
import { closeArticle, copyFinishedPage, listArticles, openArticle } from './articles'
import { formatShare, type Scroll, scrollByTouch } from './frames'
import { median, type Result } from './measure'
import { getReadingFrame, type Reader, servePlainPage, withApp } from './reader'

const ROUNDS = 5
const LIMIT_OF_LIST = 0.995
const LIMIT_OF_TEXT = 0.99
const LONGEST_STALL_MS = 50
/** A stroke counts only once it is known not to be a tap. */
const LEAST_SHARE_MOVED = 0.9
const LIST_LENGTH = 5000
const ROW = '[role=article]'
const PARAGRAPH = '#document-text-content p'
/** People pause between strokes, and the app does then what it has put off. */
const PAUSE_MS = 500

export const articlesToScroll = listArticles(1, 100_000)

/** The share to reach is absolute. The plain page shows how much of it this machine can give. */
async function compareFrames(
  reader: Reader,
  what: string,
  limit: number,
  scroll: () => Promise<Scroll>,
  plain: { yardstick: string; html: string; pieces: string },
): Promise<Result> {
  const plainPage = await reader.context.newPage()
  await plainPage.goto(await servePlainPage(reader, () => plain.html))
  const scrolls: Scroll[] = []
  const plainScrolls: Scroll[] = []
  for (let round = 0; round < ROUNDS; round++) {
    await plainPage.waitForTimeout(PAUSE_MS)
    // Plain page and app take turns, so neither stroke takes frames from the other and a slow
    // spell of the machine can show in both series.
    plainScrolls.push(await scrollByTouch(plainPage, plainPage.mainFrame(), plain.pieces))
    scrolls.push(await scroll())
  }
  await plainPage.close()

  // With five rounds the median is the third value in order: 0.90, 0.97, 0.996, 0.998 and 1 give
  // 0.996, which passes the list's 0.995 despite two bad rounds.
  const share = median(scrolls.map(({ shareOnTime }) => shareOnTime))
  const plainShare = median(plainScrolls.map(({ shareOnTime }) => shareOnTime))
  const blankFrames = scrolls.reduce((sum, each) => sum + each.blankFrames, 0)
  const hasStuck = median(scrolls.map(({ shareMoved }) => shareMoved)) < LEAST_SHARE_MOVED
  // No median here: a single frame of 51 ms in one round makes the whole result short. Blank
  // frames are only remarked on.
  const longestMs = Math.max(...scrolls.map(({ longestFrameMs }) => longestFrameMs))
  const hasStalled = longestMs > LONGEST_STALL_MS
  const remarks = [
    hasStalled && `a frame took ${longestMs.toFixed(0)} ms, and ${LONGEST_STALL_MS} is the most`,
    hasStuck && 'the content did not follow the finger',
    blankFrames > 0 && `${blankFrames} blank frames in ${ROUNDS} rounds`,
  ]
  return {
    what,
    yardstick: plain.yardstick,
    reached: formatShare(share),
    compared: formatShare(plainShare),
    ratio: '',
    limit: formatShare(limit),
    isShort: share < limit || hasStuck || hasStalled,
    remark: remarks.filter(Boolean).join(', '),
  }
}

/** Jumps to the end of the list again and again, until it holds so many rows. */
function loadRows(page: Page, count: number): Promise<unknown> {
  return page.waitForFunction(
    ([selector, count]) => {
      const row = document.querySelector<HTMLElement>(selector)!
      let list: HTMLElement = row
      while (getComputedStyle(list).overflowY !== 'auto') {
        list = list.parentElement!
      }
      const tops = [...list.querySelectorAll(selector)]
        .map((each) => each.getBoundingClientRect().top)
        .sort((a, b) => a - b)
      // Tops are sorted because rows need not stand in the document in their order on screen. Tops
      // of 0, 150, 300 and 460 give a height of 150. A single row gives Infinity, so the wait goes
      // on.
      const rowHeight = Math.min(...tops.slice(1).map((top, index) => top - tops[index]!))
      // Stops one screen short of the very end. The position is read back because the browser
      // clamps it; with rows of 150 pixels it has to pass 750,000.
      list.scrollTop = list.scrollHeight - 2 * list.clientHeight
      return list.scrollTop > count * rowHeight
    },
    [ROW, count] as const,
  )
}

/** Each round goes on from the one before, so the list has to load new pages all the way. */
export const compareListScrolling = (reader: Reader): Promise<Result> =>
  withApp(reader, async (page) => {
    await loadRows(page, LIST_LENGTH)
    const row = '<div role="article" style="height: 150px">A letter from the river</div>'
    return compareFrames(
      reader,
      'Frames on time in a list of 5,000 rows that goes on loading',
      LIMIT_OF_LIST,
      () => scrollByTouch(page, page.mainFrame(), ROW),
      {
        yardstick: 'A plain page of 5,000 lines',
        html: `<!doctype html><meta name="viewport" content="width=device-width">${row.repeat(LIST_LENGTH)}`,
        pieces: ROW,
      },
    )
  })

export const compareTextScrolling = (reader: Reader): Promise<Result> =>
  withApp(reader, async (page) => {
    await openArticle(page, articlesToScroll[0]!)
    const frame = await getReadingFrame(page)
    // The arguments are evaluated before the call, so the finished page is copied before the first
    // stroke moves the text.
    const result = await compareFrames(
      reader,
      'Frames on time in a text of 100,000 words',
      LIMIT_OF_TEXT,
      () => scrollByTouch(page, frame, PARAGRAPH),
      {
        yardstick: 'The same finished HTML as a plain page',
        html: await copyFinishedPage(page),
        pieces: PARAGRAPH,
      },
    )
    await closeArticle(page)
    return result
  })
