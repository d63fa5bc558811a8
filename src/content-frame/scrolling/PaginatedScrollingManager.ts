import { animateEndOfReadingButton } from '#/content-frame/chrome/endOfReadingButton'
import { getChunkContainerElements } from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import {
  applyPagedLayout,
  measurePage,
  removePagedLayout,
} from '#/content-frame/scrolling/pagedLayout'
import { getTargetAt, ScrollingManager } from '#/content-frame/scrolling/ScrollingManager'
import { getLastPress } from '#/content-frame/selection/lastPress'
import { CLICKABLE_TAGS_THROUGH_PAGINATION_MARGINS } from '#/reading-page/variantStyles'

/** Of the page's width; a tap there turns the page. */
const TURN_AREA = 0.25
/** Of the page's width; a shorter drag falls back. */
const TURN_DISTANCE = 0.15
/** Pixels before a touch is a drag. */
const DRAG_TOLERANCE = 10

export type TurnDirection = 'next' | 'previous'

interface Drag {
  startX: number
  startY: number
  isTurning: boolean
}

/** Reading page by page. A page holds as much of the chapter as fits on the screen. */
export class PaginatedScrollingManager extends ScrollingManager {
  protected readonly logger = makeWebviewLogger('PaginatedScrollingManager')

  private page = 0
  private drag: Drag | undefined
  /** The first character on the screen: it stays there when the layout changes. */
  private place: DomPosition | undefined
  private parts: (Text | Element)[] | undefined
  private turns: Promise<void> = Promise.resolve()

  private get root(): HTMLElement {
    if (!this.documentRoot) {
      throw new ScrollingManagerError('No document root found')
    }
    return this.documentRoot
  }

  override init(): void {
    if (this.initialized) {
      return
    }
    applyPagedLayout()
    super.init()
    this.addEventListener(window, 'touchstart', (event) => this.onTouchStart(event))
    this.addEventListener(window, 'touchmove', (event) => this.onTouchMove(event))
    this.addEventListener(window, 'touchend', (event) => this.onTouchEnd(event))
    this.addEventListener(window, 'touchcancel', () => this.endDrag())
    this.initialized = true
    this.enableScrollEvents()
  }

  override destroy(): void {
    super.destroy()
    removePagedLayout()
    this.documentRoot?.classList.remove('is-turning')
    this.documentRoot?.style.removeProperty('transform')
  }

  // ---- Pages ----

  private get isRtl(): boolean {
    return this.documentTextContent?.classList.contains('rtl') ?? false
  }

  private get pageCount(): number {
    return Math.max(1, Math.round(this.root.scrollWidth / innerWidth))
  }

  private getPageOf(target: Range | Element): number | undefined {
    const [rect] = target.getClientRects()
    if (!rect) {
      return undefined
    }
    const { left, right } = this.root.getBoundingClientRect()
    const distance = this.isRtl ? right - rect.right : rect.left - left
    return Math.floor((distance + 1) / innerWidth)
  }

  private showPage(page: number, isAnimated = false): void {
    this.page = Math.min(this.pageCount - 1, Math.max(0, page))
    this.root.classList.toggle('is-turning', isAnimated && !this.smoothAnimationsDisabled)
    this.moveRoot(0)
  }

  /** `dragged`: how far a finger has taken the page along. */
  private moveRoot(dragged: number): void {
    const pagesLeft = this.isRtl ? this.page : -this.page
    this.root.style.transform = `translateX(${pagesLeft * innerWidth + dragged}px)`
  }

  /** Goes there as the reader's own step: it is told to the app. */
  private goToPage(page: number, isAnimated: boolean): void {
    const before = this.page
    this.showPage(page, isAnimated)
    this.updateCurrentCenteredElement()
    this.reportScroll((this.page - before) * innerWidth)
  }

  private reportScroll(scrollDelta: number): void {
    this.onScrollStart()
    this.onScroll(scrollDelta)
    this.onScrollEnd()
  }

  /** Turns that come while a chapter is loading wait for it. */
  turnPage(direction: TurnDirection, { isAnimated = true } = {}): Promise<void> {
    this.turns = this.turns
      .then(() => this.turn(direction, isAnimated))
      .catch((error) => {
        this.logger.error('The page could not be turned', { error: String(error) })
      })
    return this.turns
  }

  private async turn(direction: TurnDirection, isAnimated: boolean): Promise<void> {
    const step = direction === 'next' ? 1 : -1
    const page = this.page + step
    if (page >= 0 && page < this.pageCount) {
      this.goToPage(page, isAnimated)
    } else {
      const chunkIndex = this.currentChunkIndex + step
      if (chunkIndex !== this.clampChunkIndex(chunkIndex)) {
        this.showPage(this.page, isAnimated)
        return
      }
      await this.setNewChunkIndex(chunkIndex)
      this.showPage(direction === 'next' ? 0 : this.pageCount - 1)
      this.updateCurrentCenteredElement()
      this.reportScroll(step * innerWidth)
    }
    if (this.hapticsOnScrollEnabled) {
      portalGate.emit('haptics_feedback', { style: 'light' })
    }
  }

  override async setNewChunkIndex(newIndex: number): Promise<void> {
    const index = this.clampChunkIndex(newIndex)
    await this._loadOnlyContentSurroundingChunkContainer(getChunkContainerElements()[index]!)
    if (index !== this.currentChunkIndex) {
      this.currentChunkIndex = index
      this.place = undefined
      this.page = 0
    }
    this.showOnlyCurrentChunk()
    this.onContentChanged()
  }

  // ---- Touches ----

  isPageTurnTap({ clientX }: { clientX: number }): boolean {
    return this.getTurnAt(clientX) !== undefined
  }

  private getTurnAt(clientX: number): TurnDirection | undefined {
    const area = innerWidth * TURN_AREA
    if (clientX > area && clientX < innerWidth - area) {
      return undefined
    }
    return clientX <= area === this.isRtl ? 'next' : 'previous'
  }

  private onTouchStart({ touches }: TouchEvent): void {
    this.endDrag()
    // A tap that only lets a selection go turns no page.
    if (touches.length === 1 && getSelection()?.isCollapsed !== false) {
      this.emitTouchStart()
      const { clientX, clientY } = touches[0]!
      this.drag = { startX: clientX, startY: clientY, isTurning: false }
    }
  }

  private onTouchMove({ touches }: TouchEvent): void {
    this.emitTouchMove()
    const { drag } = this
    const { clientX, clientY } = touches[0]!
    if (!drag) {
      return
    }
    if (getSelection()?.isCollapsed === false) {
      this.endDrag()
      return
    }
    const distance = clientX - drag.startX
    drag.isTurning ||=
      Math.abs(distance) > DRAG_TOLERANCE && Math.abs(distance) > Math.abs(clientY - drag.startY)
    if (drag.isTurning && !this.smoothAnimationsDisabled) {
      this.root.classList.remove('is-turning')
      this.moveRoot(distance)
    }
  }

  private onTouchEnd({ target, changedTouches }: TouchEvent): void {
    const { drag } = this
    this.drag = undefined
    if (!drag) {
      return
    }
    const { clientX, clientY } = changedTouches[0]!
    const distance = clientX - drag.startX
    if (!drag.isTurning) {
      if (Math.hypot(distance, clientY - drag.startY) <= DRAG_TOLERANCE) {
        this.onTap(target, clientX)
      }
    } else if (Math.abs(distance) >= innerWidth * TURN_DISTANCE) {
      this.turnPage(distance < 0 === this.isRtl ? 'previous' : 'next')
    } else {
      this.showPage(this.page, true)
    }
  }

  private endDrag(): void {
    if (this.drag?.isTurning) {
      this.showPage(this.page, true)
    }
    this.drag = undefined
  }

  protected override onTap(target: EventTarget | null, clientX: number): void {
    // A long press has selected a word, which must stay in sight.
    const direction = getLastPress().isLong ? undefined : this.getTurnAt(clientX)
    const isOnClickable =
      target instanceof Element &&
      target.closest([...CLICKABLE_TAGS_THROUGH_PAGINATION_MARGINS].join(','))
    if (!direction) {
      super.onTap(target, clientX)
    } else if (!isOnClickable) {
      this.turnPage(direction)
    }
  }

  // ---- Where the reader is ----

  override updateCurrentCenteredElement(): void {
    this.place = this.findPlaceOnPage()
    const element = getClosestHTMLElement(this.place?.node) ?? this.currentChunkElement
    this.currentCenteredElementInfo = element && {
      element,
      scrollDelta: element.getBoundingClientRect().top,
    }
  }

  protected override getPlace(): DomPosition | undefined {
    return this.place
  }

  /** The first character or picture of the page. */
  private findPlaceOnPage(): DomPosition | undefined {
    this.parts ??= this.currentChunkElement ? listParts(this.currentChunkElement) : []
    const { parts } = this
    // They run on from page to page; some have no box and are judged by what follows them.
    const first = findFirst(parts.length, (index) => {
      const shown = parts.slice(index).find((part) => this.getPageOf(toBox(part)) !== undefined)
      return !shown || this.getPageOf(toBox(shown))! >= this.page
    })
    const before = parts[first - 1]
    if (before instanceof Text) {
      const offset = findFirst(
        before.length,
        (index) => (this.getPageOf(createCharacterRange(before, index)) ?? -1) >= this.page,
      )
      if (offset < before.length) {
        return { node: before, offset }
      }
    }
    const node = parts[first] ?? before
    return node && { node, offset: 0 }
  }

  override getScrollDepthWithinCurrentChunk(): number {
    const { pageCount } = this
    return pageCount === 1 ? Number(this.isCurrentChunkIndexFinal) : this.page / (pageCount - 1)
  }

  override onScrollStart(): void {
    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll_start', this.makeReport(0))
    }
  }

  override onScroll(scrollDelta = 0): void {
    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll', this.makeReport(scrollDelta))
    }
    if (this.isCurrentChunkIndexFinal && this.page === this.pageCount - 1) {
      animateEndOfReadingButton(0)
    }
    this.callScrollListeners()
  }

  override onScrollEnd(): void {
    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll_end', this.makeReport(0))
    }
  }

  override onResize(): void {
    if (!this.initialized) {
      return
    }
    const { place } = this
    measurePage()
    this.root.classList.toggle('is-rtl', this.isRtl)
    this.parts = undefined
    const page = place?.node.isConnected ? this.getPageOf(getTargetAt(place)) : undefined
    this.showPage(page ?? this.page)
  }

  protected override onContentChanged(): void {
    this.onResize()
    super.onContentChanged()
  }

  // ---- Going somewhere ----

  override async scrollToTop(): Promise<void> {
    await this.scrollToStartOfDocument()
  }

  override async scrollToStartOfDocument(): Promise<void> {
    await this.setNewChunkIndex(0)
    this.goToPage(0, false)
  }

  override async _scrollToRangeOrElement(target: Range | HTMLElement): Promise<void> {
    const index = this.findChunkIndexOfNode(
      target instanceof Range ? target.startContainer : target,
    )
    if (index >= 0) {
      await this.setNewChunkIndex(index)
      this.goToPage(this.getPageOf(target) ?? 0, false)
    }
  }

  override async _scrollToScrollDepthPercentOfChunk(index: number, depth: number): Promise<void> {
    await this.setNewChunkIndex(index)
    this.goToPage(Math.round(depth * (this.pageCount - 1)), false)
  }

  override scrollViewportToCurrentTTSLocation(word: Range): void {
    const page = this.getPageOf(word)
    if (this.ttsAutoScrollingEnabled && page !== undefined && page !== this.page) {
      this.goToPage(page, true)
    }
  }
}

const createCharacterRange = (node: Text, offset: number): Range =>
  createRange({ node, offset }, { node, offset: Math.min(offset + 1, node.length) })

const toBox = (part: Text | Element): Range | Element =>
  part instanceof Text ? createCharacterRange(part, 0) : part

const PICTURES = new Set(['img', 'svg', 'video'])

/** The texts and pictures, in document order. */
function listParts(container: Element): (Text | Element)[] {
  const walker = document.createTreeWalker(
    container,
    NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT,
    (node) => {
      const isPart =
        node instanceof Text
          ? node.data.trim() !== '' && node.parentElement?.localName !== 'style'
          : PICTURES.has((node as Element).localName)
      return isPart ? NodeFilter.FILTER_ACCEPT : NodeFilter.FILTER_SKIP
    },
  )
  const parts: (Text | Element)[] = []
  while (walker.nextNode()) {
    parts.push(walker.currentNode as Text | Element)
  }
  return parts
}

/** The first index that passes a test which all later ones pass too; the length when none does. */
function findFirst(length: number, test: (index: number) => boolean): number {
  let start = 0
  let end = length
  while (start < end) {
    const middle = Math.floor((start + end) / 2)
    if (test(middle)) {
      end = middle
    } else {
      start = middle + 1
    }
  }
  return start
}
