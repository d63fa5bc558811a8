import { compare, type Result } from './measure'
import type { Reader } from './reader'

const ROUNDS = 9
/** As many as the screen has room for. */
const ROWS_ON_SCREEN = 4

/**
 * Runs before the app does. The list is usable in the first frame after the screen has filled with
 * rows and the title has its count: until then the database is busy, and a tap would have to wait.
 */
function noteUsableList(rowCount: number) {
  const look = () => {
    const rows = [...document.querySelectorAll('[role=article]')].filter(
      (row) => row.textContent && row.checkVisibility({ opacityProperty: true }),
    )
    const isCounted = [...document.querySelectorAll('[role=heading] + *')].some((count) =>
      /^ \d+$/.test(count.textContent),
    )
    const noteTime = () => Object.assign(window, { usableAt: performance.now() })
    requestAnimationFrame(rows.length >= rowCount && isCounted ? noteTime : look)
  }
  if (window === top) {
    look()
  }
}

/** In a new tab: a new process, new workers, and nothing of the database in their memory. */
export async function timeStart({ server, context }: Reader): Promise<number> {
  const page = await context.newPage()
  await page.addInitScript(noteUsableList, ROWS_ON_SCREEN)
  await page.goto(server.address, { waitUntil: 'commit' })
  const usableAt = await page.waitForFunction(() => Reflect.get(window, 'usableAt'), undefined, {
    polling: 200,
  })
  const ms = await usableAt.jsonValue()
  await page.close()
  return ms
}

export const compareStart = (large: Reader, small: Reader): Promise<Result> =>
  compare({
    what: 'Start to a usable list, 20,000 documents stored',
    yardstick: 'The same with 20 stored',
    limit: 1.3,
    rounds: ROUNDS,
    run: () => timeStart(large),
    runYardstick: () => timeStart(small),
  })
