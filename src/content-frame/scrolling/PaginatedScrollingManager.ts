/*
 * Shows a chapter as pages that lie side by side, and moves between them by shifting the document
 * root with a transform instead of scrolling it. Taps, drags and keys become turns, which wait for
 * one another in a queue; jumps to a page or a place skip the queue. Both ways end in showPage,
 * which clamps the number and moves the root. The page number and the place in the text are kept
 * in step: after a turn the place is found from the page, and after a jump or a resize the page is
 * found from the place.
 */
import { animateEndOfReadingButton } from '#/content-frame/chrome/endOfReadingButton'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import type { TapPlace } from '#/content-frame/messages'
import { getInternalHref } from '#/content-frame/navigation/internalLinks'
import { RIGHT_TO_LEFT_ATTRIBUTE } from '#/content-frame/opening/setDirections'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { pageWindow } from '#/content-frame/pageWindow'
import { isPressedImage } from '#/content-frame/pictures/pressedImages'
import { createRangeOverContents, type DomPosition } from '#/content-frame/ranges/ranges'
import { findPlace } from '#/content-frame/scrolling/findPlace'
import { Place } from '#/content-frame/scrolling/Place'
import {
  applyPagedLayout,
  measurePage,
  removePagedLayout,
  undoScroll,
} from '#/content-frame/scrolling/pagedLayout'
import { type KeyMove, ScrollingManager } from '#/content-frame/scrolling/ScrollingManager'
import { markTallBlocks } from '#/content-frame/scrolling/tallBlocks'
import {
  enterTables,
  getWideTable,
  isScrollingSideways,
  showInWideTable,
  showMoreRows,
} from '#/content-frame/scrolling/wideContent'
import { getLastPress } from '#/content-frame/selection/lastPress'
import { CLICKABLE_TAGS_THROUGH_PAGINATION_MARGINS } from '#/reading-page/variantStyles'

const END_OF_READING_BUTTON = '#end-of-reading :is(#btn, text)'
/** Of the page's width; a tap there turns the page. */
const TURN_AREA = 0.25
/** Of the page's width; a shorter drag falls back. */
const TURN_DISTANCE = 0.15
/** Pixels before a touch is a drag. */
const DRAG_TOLERANCE = 10

export type TurnDirection = 'next' | 'previous'

/**
 * Lives from the touch of a single finger until it is lifted or something else takes the gesture.
 * Once isTurning is set it stays so, even if the finger then moves up or down.
 */
interface Drag {
  startX: number
  startY: number
  isTurning: boolean
}

/** Reading page by page. A page holds as much of the chapter as fits on the screen. */
export class PaginatedScrollingManager extends ScrollingManager {
  protected readonly logger = makeWebviewLogger('PaginatedScrollingManager')

  /**
   * Counted from 0 in reading direction, so in a text from right to left page 0 is the rightmost.
   */
  private page = 0
  private drag: Drag | undefined
  /**
   * The end of the queue of turns. It never rejects, since each turn's failure is caught before
   * the next is chained to it.
   */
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
    this.addEventListener(getSkeletonElement('overflowHiddenEnforcer')!, 'scroll', () =>
      this.onScrolledByBrowser(),
    )
    // While this is false, onResize does nothing.
    this.initialized = true
    this.enableScrollEvents()
  }

  override destroy(): void {
    super.destroy()
    removePagedLayout()
    // Asks the field and not the getter `root`, which would throw when there is no document root.
    this.documentRoot?.classList.remove('is-turning')
    this.documentRoot?.style.removeProperty('transform')
  }

  // ---- Pages ----

  /** By the reader's setting, or as the chapter says, or the letters of an article. */
  private get isRtl(): boolean {
    const text = this.documentTextContent
    const chapter = `:scope > [data-chunk-index="${this.currentChunkIndex}"]:is([dir="rtl"], [${RIGHT_TO_LEFT_ATTRIBUTE}])`
    return Boolean(text?.classList.contains('rtl') || text?.querySelector(chapter))
  }

  /**
   * Measured anew at each reading, so it is right only once the chapter is laid out. At least 1,
   * so that the last page, pageCount - 1, is never negative.
   */
  private get pageCount(): number {
    return Math.max(1, Math.round(this.root.scrollWidth / innerWidth))
  }

  /** The first and the last page that the box lies on. */
  private getPagesOf(box: DOMRect): { first: number; last: number } {
    // Measured from the root's own edge, so the transform that shows a page moves both and cancels
    // out. One pixel is taken off at each side, lest a box that ends at the edge of a page count
    // for the next. With pages of 400, a box from 400 to 800 starts at 401 and ends at 799, so it
    // lies on page 1 alone.
    const { left, right } = this.root.getBoundingClientRect()
    const start = (this.isRtl ? right - box.right : box.left - left) + 1
    return {
      first: Math.floor(start / innerWidth),
      last: Math.floor((start + Math.max(0, box.width - 2)) / innerWidth),
    }
  }

  /**
   * Within a wide table the first box of the table counts, not that of the cell. Undefined when
   * the place has no box.
   */
  private getPageOf({ position, box }: Place): number | undefined {
    return box && this.getPagesOf(getWideTable(position.node)?.getClientRects()[0] ?? box).first
  }

  /**
   * Of 5 pages, 7 becomes 4 and -1 becomes 0. Called with the current page, it brings a dragged
   * page back. It neither finds the place anew nor reports a scroll; that is left to the callers.
   */
  private showPage(page: number, isAnimated = false): void {
    this.page = Math.min(this.pageCount - 1, Math.max(0, page))
    this.root.classList.toggle('is-turning', isAnimated && !this.smoothAnimationsDisabled)
    this.moveRoot(0)
    pageEventEmitter.emit('screen-changed')
  }

  /** `dragged`: how far a finger has taken the page along. */
  private moveRoot(dragged: number): void {
    // With a width of 400, page 2 stands at -800 pixels, or at 800 from right to left. The
    // finger's way is added as it is, since it is already a distance on the screen.
    const pagesLeft = this.isRtl ? this.page : -this.page
    this.root.style.transform = `translateX(${pagesLeft * innerWidth + dragged}px)`
  }

  /** Goes there as the reader's own step: it is told to the app. */
  private goToPage(page: number, isAnimated: boolean): void {
    const before = this.page
    this.showPage(page, isAnimated)
    this.findPlace()
    // The page is read again because showPage may have clamped it: from page 3 of 5, asking for
    // page 9 reports one page, not six.
    this.reportScroll((this.page - before) * innerWidth)
  }

  /** A screen reader has it show what is read next, and the browser's own search what it finds. */
  private onScrolledByBrowser(): void {
    // Undone first, so also when no page is turned below. The sign is changed so that forward is
    // positive in both directions. With a width of 400, a distance of 200 gives 0 pages, 400 gives
    // 1, and 600, halfway between two pages, gives 1 as well.
    const distance = undoScroll() * (this.isRtl ? -1 : 1)
    // What goes on over several pages was centred between them; it begins on the first. A pixel may be rounded.
    const pages = Math.ceil((distance - 1) / innerWidth - 0.5)
    // A selection that is dragged to the edge scrolls, too, and would lose its beginning.
    if (pages !== 0 && getSelection()?.isCollapsed !== false) {
      this.goToPage(this.page + pages, false)
    }
  }

  protected override takeBackScroll(): void {
    undoScroll()
  }

  /**
   * Moving the transform causes no scroll event, so the steps of a scroll are gone through by
   * hand. The centred element comes first, so that the listeners called by onScroll find the new
   * one.
   */
  private reportScroll(scrollDelta: number): void {
    this.updateCurrentCenteredElement()
    this.onScrollStart()
    this.onScroll(scrollDelta)
    this.onScrollEnd()
  }

  /** Turns that come while a chapter is loading wait for it. */
  turnPage(direction: TurnDirection, { isAnimated = true } = {}): Promise<void> {
    this.stopFollowing()
    // Chained to the turn before, so two quick taps turn two pages even if the first has to load a
    // chapter.
    this.turns = this.turns
      .then(() => this.turn(direction, isAnimated))
      .catch((error) => {
        this.logger.error('The page could not be turned', { error: String(error) })
      })
    return this.turns
  }

  /** False where the chapter ends, too. */
  async turnWithinChapter(direction: TurnDirection): Promise<boolean> {
    // Judged by the page shown at the moment of the call. On false nothing has been turned, and
    // the caller can decide what comes next.
    const page = this.page + (direction === 'next' ? 1 : -1)
    const isInChapter = page >= 0 && page < this.pageCount
    if (isInChapter) {
      await this.turnPage(direction, { isAnimated: false })
    }
    return isInChapter
  }

  private async turn(direction: TurnDirection, isAnimated: boolean): Promise<void> {
    const step = direction === 'next' ? 1 : -1
    // Counted when the turn's time in the queue has come, so it goes on from where the one before
    // ended.
    const page = this.page + step
    // While a finger drags, the next page is on the screen, too.
    const isOnPage = (table: Element) =>
      this.getPagesOf(table.getBoundingClientRect()).first === this.page
    // A table on this page that still has rows to show uses up the turn. The page stays, and
    // showPage only puts it back in case a finger had dragged it.
    if (this.currentChunkElement && showMoreRows(this.currentChunkElement, step > 0, isOnPage)) {
      this.showPage(this.page, isAnimated)
      return
    }
    if (page >= 0 && page < this.pageCount) {
      pageEventEmitter.emit('page-turned')
      this.goToPage(page, isAnimated)
    } else {
      const chunkIndex = this.currentChunkIndex + step
      // An index that clamping would change lies before the first or behind the last chapter, so
      // the page falls back and no haptic follows.
      if (chunkIndex !== this.clampChunkIndex(chunkIndex)) {
        this.showPage(this.page, isAnimated)
        return
      }
      // The new chapter has to be in before its pages are counted: going back lands on its last
      // page.
      await this.setNewChunkIndex(chunkIndex)
      pageEventEmitter.emit('page-turned')
      this.showPage(direction === 'next' ? 0 : this.pageCount - 1)
      this.findPlace()
      // Page numbers of two chapters can't be compared. Going back from page 0 to page 7 of the
      // chapter before would look like a way forward, so one page in the direction of the turn is
      // reported.
      this.reportScroll(step * innerWidth)
    }
    if (this.currentChunkElement) {
      // Runs after the page has changed, because isOnPage compares with the page shown now.
      enterTables(this.currentChunkElement, step > 0, isOnPage)
    }
    if (this.hapticsOnScrollEnabled) {
      portalGate.emit('haptics_feedback', { style: 'light' })
    }
  }

  protected override onChunkChanged(): void {
    this.page = 0
  }

  protected override leaveChapter(edge: TurnDirection): void {
    // A turn goes one page at a time, so it has to start from the outermost page to cross into the
    // neighbouring chapter.
    this.showPage(edge === 'next' ? this.pageCount - 1 : 0)
    void this.turnPage(edge)
  }

  /** As in one scroll, where the browser itself moves the text. */
  protected override onKeyMove(move: KeyMove, event: KeyboardEvent): void {
    super.onKeyMove(move, event)
    event.preventDefault()
    if (move === 'start' || move === 'end') {
      this.goToPage(move === 'start' ? 0 : this.pageCount - 1, false)
    } else {
      // Left and right follow the direction of the text. Whatever is not found to be forward here
      // goes back.
      const isForward = move === 'next' || move === (this.isRtl ? 'left' : 'right')
      this.turnPage(isForward ? 'next' : 'previous')
    }
  }

  // ---- Touches ----

  isPageTurnTap({ clientX }: { clientX: number }): boolean {
    return this.getTurnAt(clientX) !== undefined
  }

  private getTurnAt(clientX: number): TurnDirection | undefined {
    // With a width of 400, taps up to 100 and from 300 on turn the page; those between give
    // undefined.
    const area = innerWidth * TURN_AREA
    if (clientX > area && clientX < innerWidth - area) {
      return undefined
    }
    // The comparison with the area is made first. On the left it is true, which means next only
    // from right to left; on the right it is false, which means next only from left to right.
    return clientX <= area === this.isRtl ? 'next' : 'previous'
  }

  private onTouchStart({ touches }: TouchEvent): void {
    // A second finger also arrives here: it ends the drag of the first and starts none of its own.
    this.endDrag()
    // A tap that only lets a selection go turns no page.
    if (touches.length === 1 && getSelection()?.isCollapsed !== false) {
      this.emitTouchStart()
      const { clientX, clientY } = touches[0]!
      this.drag = { startX: clientX, startY: clientY, isTurning: false }
    }
  }

  private onTouchMove({ touches, target }: TouchEvent): void {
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
    // Content that can itself scroll that way gets the finger. This is asked only until the page
    // begins to turn, so a drag under way is not taken over.
    if (!drag.isTurning && distance !== 0 && isScrollingSideways(target, distance)) {
      this.endDrag()
      return
    }
    // 12 pixels across and 8 down begin a turn; 12 across and 15 down don't, but may still do so
    // later.
    drag.isTurning ||=
      Math.abs(distance) > DRAG_TOLERANCE && Math.abs(distance) > Math.abs(clientY - drag.startY)
    // Without animations the page doesn't follow the finger, but isTurning is set all the same, so
    // lifting it can still turn the page.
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
      // 6 pixels across and 8 down make 10, still a tap. A longer way that never became a turn is
      // neither tap nor drag and does nothing.
      if (Math.hypot(distance, clientY - drag.startY) <= DRAG_TOLERANCE) {
        this.onTap(target, { clientX, clientY })
      }
    } else if (Math.abs(distance) >= innerWidth * TURN_DISTANCE) {
      // In a text from left to right, a finger moving left pulls in the next page. With a width of
      // 400, it takes 60 pixels.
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

  protected override onTap(target: EventTarget | null, place: TapPlace): void {
    // A long press has selected a word, which must stay in sight.
    const direction = getLastPress().isLong ? undefined : this.getTurnAt(place.clientX)
    // Outside the turn areas the tap is handled as in the base class. Inside them, one on
    // something clickable turns no page.
    if (!direction) {
      super.onTap(target, place)
    } else if (!(target instanceof Element && isClickableInTurnArea(target))) {
      this.turnPage(direction)
    }
  }

  // ---- Where the reader is ----

  override updateCurrentCenteredElement(): void {
    const element = getClosestHTMLElement(this.place?.position.node) ?? this.currentChunkElement
    this.currentCenteredElementInfo = element && {
      element,
      scrollDelta: element.getBoundingClientRect().top,
    }
  }

  protected override findPlace(): void {
    // At the start of a chapter the page itself is what to keep, so isAtStart makes onResize stay
    // on page 0 whatever the place says.
    const position = this.findStartOfPages(this.page, this.page)
    this.place = position && Place.at(position)
    this.isAtStart = this.page === 0
  }

  protected override goToPlace(place: Place): void {
    const before = this.page
    this.place = place
    // False even if the place lies on the first page, since a resize has to follow this place and
    // not the start.
    this.isAtStart = false
    this.showPage(this.getPageOf(place) ?? 0)
    this.reportScroll((this.page - before) * innerWidth)
  }

  private findStartOfPages(first: number, last: number): DomPosition | undefined {
    return (
      this.currentChunkElement &&
      findPlace(this.currentChunkElement, {
        // A box that began on an earlier page and goes on into this one counts as reached, so a
        // long paragraph gives the place within it.
        isReachedBy: (box) => this.getPagesOf(box).last >= first,
        isPassedBy: (box) => this.getPagesOf(box).first > last,
        // Its columns go on beside the page, where other pages lie.
        isWhole: (element) => element === getWideTable(element),
      })
    )
  }

  /** The part of the chunk that is on the screen. */
  getRangeOfPage(): Range {
    const range = createRangeOverContents(this.currentChunkElement!)
    // No upper limit is set, so if the next page is empty, the first content behind it ends the
    // range. On the last page none is found, and the range keeps the end of the chunk.
    const [start, end] = [this.page, this.page + 1].map((page) =>
      this.findStartOfPages(page, Number.POSITIVE_INFINITY),
    )
    if (start) {
      range.setStart(...toBoundary(start))
    }
    if (end) {
      range.setEnd(...toBoundary(end))
    }
    return range
  }

  protected override fitContent(): void {
    super.fitContent()
    if (this.currentChunkElement) {
      markTallBlocks(this.root, this.currentChunkElement)
    }
  }

  protected override measureShareRead(): number {
    return this.getDepthOfPage(this.page)
  }

  private getDepthOfPage(page: number): number {
    const { pageCount } = this
    // Of 5 pages, page 0 gives 0, page 2 gives 0.5 and page 4 gives 1. A single page would divide
    // by zero: it counts as read in the last chapter and as unread in any other.
    return pageCount === 1 ? Number(this.isCurrentChunkIndexFinal) : page / (pageCount - 1)
  }

  override onScroll(scrollDelta = 0): void {
    this.reportStep(scrollDelta, scrollDelta !== 0)
    this.showEndOfReading()
    this.callScrollListeners()
  }

  private showEndOfReading(): void {
    if (this.isCurrentChunkIndexFinal && this.page === this.pageCount - 1) {
      animateEndOfReadingButton(0)
    }
  }

  override onResize(): void {
    if (!this.initialized) {
      return
    }
    // The page is measured and the content fitted before the place is looked up, as both move the
    // text. showPage leaves the place alone, so several resizes in a row all start from the same
    // text. Without a place, the old number is kept and clamped.
    measurePage()
    this.root.classList.toggle('is-rtl', this.isRtl)
    this.fitContent()
    const page = this.place && !this.isAtStart ? this.getPageOf(this.place) : undefined
    this.showPage(page ?? this.page)
    if (pageWindow.documentLoaded) {
      // The last page may have become another one.
      this.showEndOfReading()
    }
  }

  // ---- Going somewhere ----

  override async _scrollToRangeOrElement(target: Range | HTMLElement): Promise<void> {
    const index = this.findChunkIndexOfNode(
      target instanceof Range ? target.startContainer : target,
    )
    if (index >= 0) {
      // The chapter has to be there, and the table has to show the target, before Place.of
      // measures it.
      await this.setNewChunkIndex(index)
      showInWideTable(target)
      this.goToPlace(Place.of(target))
    }
  }

  protected override goToShare(share: number): void {
    // The reverse of getDepthOfPage: of 5 pages, a share of 0.5 gives page 2.
    this.goToPage(Math.round(share * (this.pageCount - 1)), false)
  }

  protected override measureShareBefore(range: Range): number {
    return this.getDepthOfPage(this.getPageOf(Place.of(range)) ?? 0)
  }

  /** A turn shows the neighbours at once. */
  override isNearScreen(first: Element, last: Element): boolean {
    const getPages = (element: Element) =>
      this.getPagesOf((getWideTable(element) ?? element).getBoundingClientRect())
    // On page 3, whatever touches pages 2 to 4 is near.
    return getPages(first).first <= this.page + 1 && getPages(last).last >= this.page - 1
  }

  override scrollViewportToCurrentTTSLocation(word: Range): void {
    // A word without a box turns nothing, nor does one on the page already shown, so reading aloud
    // reports a scroll only when the page changes.
    const page = this.getPageOf(Place.of(word))
    if (this.ttsAutoScrollingEnabled && page !== undefined && page !== this.page) {
      this.goToPage(page, true)
    }
  }
}

/** A picture opens nothing there, nor does a link around it that leads out of the document. */
function isClickableInTurnArea(target: Element): boolean {
  if (isPressedImage(target)) {
    return getInternalHref(target) !== undefined
  }
  if (target.closest(END_OF_READING_BUTTON)) {
    return true
  }
  const clickable = target.closest([...CLICKABLE_TAGS_THROUGH_PAGINATION_MARGINS].join(','))
  // An anchor without an address opens nothing, so a tap on it turns the page.
  return clickable !== null && !clickable.matches('a:not([href])')
}

/** A picture is a place as a whole, and a range has to begin or end before it. */
const toBoundary = ({ node, offset }: DomPosition): [Node, number] =>
  node instanceof Element
    ? [node.parentNode!, [...node.parentNode!.childNodes].indexOf(node)]
    : [node, offset]
