import type { Page } from 'playwright-core'
import { openBrowser } from '../chromium'

interface WebViewOptions {
  html: string
  /** Takes what the page posts to the app. */
  onMessage: (text: string) => void
  onError: (error: unknown) => void
}

/** A web view of the phone, shown by a browser of the same kind. */
export class WebView {
  readonly page: Promise<Page>

  constructor(private readonly options: WebViewOptions) {
    this.page = this.open()
    this.page.catch(options.onError)
  }

  run(script: string): void {
    this.page.then((page) => page.evaluate(script)).catch(this.options.onError)
  }

  private async open() {
    const { html, onMessage, onError } = this.options
    const page = await (await openBrowser()).newPage()
    page.on('pageerror', onError)
    await page.exposeFunction('postToApp', onMessage)
    await page.evaluate('window.ReactNativeWebView = { postMessage: (text) => postToApp(text) }')
    await page.setContent(html, { waitUntil: 'domcontentloaded' })
    return page
  }
}
