import {
  forceContentLoadForContainer,
  getAllWebviewDocumentChunks,
  getChunkContainerElements,
} from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { loadChunksToShow } from '#/content-frame/highlights/highlightChunks'
import { stopFollowingTheVideo } from '#/content-frame/listening/transcript'
import type {
  InitialPositionData,
  PagePosition,
  ScrollPositionReport,
  SerializedPosition,
  TapPlace,
} from '#/content-frame/messages'
import {
  getHeadingElement,
  getScrollTargetForInternalLink,
} from '#/content-frame/navigation/internalLinks'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import {
  convertCanonicalPositionToChunkAware,
  deserializeCanonicalPosition,
  serializePositionAsCanonical,
} from '#/content-frame/positions/canonicalPositions'
import { estimatePosition } from '#/content-frame/positions/estimatePosition'
import { createCharacterRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { findChunkContainerForNode } from '#/content-frame/scrolling/centredElement'
import {
  type ChapterEdge,
  drawArrow,
  isArrowToNext,
  removeArrow,
} from '#/content-frame/scrolling/chapterArrows'
import { isOnScreen } from '#/content-frame/scrolling/isOnScreen'
import { PdfPages } from '#/content-frame/scrolling/PdfPages'
import { Place } from '#/content-frame/scrolling/Place'
import { calculateRelativeChunkScrollDepthFromTotalScrollDepth } from '#/content-frame/scrolling/scrollDepth'
import { markWideTables } from '#/content-frame/scrolling/wideContent'
import { isClickWithoutTouch } from '#/content-frame/selection/lastPress'
import { delay } from '#/foundations/delay'
import { isTextNode } from '#/foundations/documents/documentPredicates'
import {
  type ReadingPosition,
  UNCHUNKED_DOCUMENT_CHUNK_ID,
} from '#/foundations/documents/documentTypes'
import type { CorvalenLogger } from '#/foundations/logger'
import { CLICKABLE_TAGS } from '#/reading-page/variantStyles'

/** Why the page must not be moved by touch. */
export const TouchEventDisabledSource = {
  Scroll: 'scroll',
  ChunkLoading: 'chunk-loading',
} as const
export type TouchEventDisabledSource =
  (typeof TouchEventDisabledSource)[keyof typeof TouchEventDisabledSource]

export interface CenteredElementInfo {
  element: HTMLElement | null
  /** Its top on the screen when it was recorded. */
  scrollDelta: number
}

export type ScrollListener = (place: {
  currentCenterElementInfo: CenteredElementInfo | undefined
  currentChunkElement: HTMLElement | undefined
}) => void

/** How far below the top of the screen a target is brought. */
export const DEFAULT_SCROLL_OFFSET = 150

const RETURN_SETTLE_MS = 4

/** Also when only something inside them is hit. */
const ACTING_ELEMENTS =
  'a, qv-highlight, button, [role="button"], summary, video, audio, span[data-qv-start]'

const preventScrolling = (event: Event) => {
  if (event.cancelable) {
    event.preventDefault()
  }
}

/**
 * Moves through the document and knows where the reader is. What scrolling and paged reading share
 * is here; one chunk is shown at a time in both.
 */
export abstract class ScrollingManager {
  scrollListeners: ScrollListener[] = []
  currentChunkIndex = 0
  initialized = false
  /** The furthest point read. */
  readingPosition: ReadingPosition | undefined
  scrollingEventsDisabled = false
  ttsAutoScrollingEnabled = false
  smoothAnimationsDisabled = false
  hapticsOnScrollEnabled = false
  currentCenteredElementInfo: CenteredElementInfo | undefined
  /** The last word that was read aloud as the text went along. */
  followedWord: Range | undefined
  _debugInitialScrollPosition: InitialPositionData | undefined

  protected abstract readonly logger: CorvalenLogger
  protected readonly documentRoot = getSkeletonElement('documentRoot')
  protected readonly documentTextContent = getSkeletonElement('documentTextContent')

  /**
   * Where the reader is: the first character on the screen when they last moved, or what they went
   * to. Nothing else changes it, so it is still on the screen after any number of new layouts.
   */
  protected place: Place | undefined
  /** The reader is at the very beginning of the chunk, and stays there whatever comes before its text. */
  protected isAtStart = true
  /** The page of a PDF at which its text was opened: nobody has seen what is above. */
  protected pageOpened: Place | undefined

  private readonly touchHolds = new Set<TouchEventDisabledSource>()
  private cleanUps: (() => void)[] = []
  private isDestroyed = false
  private pdfPages: PdfPages | undefined
  private lastSerialized: (DomPosition & { position: SerializedPosition }) | undefined
  private touchMoves = 0
  private chunksLoading = 0
  private resizeObserver: ResizeObserver | undefined
  private textBeforeTab: DOMRect | undefined
  /** The focus has just come into the page. */
  private isEntered = false
  private placeBeforeTab: Place | 'start' | undefined
  private enableScrollEventsTimer: ReturnType<typeof setTimeout> | undefined

  // ---- What the two ways of reading do differently ----

  /** `offset`: how far below the top of the screen the target is brought. */
  abstract _scrollToRangeOrElement(
    target: Range | HTMLElement,
    offset?: number,
    behavior?: ScrollBehavior,
  ): Promise<void>
  /** Of the laid-out chunk on the screen. */
  protected abstract goToShare(share: number): void
  protected abstract measureShareRead(): number
  protected abstract measureShareBefore(range: Range): number
  abstract updateCurrentCenteredElement(): void
  /** Takes what is on the screen for the reader's place. */
  protected abstract findPlace(): void
  /** Makes it the reader's place and brings it onto the screen; `top` is heeded where pages scroll. */
  protected abstract goToPlace(place: Place, top?: number): void
  protected abstract onChunkChanged(): void
  protected abstract leaveChapter(edge: ChapterEdge): void
  /** Follows the spoken word when it is about to leave the screen. */
  abstract scrollViewportToCurrentTTSLocation(word: Range): void
  /** Whether anything from the first element to the last may soon be seen. */
  abstract isNearScreen(first: Element, last: Element): boolean
  /** Brings the place back after the layout has changed. */
  abstract onResize(): void
  abstract onScroll(): void

  // ---- Start and end ----

  init(): void {
    const onChunkLoaded = ({ container }: { container: HTMLElement }) => {
      if (container === this.currentChunkElement) {
        this.onContentChanged()
      }
    }
    const onResize = () => this.onResize()
    pageEventEmitter.on('chunk-content-loaded', onChunkLoaded)
    pageEventEmitter.on('chunk-images-loaded', onResize)
    document.fonts.addEventListener('loadingdone', onResize)
    this.cleanUps.push(() => {
      pageEventEmitter.off('chunk-content-loaded', onChunkLoaded)
      pageEventEmitter.off('chunk-images-loaded', onResize)
      document.fonts.removeEventListener('loadingdone', onResize)
    })
    this.addEventListener(window, 'resize', onResize)
    this.addEventListener(window, 'wheel', () => this.stopFollowing())
    this.addEventListener(document, 'click', (event) => {
      if (isArrowToNext(event.target)) {
        this.leaveChapter('next')
        // Taps are told by their touches.
      } else if (isClickWithoutTouch(event) && getSelection()?.isCollapsed !== false) {
        this.onTap(event.target, event)
      }
    })
    this.addEventListener(window, 'keydown', (event) => {
      const move = getKeyMove(event)
      if (event.key.startsWith('Arrow') && event.target === document.body) {
        this.startCaretAtPlace()
      }
      if (event.key === 'Tab') {
        this.onTab()
      } else if (move) {
        this.onKeyMove(move, event)
      }
    })
    this.addEventListener(window, 'focusin', ({ target }) => this.onFocus(target as HTMLElement))
    this.addEventListener(window, 'focus', () => {
      this.isEntered = true
      setTimeout(() => {
        this.isEntered = false
      })
    })
    if (window !== window.parent) {
      // Else the Tab key would pass a text without links by.
      document.body.tabIndex = 0
      this.cleanUps.push(() => document.body.removeAttribute('tabindex'))
    }
    if (this.documentTextContent) {
      this.resizeObserver = new ResizeObserver(() => this.onResize())
      this.resizeObserver.observe(this.documentTextContent)
    }
  }

  destroy(): void {
    this.isDestroyed = true
    this.initialized = false
    this.disableScrollEvents()
    this.resizeObserver?.disconnect()
    document.body.classList.remove('not-on-first-chunk')
    removeArrow('next')
    removeArrow('previous')
    for (const source of [...this.touchHolds]) {
      this.enableAllTouchEvents(source)
    }
    for (const cleanUp of this.cleanUps) {
      cleanUp()
    }
    this.cleanUps = []
  }

  /** Goes on where the other way of reading was left, with its settings and listeners. `depth`: in its chunk. */
  takeOverFrom(old: ScrollingManager, depth: number): void {
    this.smoothAnimationsDisabled = old.smoothAnimationsDisabled
    this.hapticsOnScrollEnabled = old.hapticsOnScrollEnabled
    this.ttsAutoScrollingEnabled = old.ttsAutoScrollingEnabled
    this.readingPosition = old.readingPosition
    this.scrollListeners = old.scrollListeners
    this.disableScrollEvents()
    this.showChunk(old.currentChunkIndex)
    if (old.place?.box && !old.isAtStart) {
      this.goToPlace(old.place)
    } else {
      this.goToDepth(old.isAtStart ? 0 : depth)
    }
    this.enableScrollEvents()
    this.onScrollEnd()
  }

  protected addEventListener<Name extends keyof WindowEventMap>(
    target: EventTarget,
    name: Name,
    handler: (event: WindowEventMap[Name]) => void,
  ): void {
    const listener = handler as EventListener
    target.addEventListener(name, listener)
    this.cleanUps.push(() => target.removeEventListener(name, listener))
  }

  addScrollListener(listener: ScrollListener): void {
    this.scrollListeners.push(listener)
  }

  removeScrollListener(listener: ScrollListener): void {
    const index = this.scrollListeners.indexOf(listener)
    if (index >= 0) {
      this.scrollListeners.splice(index, 1)
    }
  }

  protected callScrollListeners(): void {
    for (const listener of this.scrollListeners) {
      listener({
        currentCenterElementInfo: this.currentCenteredElementInfo,
        currentChunkElement: this.currentChunkElement,
      })
    }
  }

  // ---- Switches ----

  disableScrollEvents(): void {
    clearTimeout(this.enableScrollEventsTimer)
    this.scrollingEventsDisabled = true
  }

  enableScrollEvents(): void {
    clearTimeout(this.enableScrollEventsTimer)
    this.scrollingEventsDisabled = this.isDestroyed
  }

  /** The place is reported when they come back: nobody may have scrolled since. */
  disableScrollEventsForNMilliseconds(milliseconds: number): void {
    this.disableScrollEvents()
    if (this.isDestroyed) {
      return
    }
    this.enableScrollEventsTimer = setTimeout(() => {
      this.enableScrollEvents()
      this.onScrollEnd()
    }, milliseconds)
  }

  disableAllTouchEvents(source: TouchEventDisabledSource): void {
    if (this.touchHolds.size === 0) {
      document.addEventListener('touchmove', preventScrolling, { passive: false })
    }
    this.touchHolds.add(source)
  }

  enableAllTouchEvents(source: TouchEventDisabledSource): void {
    if (this.touchHolds.delete(source) && this.touchHolds.size === 0) {
      document.removeEventListener('touchmove', preventScrolling)
    }
  }

  toggleSmoothAnimations(areDisabled: boolean): void {
    this.smoothAnimationsDisabled = areDisabled
  }

  toggleTTSAutoScrolling(isEnabled: boolean): void {
    this.ttsAutoScrollingEnabled = isEnabled
  }

  setReadingPosition(position: ReadingPosition): void {
    this.readingPosition = position
  }

  // ---- Chunks ----

  get numberOfChunks(): number {
    return getChunkContainerElements().length
  }

  get isCurrentChunkIndexFinal(): boolean {
    return this.currentChunkIndex >= this.numberOfChunks - 1
  }

  /** A book that comes file by file. */
  get isChunked(): boolean {
    return getAllWebviewDocumentChunks()[0]?.id !== UNCHUNKED_DOCUMENT_CHUNK_ID
  }

  get currentChunkElement(): HTMLElement | undefined {
    return getChunkContainerElements()[this.currentChunkIndex]
  }

  /** Brings the chunk onto the screen, loading it first when it must. */
  async setNewChunkIndex(newIndex: number): Promise<void> {
    const index = this.clampChunkIndex(newIndex)
    await this._loadOnlyContentSurroundingChunkContainer(getChunkContainerElements()[index]!)
    this.showChunk(index)
  }

  private showChunk(index: number): void {
    if (index !== this.currentChunkIndex) {
      this.currentChunkIndex = index
      this.place = undefined
      this.onChunkChanged()
    }
    this.showOnlyCurrentChunk()
    this.onContentChanged()
  }

  private showArrows(): void {
    if (this.isCurrentChunkIndexFinal) {
      removeArrow('next')
    } else {
      drawArrow('next')
    }
    if (this.currentChunkIndex === 0) {
      removeArrow('previous')
    } else {
      drawArrow('previous')
    }
  }

  protected showOnlyCurrentChunk(): void {
    this.showArrows()
    for (const [index, { style }] of getChunkContainerElements().entries()) {
      style.display = index === this.currentChunkIndex ? 'block' : 'none'
    }
    document.body.classList.toggle('not-on-first-chunk', this.currentChunkIndex > 0)
    const endOfReading = getSkeletonElement('endOfReading')
    if (endOfReading) {
      endOfReading.style.display = this.isCurrentChunkIndexFinal ? 'block' : 'none'
    }
    pageEventEmitter.emit('chunk-shown', { container: this.currentChunkElement! })
  }

  protected clampChunkIndex(index: number): number {
    return Math.min(this.numberOfChunks - 1, Math.max(0, index))
  }

  protected findChunkIndexOfNode(node: Node): number {
    const container = findChunkContainerForNode(node, this.contentRoot)
    return container ? getChunkContainerElements().indexOf(container) : -1
  }

  protected get contentRoot(): HTMLElement {
    if (!this.documentTextContent) {
      throw new ScrollingManagerError('Document Text Container not found')
    }
    return this.documentTextContent
  }

  protected async _loadOnlyContentSurroundingChunkContainer(container: HTMLElement): Promise<void> {
    this.countChunksLoading(1)
    try {
      await loadChunksToShow(container)
    } finally {
      this.countChunksLoading(-1)
    }
    if (this.isDestroyed) {
      throw new ScrollingManagerError('The document was closed while a chunk was loading')
    }
  }

  private countChunksLoading(change: number): void {
    this.chunksLoading += change
    const isLoading = this.chunksLoading > 0
    if (isLoading) {
      this.disableAllTouchEvents(TouchEventDisabledSource.ChunkLoading)
    } else {
      this.enableAllTouchEvents(TouchEventDisabledSource.ChunkLoading)
    }
    getSkeletonElement('chunkLoadingSpinner')?.classList.toggle(
      'chunk-loading-spinner-active',
      isLoading,
    )
  }

  /** Another chunk is on the screen, or its content is new. */
  protected onContentChanged(): void {
    const { place, currentChunkElement, lastSerialized } = this
    if (place && currentChunkElement && !place.position.node.isConnected) {
      const near = lastSerialized && estimatePosition(lastSerialized.position, this.contentRoot)
      this.place = place.findAgainIn(currentChunkElement, near)
    }
    this.lastSerialized = undefined
    this.pdfPages = currentChunkElement && PdfPages.findIn(currentChunkElement)
    this.fitContent()
    this.onResize()
    if (!this.place?.box) {
      this.findPlace()
    }
    this.updateCurrentCenteredElement()
  }

  protected fitContent(): void {
    if (this.currentChunkElement) {
      markWideTables(this.currentChunkElement)
    }
  }

  // ---- Touches ----

  protected emitTouchStart(): void {
    this.touchMoves = 0
    portalGate.emit('touch_start')
  }

  /** In one scroll, the browser itself moves the text. */
  protected onKeyMove(_move: KeyMove, _event: KeyboardEvent): void {
    this.stopFollowing()
  }

  /** The reader has moved the text, and wants to stay there: neither a voice nor a video moves it on. */
  stopFollowing(): void {
    this.placeBeforeTab = undefined
    stopFollowingTheVideo()
    if (this.ttsAutoScrollingEnabled) {
      // At once: until the app answers, the next word would pull them back.
      this.ttsAutoScrollingEnabled = false
      portalGate.emit('set_tts_auto_scrolling_enabled', false)
    }
  }

  protected emitTouchMove(): void {
    this.stopFollowing()
    this.touchMoves++
    if (this.touchMoves === 1 || this.touchMoves % 2 === 0) {
      portalGate.emit('touch_move')
    }
  }

  /** A tap on something that acts by itself is none on the page. */
  protected onTap(target: EventTarget | null, { clientX, clientY }: TapPlace): void {
    const isOnClickable =
      target instanceof Element &&
      (CLICKABLE_TAGS.has(target.nodeName.toUpperCase()) || target.closest(ACTING_ELEMENTS))
    if (!isOnClickable) {
      portalGate.emit('root-clicked', { clientX, clientY })
    }
  }

  // ---- Where the reader is ----

  /** Where a voice begins. */
  findFirstToHear(): DomPosition | undefined {
    return this.place?.position
  }

  computeSerializedPositionFromCenteredElement():
    | { serializedPosition: SerializedPosition; serializedPositionElementOffset: number }
    | undefined {
    const place = this.place?.position
    if (!place || !this.contentRoot.contains(place.node)) {
      return undefined
    }
    // It is asked for at every step of a scroll, and seldom changes.
    const last = this.lastSerialized
    if (last?.node !== place.node || last.offset !== place.offset) {
      const position = serializePositionAsCanonical({ ...place, rootNode: this.contentRoot })
      this.lastSerialized = { ...place, position }
    }
    return {
      serializedPosition: this.lastSerialized!.position,
      serializedPositionElementOffset:
        getTargetAt(place).getBoundingClientRect().top + this.getDistanceToPlace(),
    }
  }

  /** How far below its present spot the place belongs, where the page is too short to put it there. */
  protected getDistanceToPlace(): number {
    return 0
  }

  getScrollDepthWithinCurrentChunk(): number {
    const share = this.measureShareRead()
    const { pdfPages, followedWord, place } = this
    if (!pdfPages || share === 1 || !place) {
      return share
    }
    // The voice may be a page further than the first words on the screen.
    return followedWord && this.ttsAutoScrollingEnabled && isOnScreen(followedWord)
      ? this.getDepthOf(followedWord)
      : pdfPages.getDepthOf(place.position)
  }

  /** The depth in the chunk shown at which the reader would have this on the screen. */
  getDepthOf(range: Range): number {
    const { startContainer: node, startOffset: offset } = range
    return this.pdfPages?.getDepthOf({ node, offset }) ?? this.measureShareBefore(range)
  }

  private report(name: 'scroll_start' | 'scroll_end'): void {
    if (!this.scrollingEventsDisabled) {
      portalGate.emit(name, this.makeReport(0))
    }
  }

  protected reportStep(scrollDelta: number, hasMoved: boolean): void {
    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll', { ...this.makeReport(scrollDelta), hasMoved })
    }
  }

  onScrollStart(): void {
    this.report('scroll_start')
  }

  onScrollEnd(): void {
    this.report('scroll_end')
  }

  getReadingPositionData(): PagePosition {
    return calculateRelativeChunkScrollDepthFromTotalScrollDepth(
      getAllWebviewDocumentChunks(),
      this.readingPosition?.scrollDepth ?? 0,
    )
  }

  protected makeReport(scrollDelta: number): ScrollPositionReport {
    const centre = this.computeSerializedPositionFromCenteredElement()
    return {
      scrollDelta,
      currentScrollPositionData: {
        chunkIndex: this.currentChunkIndex,
        serializedPosition: centre?.serializedPosition,
        serializedElementVerticalOffset: centre?.serializedPositionElementOffset,
        scrollDepthWithinChunk: this.getScrollDepthWithinCurrentChunk(),
      },
      currentReadingPositionData: this.getReadingPositionData(),
    }
  }

  // ---- The Tab key ----

  private onTab(): void {
    const { body } = document
    const { tabIndex } = body
    // It is reached only from the app.
    body.tabIndex = -1
    this.startTabAtPlace()
    this.textBeforeTab = this.documentRoot?.getBoundingClientRect()
    setTimeout(() => {
      body.tabIndex = tabIndex
      this.textBeforeTab = undefined
    })
  }

  private onFocus(control: HTMLElement): void {
    const before = this.textBeforeTab
    if (!before) {
      this.stayAtPlace(control)
      return
    }
    // The browser has shown the control by now, but told of no scroll yet.
    const isShown = isOnScreen(control)
    const { x, y } = this.documentRoot!.getBoundingClientRect()
    if (!isShown || x !== before.x || y !== before.y) {
      this.placeBeforeTab ??= this.isAtStart ? 'start' : this.place
      portalGate.emit('jumped', { isByTab: true })
    }
    if (!isShown) {
      void this._scrollToRangeOrElement(control)
    }
  }

  /** From the app's buttons, a browser goes to the first or the last link of the text, wherever the reader is. */
  private stayAtPlace(control: HTMLElement): void {
    const line = getClosestHTMLElement(this.place?.position.node)
    // A click may come while the text still glides.
    const isByKeys = this.isEntered && control.matches(':focus-visible')
    if (isByKeys && line && !isOnScreen(line)) {
      control.blur()
      this.takeBackScroll()
      this.placeBeforeTab = this.isAtStart ? 'start' : this.place
      this.returnFromTab()
    }
  }

  /** What the browser has scrolled to show a control. */
  protected takeBackScroll(): void {}

  /** Whoever looks for a button of the app by the Tab key comes past all links below, and has not read on. */
  returnFromTab(): void {
    const place = this.placeBeforeTab
    this.placeBeforeTab = undefined
    if (place === 'start') {
      this.goToDepth(0)
      this.findPlace()
    } else if (place) {
      this.goToPlace(place)
    }
  }

  /** Else the first press would lead to the first link of the text, wherever the reader is. */
  private startTabAtPlace(): void {
    const { activeElement } = document
    const isAtControl =
      activeElement !== document.body && activeElement && isOnScreen(activeElement)
    const start = this.isAtStart
      ? this.documentRoot
      : getClosestHTMLElement(this.place?.position.node)
    if (start && !isAtControl) {
      // A browser goes on from what had the focus last, and where no link is left to the app's buttons.
      start.tabIndex = 0
      start.focus({ preventScroll: true })
      start.blur()
      setTimeout(() => start.removeAttribute('tabindex'))
    }
  }

  /** Else who reads with the browser's text caret would be led back to where it was before a jump. */
  private startCaretAtPlace(): void {
    const selection = getSelection()
    const line = getClosestHTMLElement(selection?.anchorNode)
    const node = this.place?.position.node
    if (selection?.isCollapsed && node && !(line && isOnScreen(line))) {
      selection.collapse(node, 0)
    }
  }

  // ---- Going somewhere ----

  /** Within the chunk on the screen. */
  private goToDepth(depth: number): void {
    if (this.pdfPages && depth > 0) {
      this.pageOpened = Place.at(this.pdfPages.getPositionAt(depth))
      this.goToPlace(this.pageOpened)
    } else {
      this.goToShare(depth)
    }
  }

  async _scrollToScrollDepthPercentOfChunk(index: number, depth: number): Promise<void> {
    await this.setNewChunkIndex(index)
    this.goToDepth(depth)
  }

  scrollToStartOfDocument(): Promise<void> {
    return this._scrollToScrollDepthPercentOfChunk(0, 0)
  }

  scrollToTop(): Promise<void> {
    return this.scrollToStartOfDocument()
  }

  async scrollToReadingPosition({
    scrollDepth,
    serializedPosition,
    mobileSerializedPositionElementVerticalOffset: offset,
  }: ReadingPosition): Promise<void> {
    const wasFound =
      serializedPosition &&
      (await this.scrollToSerializedPosition(serializedPosition, offset).catch((error) => {
        this.logger.warn('A stored place is not in the text any more', { error: String(error) })
        return false
      }))
    if (!wasFound) {
      // Its depth still says about where to go on.
      const { chunkIndex, scrollDepthWithinChunk } =
        calculateRelativeChunkScrollDepthFromTotalScrollDepth(
          getAllWebviewDocumentChunks(),
          scrollDepth ?? 0,
        )
      await this._scrollToScrollDepthPercentOfChunk(chunkIndex, scrollDepthWithinChunk)
    }
  }

  /** False when there is no such place any more, or it is hidden. */
  async scrollToSerializedPosition(
    position: SerializedPosition,
    elementOffset: number = DEFAULT_SCROLL_OFFSET,
  ): Promise<boolean> {
    const place = convertCanonicalPositionToChunkAware(position, this.contentRoot)
    if (!place) {
      return false
    }
    await this.setNewChunkIndex(place.chunkIndex)
    const target = getTargetAt(
      deserializeCanonicalPosition({ rootNode: this.contentRoot, serialized: position }),
    )
    if (!Place.of(target).box) {
      return false
    }
    await this._scrollToRangeOrElement(target, elementOffset)
    return true
  }

  async returnToReadingPosition(): Promise<void> {
    if (this.readingPosition) {
      await this.scrollToReadingPosition(this.readingPosition)
    } else {
      await this.scrollToTop()
    }
    await delay(RETURN_SETTLE_MS)
    portalGate.emit('return_to_reading_position', this.makeReport(0))
  }

  async scrollToHeadingWithId(headingReference: string, isEpub: boolean): Promise<void> {
    await this.scrollToFound(
      getHeadingElement(headingReference, isEpub, this.contentRoot, forceContentLoadForContainer),
    )
  }

  async scrollToLinkElement(href: string, link: Element): Promise<void> {
    await this.scrollToFound(
      getScrollTargetForInternalLink(href, this.contentRoot, forceContentLoadForContainer, link),
    )
  }

  private async scrollToFound(search: Promise<HTMLElement | null | undefined>): Promise<void> {
    this.stopFollowing()
    // It may have to wait for the chapter.
    this.countChunksLoading(1)
    const target = await search.finally(() => this.countChunksLoading(-1))
    if (target) {
      portalGate.emit('jumped')
      await this._scrollToRangeOrElement(target)
    }
  }
}

const KEY_MOVES = {
  PageDown: 'next',
  ArrowDown: 'next',
  ' ': 'next',
  PageUp: 'previous',
  ArrowUp: 'previous',
  'Shift+ ': 'previous',
  Home: 'start',
  End: 'end',
  ArrowLeft: 'left',
  ArrowRight: 'right',
} as const
export type KeyMove = (typeof KEY_MOVES)[keyof typeof KEY_MOVES]

/** Where the key moves the text, unless it is for a control or for the browser. */
function getKeyMove(event: KeyboardEvent): KeyMove | undefined {
  const { target } = event
  const key = event.shiftKey ? `Shift+${event.key}` : event.key
  const isForControl =
    target !== document.body && (key === ' ' || !(target as Element).matches('a'))
  const isForBrowser = event.ctrlKey || event.altKey || event.metaKey
  return isForControl || isForBrowser ? undefined : KEY_MOVES[key as keyof typeof KEY_MOVES]
}

/** What to bring onto the screen for a place: the whole paragraph where that begins there. */
export function getTargetAt({ node, offset }: DomPosition): Range | HTMLElement {
  if (isTextNode(node) && (offset > 0 || node.previousSibling)) {
    const start = Math.min(offset, Math.max(0, node.length - 1))
    return createCharacterRange(node, start)
  }
  return getClosestHTMLElement(node)!
}
