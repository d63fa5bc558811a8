import { setTimeout } from 'node:timers/promises'
import type { BrowserContextOptions, ElementHandle, Locator, Page } from 'playwright-core'
import { expect } from 'vitest'
import type { RunningServer } from '../server/startServer'
import { openBrowser, pressEscape } from './chromium'
import { Finger, PHONE, type Point } from './finger'

/** A control or a text, by all of its words, its label or its placeholder; or by a locator. */
export type Target = string | RegExp | Locator

/** Less of it lets a test that is being written fail sooner. */
const PATIENCE_MS = Number(process.env['PATIENCE_MS'] ?? 40_000)
/** Longer than the app takes to call a touch long. */
const LONG_PRESS_MS = 900

interface PhoneOptions extends BrowserContextOptions {
  /** Whom to sign in, the server's sample account by default; null stays on the first screen. */
  account?: RunningServer['account'] | null
  /** Runs before the app is loaded. */
  prepare?: (page: Page) => Promise<unknown>
}

/** The app on a phone of its own, signed in. */
export async function openAsPhone(
  server: Pick<RunningServer, 'address' | 'account'>,
  { account = server.account, prepare, ...device }: PhoneOptions = {},
): Promise<Phone> {
  const browser = await openBrowser({ ...PHONE, ...device })
  const page = browser.pages()[0] ?? (await browser.newPage())
  const phone = new Phone(page, await Finger.on(page))
  await page.addInitScript(forgetNewFunctions)
  await page.addInitScript(noteNotices)
  await prepare?.(page)
  await page.goto(server.address)
  if (account) await phone.signIn(account)
  return phone
}

/** Browsers of three years ago lack them. In a frame this may come too late, when its scripts have seen them. */
function forgetNewFunctions(): void {
  if (document.scripts.length === 0) Reflect.deleteProperty(AbortSignal, 'any')
}

/** What a failed test tells of: by then they are gone. */
function noteNotices(): void {
  Object.assign(window, { notices: [] })
  const look = () => {
    const { notices } = window as unknown as { notices: string[] }
    for (const { textContent } of document.querySelectorAll('[aria-live=polite]')) {
      if (textContent && textContent !== notices.at(-1)) notices.push(textContent)
    }
  }
  new MutationObserver(look).observe(document, { childList: true, subtree: true })
}

/** What a person does with the app. Each thing is done once: a press that is lost fails the test. */
export class Phone {
  /** What the app threw and nobody caught. */
  readonly errors: string[] = []

  constructor(
    readonly page: Page,
    readonly finger: Finger,
  ) {
    page.setDefaultTimeout(PATIENCE_MS)
    page.on('pageerror', (error) => this.errors.push(error.stack ?? String(error)))
  }

  find(target: Target): Locator {
    if (typeof target !== 'string' && !(target instanceof RegExp)) return target
    const whole = { exact: true }
    return (
      this.page
        .getByLabel(target, whole)
        .or(this.page.getByText(target, whole))
        .or(this.page.getByPlaceholder(target, whole))
        // A sheet often has the name of the button that opens it, and an unseen twin of its "Done".
        .and(this.page.locator(':not([role=dialog], [role=toolbar] [aria-hidden=true] *)'))
        .filter({ visible: true })
    )
  }

  /** Waits until it stands still and nothing lies over it; scrolls to it where that is needed. */
  async reach(target: Target, { mayBeDisabled = false } = {}): Promise<Point> {
    const locator = this.find(target)
    const end = Date.now() + PATIENCE_MS
    let place: Place = { kind: 'absent' }
    while (Date.now() < end) {
      place = await locator.evaluateAll(findPlace, mayBeDisabled)
      if (place.kind === 'here') {
        const shown = locator.nth(place.index)
        // Of two of that name, as while one sheet follows another, one may have gone.
        if ((await shown.count()) === 0) continue
        const point = await this.onScreen(shown, place.point)
        if (await this.isInFront(shown, point)) return point
      } else if (place.kind === 'beyond') {
        const inFrame = locator.first()
        await this.finger.scroll(
          await this.onScreen(inFrame, place.from),
          await this.onScreen(inFrame, place.to),
        )
      } else await setTimeout(50)
    }
    throw new Error(`No finger can reach ${target}: it is ${place.kind}.${await this.describe()}`)
  }

  async tap(target: Target): Promise<void> {
    await this.finger.tap(await this.reach(target))
  }

  /** Over a screen or a sheet that has just come or gone, a finger moves nothing for a moment. */
  async canMove(): Promise<void> {
    await this.seesNo(this.page.getByTestId('touchCover'))
  }

  async tapTwice(target: Target): Promise<void> {
    await this.finger.tapTwice(await this.reach(target))
  }

  /** For the app's own controls; text in a page is selected by `finger.longPress`. */
  async longPress(target: Target): Promise<void> {
    await this.finger.down(await this.reach(target))
    await setTimeout(LONG_PRESS_MS)
    await this.finger.up()
  }

  /** In place of what the field holds. */
  async type(field: Target, text: string): Promise<void> {
    await this.tap(field)
    await this.find(field).and(this.page.locator(':focus')).fill(text)
  }

  /** In a browser, Escape is the phone's back key; a video's player would keep it to itself. */
  back = async (): Promise<void> => {
    await this.page.evaluate(() => {
      const focused = document.activeElement
      if (focused instanceof HTMLIFrameElement && focused.title === 'Video') focused.blur()
    })
    await pressEscape(this.page)
  }

  /** Another app comes to the front and goes again; the app then asks the server for news. */
  async leaveAndReturn(whileAway = async () => {}): Promise<void> {
    for (const value of ['hidden', 'visible']) {
      if (value === 'visible') await whileAway()
      await this.page.evaluate((value) => {
        Object.defineProperty(document, 'visibilityState', { value, configurable: true })
        document.dispatchEvent(new Event('visibilitychange'))
      }, value)
    }
  }

  /** This one stayed in view beside it. */
  async returnFromOtherWindow(): Promise<void> {
    for (const isHere of [false, true]) {
      await this.page.evaluate((isHere) => {
        document.hasFocus = () => isHere
      }, isHere)
      // The app looks once a second.
      await setTimeout(1500)
    }
  }

  /** On the screen or a scroll away, and not covered by a sheet or a document. */
  async sees(target: Target): Promise<void> {
    await this.reach(target, { mayBeDisabled: true })
  }

  /** Shown just now: for what passes by, as toasts do, or takes no touches. */
  async glimpses(target: Target): Promise<void> {
    const shown = this.find(target).first().waitFor()
    await shown.catch(async (error) => {
      throw new Error(`${error.message}${await this.describe()}`)
    })
  }

  async seesNo(target: Target): Promise<void> {
    await this.find(target).first().waitFor({ state: 'hidden' })
  }

  /** Just now, without waiting or scrolling. */
  async canReach(target: Target): Promise<boolean> {
    return (await this.find(target).evaluateAll(findPlace, true)).kind === 'here'
  }

  /** Gone, or covered by something else. */
  async cannotReach(target: Target): Promise<void> {
    const look = async () => (await this.find(target).evaluateAll(findPlace, true)).kind
    await expect
      .poll(look, { timeout: PATIENCE_MS, message: `${target} is still there` })
      .toMatch(/absent|covered/)
  }

  /** From the first screen, through the server's own page. */
  async signIn({ email, password }: RunningServer['account']): Promise<void> {
    await this.tap('Sign in')
    await this.tap('Sign in with your email address')
    const form = this.page.frameLocator('iframe[src*="auth"], iframe[src*="login"]')
    await form.locator('input').first().fill(email)
    await form.locator('input[type=password]').fill(password)
    await this.tap(form.locator('button').first())
  }

  /** What stands in a frame is placed by the frame's own measure, and the frame may be moving. */
  private async onScreen(locator: Locator, point: Point): Promise<Point> {
    const frame = await findFrameOf(locator)
    if (!frame) return point
    await frame.waitForElementState('stable')
    const corner = (await frame.boundingBox())!
    return { x: corner.x + point.x, y: corner.y + point.y }
  }

  /** A frame doesn't know of the app's bars over its edges: from there the text is scrolled to the middle. */
  private async isInFront(locator: Locator, point: Point): Promise<boolean> {
    const frame = await findFrameOf(locator)
    const isHit = ({ x, y }: Point) =>
      frame!.evaluate((it, at) => document.elementFromPoint(at.x, at.y) === it, { x, y })
    if (!frame) return true
    await this.canMove()
    if (await isHit(point)) return true
    const { x, y, width, height } = (await frame.boundingBox())!
    const middle = { x: x + width / 2, y: y + height / 2 }
    if (await isHit(middle)) {
      await this.finger.scroll(middle, { x: middle.x, y: 2 * middle.y - point.y })
    }
    return false
  }

  private async describe(): Promise<string> {
    const text = await this.page.locator('body').innerText()
    const notices = await this.page.evaluate('window.notices')
    return [
      `\nThe page ends with: ${JSON.stringify(text.slice(-600))}`,
      `Its notices were: ${JSON.stringify(notices)}`,
      ...this.errors,
    ].join('\n')
  }
}

async function findFrameOf(locator: Locator): Promise<ElementHandle<Element> | undefined> {
  if (await locator.evaluate(() => window === window.top)) return undefined
  const frame = await (await locator.elementHandle())!.ownerFrame()
  return (await frame!.frameElement()) as ElementHandle<Element>
}

type Place =
  | { kind: 'absent' | 'moving' | 'covered' | 'disabled' }
  | { kind: 'here'; index: number; point: Point }
  | { kind: 'beyond'; from: Point; to: Point }

/** Runs in the page. Of several that can be reached the first is taken. */
async function findPlace(elements: Element[], mayBeDisabled: boolean): Promise<Place> {
  if (elements.length === 0) return { kind: 'absent' }
  const measure = () => JSON.stringify(elements.map((it) => it.getBoundingClientRect()))
  // A document that has just slid off the screen is drawn no more.
  const waitForFrame = () =>
    new Promise((done) => {
      requestAnimationFrame(done)
      window.setTimeout(done, 1000)
    })
  const standsStill = async (frames: number) => {
    const before = measure()
    for (let frame = 0; frame < frames; frame++) {
      await waitForFrame()
      if (measure() !== before) return false
    }
    return true
  }
  if (!(await standsStill(4))) return { kind: 'moving' }

  const CONTROL = 'button, a, [tabindex="0"], [role=button], [role=tab]'
  const middleOf = (element: Element) => {
    const { x, y, width, height } = element.getClientRects()[0] ?? element.getBoundingClientRect()
    // Of what is on the screen, where that is enough for a finger.
    const [top, bottom] = [Math.max(y, 0), Math.min(y + height, innerHeight)]
    return { x: x + width / 2, y: bottom - top > 24 ? (top + bottom) / 2 : y + height / 2 }
  }
  for (const [index, element] of elements.entries()) {
    const point = middleOf(element)
    const hit = document.elementFromPoint(point.x, point.y)
    // It goes by itself; whoever scrolls instead closes the sheet that has just come.
    if (hit?.matches('[data-testid=touchCover]')) return { kind: 'covered' }
    // A label may let touches through to what holds it.
    const letsThrough = getComputedStyle(element).pointerEvents === 'none'
    const isHit =
      element.contains(hit) ||
      element.closest(CONTROL) === hit ||
      (letsThrough && hit?.contains(element))
    // A switch is a drawing beneath a field that can't be seen.
    const isSeen = element.matches('input') || element.checkVisibility({ opacityProperty: true })
    if (!hit || !isHit || !isSeen) continue
    const isDisabled = element.closest('[aria-disabled=true], :disabled') !== null
    return isDisabled && !mayBeDisabled ? { kind: 'disabled' } : { kind: 'here', index, point }
  }

  const isScroller = (element: Element) =>
    element.role === 'dialog' ||
    element === document.scrollingElement ||
    (/auto|scroll/.test(getComputedStyle(element).overflowY) &&
      element.scrollHeight > element.clientHeight)
  for (const element of elements) {
    let scroller = element.parentElement
    while (scroller && !isScroller(scroller)) scroller = scroller.parentElement
    const isPage = scroller === document.scrollingElement
    if (!scroller || (isPage && scroller.scrollHeight <= innerHeight)) continue
    const box = isPage
      ? new DOMRect(0, 0, innerWidth, innerHeight)
      : scroller.getBoundingClientRect()
    const [top, bottom] = [Math.max(box.top, 0), Math.min(box.bottom, innerHeight)]
    const from = { x: box.x + box.width / 2, y: (top + bottom) / 2 }
    const { x, y } = middleOf(element)
    const isInFront = scroller.contains(document.elementFromPoint(from.x, from.y))
    const reach = (bottom - top) * 0.4
    const isNearEdge = Math.abs(y - from.y) > reach / 2
    // What is on its way in stands still for a moment, too.
    if (isInFront && isNearEdge && x > 0 && x < innerWidth && (await standsStill(20))) {
      const way = Math.max(-reach, Math.min(reach, y - from.y))
      return { kind: 'beyond', from, to: { x: from.x, y: from.y - way } }
    }
  }
  return { kind: 'covered' }
}
