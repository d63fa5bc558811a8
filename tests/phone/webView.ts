import type { BrowserContext, Page, Route } from 'playwright-core'
import { openBrowser } from '../chromium'
import { frame, type Screen, type View } from './screen'

interface Surroundings {
  /** The address under which a request reaches the local server. */
  route(address: string): string
  onError(error: unknown): void
}

/** The web views of the phone, shown by a browser of the same kind. */
export class WebViews {
  private browser?: Promise<BrowserContext>
  private readonly open = new Map<number, WebView>()

  constructor(private readonly surroundings: Surroundings) {}

  get = ({ tag }: View): WebView | undefined => this.open.get(tag)

  /** Opens those that are new and closes those that are gone. */
  show(views: View[], screen: Screen): void {
    for (const [tag, webView] of this.open) {
      if (views.some((view) => view.tag === tag)) continue
      this.open.delete(tag)
      webView.close()
    }
    for (const view of views.filter(({ tag }) => !this.open.has(tag))) {
      const viewport = { width: frame.width, height: frame.height }
      this.browser ??= openBrowser({ viewport, hasTouch: true, isMobile: true })
      this.open.set(view.tag, new WebView(this.browser, view, screen, this.surroundings))
    }
  }
}

class WebView {
  readonly page: Promise<Page>
  private isClosed = false

  constructor(
    browser: Promise<BrowserContext>,
    private readonly view: View,
    private readonly screen: Screen,
    private readonly surroundings: Surroundings,
  ) {
    this.page = browser.then((started) => this.load(started))
    this.page.catch(this.onError)
  }

  run(script: string): void {
    this.page
      .then((page) => page.evaluate(`${script}\n;undefined`))
      // What comes as another page begins is lost on a phone as well.
      .catch((error) => /context was destroyed/.test(error) || this.onError(error))
  }

  close(): void {
    this.isClosed = true
    this.page.then((page) => page.close()).catch(this.onError)
  }

  /** What was under way when the view was taken down is lost on a phone as well. */
  private onError = (error: unknown) => {
    if (!this.isClosed) this.surroundings.onError(error)
  }

  private async answerLocally(route: Route): Promise<void> {
    const request = route.request()
    const url = this.surroundings.route(request.url())
    if (url === request.url()) return route.abort()
    // An answer is passed on only when it is whole, so sound comes a few seconds at a time.
    const headers = request.headers()
    const [, from] = /^bytes=(\d+)-$/.exec(headers['range'] ?? '') ?? []
    if (from) headers['range'] = `bytes=${from}-${Number(from) + 65_535}`
    await route.fulfill({ response: await route.fetch({ url, headers }) })
  }

  private async load(browser: BrowserContext): Promise<Page> {
    const { newSource, injectedJavaScript, injectedJavaScriptBeforeContentLoaded } = this.view.props
    const { html, uri, baseUrl } = newSource as { html?: string; uri?: string; baseUrl?: string }
    const send = (type: string, event: object) => this.screen.send(this.view, type, event)
    const page = await browser.newPage()
    page.on('pageerror', this.onError)
    const bridge = `window.ReactNativeWebView = { postMessage: (text) => postToApp(text) }
      ;${injectedJavaScriptBeforeContentLoaded ?? ''}`

    const session = await browser.newCDPSession(page)
    // The browser's own: a function exposed by the library fails in one of two pages that begin at the same time.
    session.on('Runtime.bindingCalled', ({ name, payload }) => {
      if (name === 'postToApp') send('topMessage', { data: payload })
    })
    await session.send('Runtime.enable')
    await session.send('Runtime.addBinding', { name: 'postToApp' })

    // Links into the app are no requests, so only the browser itself tells of them.
    const tell = (url: string) => {
      if (!/^(https?|about|data|blob):/.test(url)) send('topShouldStartLoadWithRequest', { url })
    }
    session.on('Page.frameStartedNavigating', ({ url }) => tell(url))
    page.on('response', (response) => tell(response.headers()['location'] ?? 'about:'))
    await session.send('Page.enable')

    // Every page and frame that comes into the view finds the bridge.
    await page.addInitScript(bridge)
    page.on('framenavigated', (frame) => {
      if (frame === page.mainFrame()) send('topLoadingStart', { url: frame.url() })
    })
    if (uri) {
      await page.goto(this.surroundings.route(uri), { waitUntil: 'domcontentloaded' })
    } else if (baseUrl) {
      await page.route(/^https:/, (route) =>
        route.request().url() === `${baseUrl}/`
          ? route.fulfill({ contentType: 'text/html', body: html })
          : this.answerLocally(route).catch(() => {
              // Players give up requests, and the server may have closed.
            }),
      )
      await page.goto(baseUrl, { waitUntil: 'domcontentloaded' })
    } else {
      await page.goto('about:blank')
      await page.setContent(html!, { waitUntil: 'domcontentloaded' })
    }
    if (injectedJavaScript) await page.evaluate(String(injectedJavaScript))
    send('topLoadingFinish', { url: uri ?? 'about:blank' })
    return page
  }
}
