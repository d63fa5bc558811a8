import { randomUUID } from 'node:crypto'
import { setTimeout } from 'node:timers/promises'
import type { Page } from 'playwright-core'
import { onTestFinished } from 'vitest'
import type { RunningServer } from '../../server/startServer'
import type { Point } from '../finger'
import { type App, startApp } from './app'
import { type Device, makeDevice } from './device'
import type { NativeModule } from './modules/sharedObject'
import { frame, getText, isWebView, type Path, type View } from './screen'
import { WebViews } from './webView'

/** A view by all of its words, its label or its placeholder; or by a test, such as `isWebView`. */
export type Target = string | RegExp | ((view: View) => boolean)

const PATIENCE_MS = 60_000
const TAP_EVENT = 'onDidReceiveNotificationResponse'
/** Longer than the app takes to call a touch long. */
const LONG_PRESS_MS = 900
const MIDDLE = { x: frame.width / 2, y: frame.height / 2 }

/**
 * Starts the built Android app on a made-up phone, until the end of the test. An error of the app, on
 * either thread or in a web view, fails the test. Native modules are made up in `modules/`.
 */
export async function startPhone(
  server: RunningServer,
  { isSignedIn = true, brand = 'Phone', isRTL = false } = {},
): Promise<Phone> {
  const device = await makeDevice(server.address, { brand, isRTL })
  if (isSignedIn) device.secrets.set('sessionid', server.controls.signIn(server.account.email))
  const phone = new Phone(device)
  onTestFinished(() => phone.switchOff())
  return phone
}

/** From now on the app starts with the text that is being read. */
export function startWithLastText(
  { controls, account }: RunningServer,
  state: { currentlyReadingId?: string | null } = {},
): void {
  const settings = controls.readState(account.email)['settings'] as object
  const defaultPage = 'currentlyReading'
  controls.changeState(account.email, { settings: { ...settings, defaultPage }, ...state })
}

/** What a person does with the phone. Each step waits for what it needs, and is then done once. */
export class Phone {
  private readonly webViews: WebViews
  private app: App

  constructor(readonly device: Device) {
    this.webViews = new WebViews(device)
    this.app = this.start()
  }

  /** From the first screen, through the server's own page. */
  async signIn({ email, password }: RunningServer['account']): Promise<void> {
    await this.tap('Sign in')
    await this.tap('Sign in with your email address')
    const page = await this.webPage()
    await page.locator('input:visible').first().fill(email)
    await page.locator('input[type=password]').fill(password)
    await page.evaluate("setTimeout(() => document.querySelector('button').click())")
  }

  /** There is no layout: what lies under a sheet or a document is seen too. */
  async sees(target: Target): Promise<void> {
    await this.waitFor(`${target}`, () => this.find(target).at(-1))
  }

  async seesNo(target: Target): Promise<void> {
    await this.waitFor(`the end of ${target}`, () => this.find(target).length === 0)
  }

  /** Of several, the uppermost is taken. */
  async tap(target: Target): Promise<void> {
    await this.touch(target, 30)
  }

  async longPress(target: Target): Promise<void> {
    await this.touch(target, LONG_PRESS_MS)
  }

  /** Presses it as a keyboard or a screen reader does: without a touch, and only what takes the focus. */
  async activate(target: Target): Promise<void> {
    const control = (await this.reach(target)).findLast(({ props }) => props['accessible'])
    if (!control?.props['focusable']) throw new Error(`${target} doesn't take the focus`)
    this.app.screen.send(control, 'topClick')
  }

  /** In place of what the field holds. */
  async type(field: Target, text: string): Promise<void> {
    const view = (await this.reach(field)).at(-1)!
    const eventCount = Number(view.props['mostRecentEventCount'] ?? 0) + 1
    this.app.screen.send(view, 'topChange', { text, eventCount })
  }

  /** `from` is the place on the screen, which matters for drags that begin at an edge. */
  async drag(
    target: Target,
    { by, from = MIDDLE }: { by: Point; from?: Point },
    whileDown?: () => Promise<unknown>,
  ): Promise<void> {
    const path = await this.reach(target)
    const { gestures } = this.app
    const pan = await this.waitFor(`a drag on ${target}`, () => gestures.findPan(path, from, by))
    await gestures.drag(pan, from, by, whileDown)
  }

  /** Whether the app takes the drag, or leaves it to a page. */
  async takesDrag(target: Target, by: Point): Promise<boolean> {
    return this.app.gestures.findPan(await this.reach(target), MIDDLE, by) !== undefined
  }

  back(): void {
    this.emit('hardwareBackPress')
  }

  /** Presses a button of the system's alert with that title. */
  async answerAlert(title: string, button = 'OK'): Promise<void> {
    const isWanted = (alert: { title: string }) => alert.title === title
    const alert = await this.waitFor(`the alert "${title}"`, () =>
      this.device.alerts.find(isWanted),
    )
    this.device.alerts.splice(this.device.alerts.indexOf(alert), 1)
    alert.press[button]!()
  }

  /** Tells whether the app took the key; else it would have changed the volume. */
  pressVolumeKey(button: 'up' | 'down'): boolean {
    const keys = this.getExpoModule('VolumeKeys')
    keys.emit('onPress', { button })
    return keys.listenerCount('onPress') > 0
  }

  tapNotification(title: string, body: string, { startsApp = false } = {}): void {
    const request = { identifier: randomUUID(), content: { title, body }, trigger: null }
    const response = { notification: { date: Date.now(), request }, actionIdentifier: 'tap' }
    this.device.tappedNotification = response
    if (startsApp) this.restart()
    else this.getExpoModule('ExpoNotificationsEmitter').emit(TAP_EVENT, response)
  }

  /** Comes in from another app while this one runs. The system keeps it for those who ask later. */
  pressLink(url: string): void {
    this.device.startLink = url
    this.emit('url', { url })
  }

  /** How far it has been moved from its place, once it stands still. */
  async getOffset(target: Target): Promise<Point> {
    // A spring seems to rest where it turns.
    const look = async () => this.app.screen.getOffset(await this.reach(target))
    for (let before = await look(); ; ) {
      await setTimeout(300)
      const now = await look()
      if (now.x === before.x && now.y === before.y) return now
      before = now
    }
  }

  /** The page in the uppermost web view, once that is in sight. */
  async webPage(target: Target = isWebView): Promise<Page> {
    return this.webViews.get((await this.reach(target)).at(-1)!)!.page
  }

  /** Ends the process of a web view, as the system does to make room for another app. */
  async takeProcess(target: Target): Promise<void> {
    const view = (await this.reach(target)).at(-1)!
    this.app.screen.send(view, 'topRenderProcessGone', { didCrash: false })
  }

  /** An event of one of React Native's modules, or of a library's that is built like them. */
  emit(eventName: string, event?: unknown): void {
    this.app.emit(eventName, event)
  }

  /** A module of `modules/expoModules.ts`, as the running app has it. */
  getExpoModule<Module extends NativeModule>(name: string): Module {
    return this.app.expoModules[name] as Module
  }

  /** Gives what `look` finds, as soon as it finds something. An error of the app ends the wait. */
  async waitFor<T>(what: string, look: () => T | undefined | false): Promise<T> {
    for (const end = Date.now() + PATIENCE_MS; Date.now() < end; await setTimeout(50)) {
      this.throwErrors()
      const found = look()
      if (found) return found
    }
    throw new Error(`Waited in vain for ${what}. In sight: ${this.texts().join(' | ')}`)
  }

  /** The texts, labels and placeholders in sight. */
  texts(): string[] {
    return this.app.screen.inSight().flatMap((path) => getNames(path.at(-1)!))
  }

  /**
   * Leaves the app for its screen to be ended, and comes back to a new one, while the code runs on: after a
   * change of the text size, or where the player kept the app alive. A link may lead back.
   */
  async makeScreenAnew(link: string | null = this.device.startLink): Promise<void> {
    this.app.endScreen()
    await this.waitFor('the end of the screen', () => this.app.screen.inSight().length === 0)
    this.device.startLink = link
    this.app.beginScreen()
  }

  /** To the phone's home screen. */
  leave(): void {
    this.app.leave()
  }

  comeBack(): void {
    this.app.comeBack()
  }

  /** Reloads the app, as it does itself: files, secrets and the player stay. */
  restart(): void {
    this.app.stop()
    this.app = this.start()
  }

  switchOff(): void {
    this.app.stop()
    this.throwErrors()
  }

  private start(): App {
    return startApp(this.device, this.webViews, () => setImmediate(() => this.restart()))
  }

  private throwErrors() {
    const { errors, expectedErrors, brokenAnswers } = this.device
    const unexpected = new Set(errors.splice(0).filter((error) => !expectedErrors?.test(error)))
    if (unexpected.size > 0) {
      throw new Error(['The app went wrong:', ...unexpected, ...brokenAnswers].join('\n'))
    }
  }

  private find(target: Target): Path[] {
    const fits = (view: View) =>
      typeof target === 'function'
        ? target(view)
        : getNames(view).some((name) =>
            typeof target === 'string' ? name === target : target.test(name),
          )
    return this.app.screen.inSight().filter((path) => fits(path.at(-1)!))
  }

  /** Waits until it takes touches and stands still. */
  private reach(target: Target): Promise<Path> {
    let lastPlace: string | undefined
    return this.waitFor(`${target}`, () => {
      const { screen } = this.app
      const path = this.find(target).findLast(
        // A sheet stands still below the screen, too, until it begins to rise.
        (found) =>
          takesTouches(found.map(screen.getProps)) && screen.getOffset(found).y < frame.height,
      )
      const placeBefore = lastPlace
      lastPlace = path && JSON.stringify([path.at(-1)!.tag, screen.getOffset(path)])
      return lastPlace === placeBefore && path
    })
  }

  private async touch(target: Target, ms: number) {
    const view = (await this.reach(target)).at(-1)!
    const { screen } = this.app
    if (view.name === 'AndroidSwitch') {
      // The system turns it, and tells how it stands by now.
      screen.send(view, 'topChange', { value: !view.props['on'] })
      return
    }
    const send = (type: string, isDown: boolean) => {
      const place = { pageX: MIDDLE.x, pageY: MIDDLE.y, locationX: 0, locationY: 0 }
      const touch = { identifier: 0, target: view.tag, timestamp: performance.now(), ...place }
      screen.send(view, type, { ...touch, touches: isDown ? [touch] : [], changedTouches: [touch] })
    }
    send('topTouchStart', true)
    await setTimeout(ms)
    send('topTouchEnd', false)
  }
}

function getNames(view: View): string[] {
  const { accessibilityLabel, placeholder } = view.props
  const names = [view.name === 'RCTText' && getText(view), accessibilityLabel, placeholder]
  return names.filter((name): name is string => typeof name === 'string' && name !== '')
}

/** A label may let touches through to its control; a control that lets them through takes none. */
function takesTouches(propsOnPath: View['props'][]): boolean {
  const control = propsOnPath.findLastIndex((props) => props['focusable'])
  return (control < 0 ? propsOnPath : propsOnPath.slice(0, control + 1)).every(
    ({ pointerEvents, accessibilityState }) =>
      pointerEvents !== 'none' && !(accessibilityState as { disabled?: boolean })?.disabled,
  )
}
