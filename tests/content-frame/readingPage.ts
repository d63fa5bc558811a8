/*
 * Stands in for the app around a reading page that runs in a real browser, so that tests can open
 * documents in it and see what it reports. Calls to the page go through a portal gate into
 * `page.evaluate`; the page's messages come back through an exposed function to `receive`, which
 * records events and feeds the gate. A list of held chunk ids decides which chapters are sent with
 * their content, and the page's own enter and exit events change that list. `start` must come
 * first, then an `open…` method. The event list is shared by the helpers that wait, read and
 * forget.
 */
import { build } from 'esbuild'
import type { BrowserContext, Page } from 'playwright-core'
import { expect, vi } from 'vitest'
import {
  APP_GATE_NAME,
  type AppSideGate,
  CONTENT_FRAME_PORTAL,
  type PageEvents,
  type PageInitOptions,
  type ScrollPositionReport,
} from '#/content-frame/messages'
import { Category } from '#/foundations/documents/documentEnums'
import {
  type DocumentManifest,
  type ReadingPosition,
  UNCHUNKED_DOCUMENT_CHUNK_ID,
  type WebviewDocumentChunk,
} from '#/foundations/documents/documentTypes'
import { PortalGate, type PortalMessage } from '#/foundations/portalGate'
import type { DocForHtml, WebviewStyleProps } from '#/reading-page/pageInputs'
import { testStyleProps } from '#/reading-page/testStyleProps'
import { WebviewHTML } from '#/reading-page/WebviewHTML'
import { bundleForPage } from '../../scripts/buildParts.mjs'

/** A phone's reading page with just enough of the app behind it. */

export const SCREEN = { width: 390, height: 844 }
/**
 * The one address that `start` answers. Requests for other addresses are aborted, so a document
 * under test has to bring its pictures along, for instance as data URLs.
 */
const PAGE_ADDRESS = 'http://reading-page.test/'

const styleProps: WebviewStyleProps = {
  ...testStyleProps,
  deviceWidth: SCREEN.width,
  deviceHeight: SCREEN.height,
  fontSize: 18,
  lineHeight: 1.5,
}

/**
 * Holds the promise and not its result, so a second `start` that comes while the bundling still
 * runs waits for the same build. A failed build stays here too, and later starts fail with it.
 */
let assets: Promise<string[]> | undefined

function buildAssets(): Promise<string[]> {
  // Set before `bundleForPage` is called, so that both values are in place for whatever reads the
  // environment during the build.
  process.env['EXPO_PUBLIC_TEST_RUN'] = 'true'
  process.env['EXPO_PUBLIC_SERVER_BASE_URL'] = 'http://server.test'
  // The result keeps the order of the entries whichever is ready first; `start` relies on script
  // first, styles second.
  return Promise.all(
    ['src/content-frame/main.ts', 'src/reading-page/page.css'].map((entry) =>
      bundleForPage(build, entry),
    ),
  )
}

export interface Chapter {
  id: string
  /** Its path in the book. */
  filename?: string
  /** The body of the file. */
  html: string
  /**
   * `openBook` fills in 0 for a missing node count and 1000 for missing words.
   */
  nodeCount?: number
  words?: number
}

/**
 * The two positions are independent: `position` becomes the initial scroll position,
 * `readingPosition` the initial read position. One that is left out becomes depth 0 with no
 * serialized position.
 */
interface OpenOptions {
  position?: ReadingPosition
  readingPosition?: ReadingPosition
  isPaginatedMode?: boolean
  shouldProgressivelyRender?: boolean
  /** The styles of a book. */
  css?: string
}

/**
 * Builds one name and payload pair per event and joins the pairs into a union, so a name stays
 * tied to its own payload type. A plain pair of two unions would allow any mixture.
 */
type SentEvent = { [Name in keyof PageEvents]: [Name, PageEvents[Name]] }[keyof PageEvents]

export class ReadingPage {
  /**
   * Oldest first. Opening a document and `forget` empty this same array, so a test that wants
   * earlier events has to read them before that.
   */
  readonly events: SentEvent[] = []
  /**
   * Collects uncaught page errors and the texts of dialogs. Nothing in this class empties it; a
   * test has to take the entries out itself.
   */
  readonly problems: string[] = []
  readonly gate: AppSideGate
  private chunks: WebviewDocumentChunk[] = []
  /**
   * Ids of the chunks whose content goes to the page. The others are still listed for it, but with
   * null content.
   */
  private readonly held = new Set<string>()
  private category: Category = Category.Article
  /** What the app can serve of a book's pictures. */
  images: Record<string, string> = {}
  isOriginalEmailView = false

  /**
   * Only wires up the gate and the listeners. The page has no content yet, which is why `start` is
   * the way to get an instance.
   */
  private constructor(readonly page: Page) {
    this.gate = new PortalGate({
      getGateName: () => APP_GATE_NAME,
      portalName: CONTENT_FRAME_PORTAL,
      localMethods: {
        // Reads `images` at the time of the call, so a test may fill it after `start`. A path
        // without a picture still gets a key, with undefined as its value.
        loadImagesAsDataUrlsFromManifest: (_manifest: DocumentManifest, paths: string[]) =>
          Object.fromEntries(paths.map((path) => [path, this.images[path]])),
      },
      sendMessage: async (message) => {
        // The callback runs inside the page, so the message has to be passed as an argument; a
        // closure would not reach it. While the page has no gate yet, the optional call drops the
        // message silently.
        await page.evaluate((received) => {
          // biome-ignore lint/suspicious/noExplicitAny: the page's own global
          ;(window as any).portalGateToForeground?.handleIncomingMessage(received)
        }, message)
      },
    }) as unknown as AppSideGate
    page.on('pageerror', (error) => this.problems.push(String(error)))
    // Once a dialog has a listener, Playwright leaves closing it to that listener. Without the
    // dismissal the page would hang until the test times out.
    page.on('dialog', (dialog) => {
      this.problems.push(dialog.message())
      dialog.dismiss()
    })
  }

  /**
   * The order matters: the bridge, the init script and the route must all be in place before
   * `goto`, because the page's script uses them as soon as it loads.
   */
  static async start(browser: BrowserContext): Promise<ReadingPage> {
    assets ??= buildAssets()
    const [script, css] = await assets
    const page = await browser.newPage()
    await page.setViewportSize(SCREEN)
    const host = new ReadingPage(page)
    await page.exposeFunction('post', (text: string) => host.receive(JSON.parse(text)))
    // An init script runs ahead of the page's own scripts, so the bundle finds the bridge there
    // and the newer methods already gone.
    await page.addInitScript(() => {
      // biome-ignore lint/suspicious/noExplicitAny: the bridge of a web view
      const view = window as any
      view.ReactNativeWebView = { postMessage: (text: string) => view.post(text) }
      // The web view of an older phone has none of these.
      const missing = [
        [Element, 'checkVisibility'],
        ...['findLast', 'findLastIndex', 'toReversed', 'toSorted'].map((name) => [Array, name]),
      ] as [{ prototype: Record<string, unknown> }, string][]
      for (const [{ prototype }, name] of missing) {
        delete prototype[name]
      }
    })
    const html = WebviewHTML({
      styleProps,
      contentContainerInstanceToken: 'token',
      contentFrameScriptContents: script,
      externalCSS: `<style>${css}</style>`,
      deviceBrand: null,
      safeAreaMargins: { top: 40, bottom: 40 },
    })
    // With this route the document comes from memory and no request leaves the browser.
    await page.route('**/*', (route) =>
      route.request().url() === PAGE_ADDRESS
        ? route.fulfill({ body: html, contentType: 'text/html; charset=utf-8' })
        : route.abort(),
    )
    await page.goto(PAGE_ADDRESS)
    // The token handed to the HTML must come back, which shows that the bundle has started and
    // that messages reach `receive`. Calls through the gate make sense from here on.
    expect(await host.waitFor('init-content-frame-called')).toBe('token')
    return host
  }

  /**
   * The token is checked before anything is recorded. An event is then stored before the chunks
   * are sent, so a waiting test can see it while the new content is still on its way.
   */
  private async receive(message: PortalMessage & { instanceToken: string }): Promise<void> {
    expect(message.instanceToken).toBe('token')
    if ('eventName' in message.data) {
      const { eventName, argument } = message.data
      this.events.push([eventName, argument] as SentEvent)
      if (eventName === 'chunk-entered-viewing-window') {
        await this.hold(String(argument), true)
      } else if (eventName === 'chunk-exited-viewing-window') {
        await this.hold(String(argument), false)
      }
    }
    await this.gate.handleIncomingMessage(message)
  }

  /**
   * Does nothing when the chunk is already in the wanted state, so repeated enter or exit events
   * send no content again. The single chunk of an article is exempt and keeps its content wherever
   * the reader scrolls.
   */
  private async hold(chunkId: string, isHeld: boolean): Promise<void> {
    if (chunkId === UNCHUNKED_DOCUMENT_CHUNK_ID || this.held.has(chunkId) === isHeld) {
      return
    }
    if (isHeld) {
      this.held.add(chunkId)
    } else {
      this.held.delete(chunkId)
    }
    await this.sendChunks()
  }

  /**
   * Makes copies for the chunks that are not held and leaves `chunks` whole, so the content is
   * still there when a chapter comes into view again. With chapters one and two and only one held,
   * two is listed with null content.
   */
  private listHeldChunks(): WebviewDocumentChunk[] {
    return this.chunks.map((chunk) =>
      this.held.has(chunk.id) ? chunk : { ...chunk, content: null },
    )
  }

  /**
   * Sends the whole list, not just what changed.
   */
  sendChunks(): Promise<void> {
    return this.gate.methods.updateChunkedContent(this.listHeldChunks(), this.sanitizationOptions)
  }

  private get sanitizationOptions() {
    return {
      category: this.category,
      isOriginalEmailView: this.isOriginalEmailView,
      showEnhancedYouTubeTranscript: false,
    }
  }

  /**
   * An article is a book of one chunk that is held from the start, so its content is already in
   * the first message.
   */
  async openArticle(
    html: string,
    { category = Category.Article, ...options }: OpenOptions & { category?: Category } = {},
  ): Promise<void> {
    this.category = category
    this.chunks = [
      {
        id: UNCHUNKED_DOCUMENT_CHUNK_ID,
        index: 0,
        filename: UNCHUNKED_DOCUMENT_CHUNK_ID,
        content: html,
        html_child_node_count: 0,
        word_count: 1000,
      },
    ]
    // Ids left from an earlier book do no harm here, since only the chunks of the current document
    // are looked up.
    this.held.add(UNCHUNKED_DOCUMENT_CHUNK_ID)
    await this.open(options)
  }

  /** The app has parsed the open article again. */
  async openAgainWith(html: string): Promise<void> {
    // Gives the same HTML to all chunks, so it suits an article with its single chunk and not a
    // book.
    this.chunks = this.chunks.map((chunk) => ({ ...chunk, content: html }))
    await this.sendChunks()
  }

  /**
   * Starts from the base styles on each call, so changes from an earlier call are gone unless they
   * are passed again.
   */
  async setStyles(changes: Partial<WebviewStyleProps>): Promise<void> {
    await this.gate.methods.mobileSetStyles({ ...styleProps, ...changes })
  }

  /**
   * Fields in `doc` win over the defaults. The category is that of the document opened last, so
   * open it first.
   */
  async setHeader(doc: Partial<DocForHtml>, tags: { name: string }[] = []): Promise<void> {
    await this.gate.methods.mobileSetHeaderContent({
      doc: {
        title: 'Title',
        author: 'Author',
        publishedDateFormatted: 'May 4, 2024',
        isAISummary: false,
        nameOrDomain: 'site.test',
        category: this.category,
        image: '',
        ...doc,
      },
      styleProps,
      tags,
      isSummaryContainerInitiallyExpanded: false,
      showSummary: true,
    })
  }

  /**
   * Chapters start without content. Theirs is sent when the page reports that a chunk has entered
   * the viewing window.
   */
  async openBook(
    chapters: Chapter[],
    options: OpenOptions = {},
    manifest: DocumentManifest = {},
  ): Promise<void> {
    this.category = Category.EPUB
    // Without a filename, chapter `one` becomes `text/one.xhtml`. Empty HTML gives a file that has
    // no body at all, not one with an empty body.
    this.chunks = chapters.map(({ id, filename, html, nodeCount = 0, words = 1000 }, index) => ({
      id,
      index,
      filename: filename ?? `text/${id}.xhtml`,
      content: html === '' ? '<html></html>' : `<html><body>${html}</body></html>`,
      html_child_node_count: nodeCount,
      word_count: words,
    }))
    this.held.clear()
    await this.open(options, manifest)
  }

  private async open(
    {
      position,
      readingPosition,
      isPaginatedMode = false,
      shouldProgressivelyRender,
      css,
    }: OpenOptions,
    manifest?: DocumentManifest,
  ): Promise<void> {
    // Cleared before `init`, or the wait below could be met by the loading event of the document
    // before.
    this.events.length = 0
    const start = { scrollDepth: 0, serializedPosition: null }
    const file = { index: 0, html_child_node_count: 0, word_count: 0 }
    const style = css ? [{ ...file, id: 'css', filename: 'book.css', content: css }] : []
    const init: PageInitOptions = {
      chunks: { document: this.listHeldChunks(), style, manifest },
      containerNodeSelector: '#document-text-content',
      docId: 'document',
      documentUrl: 'http://site.test/article',
      sanitizationOptions: this.sanitizationOptions,
      isPaginatedMode,
      shouldProgressivelyRender,
      initialPositionData: {
        initialReadPosition: readingPosition ?? start,
        initialScrollPosition: position ?? start,
      },
    }
    await this.gate.methods.init(init)
    await this.waitFor('doc-content-loaded')
    const names = this.events.map(([name]) => name)
    // Opening must not be reported as scrolling. The wait has succeeded, so the loading event is
    // in the list and the slice ends just before it.
    const whileOpening = names.slice(0, names.indexOf('doc-content-loaded'))
    expect(whileOpening.filter((name) => name.startsWith('scroll'))).toEqual([])
    // As the app does it.
    await this.gate.methods.forceScroll()
    // Scroll reports are allowed after this call, but not ones that claim the reader has moved.
    expect(this.sent('scroll').filter(({ hasMoved }) => hasMoved)).toEqual([])
  }

  /**
   * Leaves the browser page itself open, so the same host can open the next document.
   */
  async close(): Promise<void> {
    await this.gate.methods.destroy()
  }

  sent<Name extends keyof PageEvents>(name: Name): PageEvents[Name][] {
    return this.events.filter(([sent]) => sent === name).map(([, payload]) => payload) as never
  }

  /** The newest event of this name that came since the last `forget`. */
  async waitFor<Name extends keyof PageEvents>(name: Name): Promise<PageEvents[Name]> {
    // Checks at once and then every 10 ms for up to 10 seconds. An event that is already in the
    // list ends the wait immediately, so call `forget` before the action when a new one is meant.
    await vi.waitFor(
      () => {
        if (!this.events.some(([sent]) => sent === name)) {
          throw new Error(`The page did not send "${name}"`)
        }
      },
      { timeout: 10_000, interval: 10 },
    )
    return this.sent(name).at(-1)!
  }

  forget(): void {
    this.events.length = 0
  }

  /** What the app stores of a report. */
  toReadingPosition({ currentScrollPositionData }: ScrollPositionReport): ReadingPosition {
    // Chunks count as equally long whatever their word counts. Halfway through the second of four
    // chunks gives (1 + 0.5) / 4 = 0.375.
    const { chunkIndex, scrollDepthWithinChunk } = currentScrollPositionData
    return {
      scrollDepth: (chunkIndex + scrollDepthWithinChunk) / this.chunks.length,
      serializedPosition: currentScrollPositionData.serializedPosition ?? null,
      mobileSerializedPositionElementVerticalOffset:
        currentScrollPositionData.serializedElementVerticalOffset,
    }
  }

  /**
   * Forgets all earlier events, not just scrolls, so that the report returned belongs to this
   * scroll.
   */
  async scrollTo(top: number): Promise<ScrollPositionReport> {
    this.forget()
    await this.page.evaluate((value) => document.scrollingElement!.scrollTo(0, value), top)
    return this.waitFor('scroll_end')
  }

  async scrollToBottom(distance: number): Promise<void> {
    // The largest possible scroll offset. A content height of 5000 on a screen of 844 gives 4156,
    // and a distance of 100 then scrolls to 4056.
    const bottom = await this.page.evaluate(
      () => document.scrollingElement!.scrollHeight - innerHeight,
    )
    await this.scrollTo(bottom - distance)
  }

  /** One finger from point to point, then lifted. */
  async touch(...points: [x: number, y: number][]): Promise<void> {
    // Sends raw touch input through the DevTools protocol, so the browser makes its own gestures
    // of it. The final event lists no points because the finger has left the screen.
    const session = await this.page.context().newCDPSession(this.page)
    const send = (type: 'touchStart' | 'touchMove' | 'touchEnd', touchPoints: object[]) =>
      session.send('Input.dispatchTouchEvent', { type, touchPoints: touchPoints as never })
    for (const [index, [x, y]] of points.entries()) {
      await send(index === 0 ? 'touchStart' : 'touchMove', [{ x, y }])
    }
    await send('touchEnd', [])
    await session.detach()
  }

  /** Where the first element of the selector stands on the screen. */
  getTop(selector: string): Promise<number> {
    // Measured from the top of the viewport, so it is out of date after a scroll. Throws when
    // nothing matches.
    return this.page.evaluate(
      (wanted) => document.querySelector(wanted)!.getBoundingClientRect().top,
      selector,
    )
  }
}
