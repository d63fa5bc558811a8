import type { Frame, Page } from 'playwright-core'
import { FINGER_RADIUS, type Point } from '../../tests/finger'

const CONTROLS = 'button, a, [tabindex="0"], [role=button], [role=tab], [role=article]'
const FIELDS = 'input:not([type=checkbox], [type=range]), textarea, [contenteditable=true]'

/** What a finger may mean in a text that is being read. */
const IN_TEXT = 'qv-highlight, a, p, li, img'

async function findFrameAt(scope: Page | Frame, { x, y }: Point) {
  const hit = await scope.evaluateHandle(([x, y]) => document.elementFromPoint(x!, y!), [x, y])
  const frame = await hit.asElement()?.contentFrame()
  return frame ? { frame, corner: (await hit.asElement()!.boundingBox())! } : undefined
}

/** The middles of those that a finger can reach just now. */
const findMiddles = (scope: Page | Frame, selector: string): Promise<Point[]> =>
  scope.evaluate(
    (selector) =>
      [...document.querySelectorAll(selector)].flatMap((element) => {
        const { x, y, width, height } = element.getBoundingClientRect()
        const middle = { x: x + width / 2, y: y + height / 2 }
        return element.contains(document.elementFromPoint(middle.x, middle.y)) ? [middle] : []
      }),
    selector,
  )

/** Controls, fields and, in an open document, pieces of its text. */
export async function findPlaces(page: Page): Promise<Point[]> {
  const { width, height } = page.viewportSize()!
  const places = await findMiddles(page, `${CONTROLS}, ${FIELDS}`)
  const open = await findFrameAt(page, { x: width / 2, y: height / 2 })
  if (!open) return places
  const { frame, corner } = open
  const inText = await findMiddles(frame, IN_TEXT)
  return [...places, ...inText.map(({ x, y }) => ({ x: x + corner.x, y: y + corner.y }))]
}

export const findRows = (page: Page) => findMiddles(page, '[role=article]')

/** Gives what tells on which documents touches have begun since, by their titles. */
export async function watchTouchedRows(page: Page): Promise<() => Promise<(string | null)[]>> {
  const watch = await page.evaluateHandle(() => {
    const titles: (string | null)[] = []
    const stop = new AbortController()
    const note = ({ target }: Event) => {
      const row = (target as Element).closest('[data-index]')?.querySelector('[role=article]')
      if (row) titles.push(row.ariaLabel)
    }
    document.addEventListener('touchstart', note, { capture: true, signal: stop.signal })
    return { titles, stop }
  })
  return () =>
    watch.evaluate(({ titles, stop }) => {
      stop.abort()
      return titles
    })
}

export const findFields = (page: Page) => findMiddles(page, FIELDS)
export const findAnswers = (page: Page) => findMiddles(page, '[role=alertdialog] button')

/**
 * What lies there as a person would call it, after the name of the sheet or page that it is in. A touch beside a
 * control still means it.
 */
export async function nameAt(scope: Page | Frame, { x, y }: Point): Promise<string> {
  const inner = await findFrameAt(scope, { x, y })
  if (inner) {
    const { frame, corner } = inner
    return `page > ${await nameAt(frame, { x: x - corner.x, y: y - corner.y })}`
  }
  return scope.evaluate(
    ({ x, y, radius, controls }) => {
      const call = (it: Element) => {
        const text = it.ariaLabel || it.textContent.trim() || it.getAttribute('placeholder')
        return text?.replace(/\s+/g, ' ').slice(0, 60) || it.localName
      }
      const element = document.elementFromPoint(x, y)
      const sheet = element?.closest('[role=dialog], [role=alertdialog]')
      const [touched = element] = [0, -radius, radius].flatMap(
        (offset) => document.elementFromPoint(x, y + offset)?.closest(controls) ?? [],
      )
      return [sheet, touched].flatMap((it) => (it ? [call(it)] : [])).join(' > ')
    },
    { x, y, radius: FINGER_RADIUS, controls: `${CONTROLS}, qv-highlight` },
  )
}

/** Until nothing has changed for a moment; what never rests, as a player, is not waited for. */
export const waitUntilStill = (page: Page): Promise<void> =>
  page.evaluate(
    () =>
      new Promise<void>((resolve) => {
        let quiet = window.setTimeout(resolve, 400)
        const observer = new MutationObserver(() => {
          clearTimeout(quiet)
          quiet = window.setTimeout(resolve, 400)
        })
        observer.observe(document, { subtree: true, childList: true, attributes: true })
        setTimeout(resolve, 3000)
      }),
  )

export async function findScreenFaults(page: Page, address: string): Promise<string[]> {
  if (!page.url().startsWith(address)) return [`The app has gone to ${page.url()}`]
  return page.evaluate(() => {
    const isEmpty = (element: Element) => {
      // A sheet's title and the button that closes it are no content.
      const text = element.textContent.replaceAll(element.ariaLabel || 'Done', '')
      const hasText = text.replaceAll('Done', '').trim() !== ''
      return !hasText && !element.querySelector('img, input, textarea, canvas')
    }
    const isOnScreen = (element: Element) => {
      const { top, height } = element.getBoundingClientRect()
      return height > 0 && top < innerHeight && element.checkVisibility({ opacityProperty: true })
    }
    const app = document.querySelector('#root')!
    const sheets = [...document.querySelectorAll('[role=dialog]')].filter(isOnScreen)
    return [
      ...sheets.filter(isEmpty).map((sheet) => `The sheet "${sheet.ariaLabel}" is empty`),
      ...(isEmpty(app) ? ['The screen is empty'] : []),
      ...(app.textContent.includes('Something went wrong in') ? ['The app has crashed'] : []),
    ]
  })
}
