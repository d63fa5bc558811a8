/*
 * Scrolls the current chunk in the window and turns a pull past its end or beginning, by finger,
 * wheel or key, into a change of chunk. Touches and wheel turns feed a ChapterPull, whose progress
 * is drawn at the edges until the pull ends or leads to changeChapter. A scroll event first lets
 * onResize deal with a changed layout, then renews the reading place and reports the step. Place,
 * layout and spot are recorded together, so that a later layout can bring the same text back to
 * the same height on the screen.
 */
import { isEqual, throttle } from 'lodash-es'
import { animateEndOfReadingButton } from '#/content-frame/chrome/endOfReadingButton'
import { isStill } from '#/content-frame/chrome/stillness'
import { contentIsChunked, getChunkContainerElements } from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { findScrollTargetInChunkContainer } from '#/content-frame/navigation/internalLinks'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { pageWindow } from '#/content-frame/pageWindow'
import type { DomPosition } from '#/content-frame/ranges/ranges'
import { ChapterPull, type PageExtent } from '#/content-frame/scrolling/ChapterPull'
import {
  findCenteredElementInViewport,
  populateValidElementsToScrollTo,
} from '#/content-frame/scrolling/centredElement'
import {
  type ChapterEdge,
  clearGlow,
  drawArrow,
  resetArrow,
  resetGlow,
  showPull,
} from '#/content-frame/scrolling/chapterArrows'
import { findPlace } from '#/content-frame/scrolling/findPlace'
import { logFrameRate, startCountingFrames } from '#/content-frame/scrolling/frameRate'
import { getChunkScrollDepthInMobile } from '#/content-frame/scrolling/measureScrollDepth'
import { Place } from '#/content-frame/scrolling/Place'
import {
  DEFAULT_SCROLL_OFFSET,
  type KeyMove,
  ScrollingManager,
  TouchEventDisabledSource,
} from '#/content-frame/scrolling/ScrollingManager'
import { showInWideTable } from '#/content-frame/scrolling/wideContent'
import { delay } from '#/foundations/delay'

/**
 * Scroll events restart this wait, so a scroll has ended once 100 ms pass without one.
 */
const SCROLL_END_DELAY_MS = 100
/** Chapters fade out and in for as long. */
const CHAPTER_CHANGE_MS = 400
/**
 * Counted from the end of the change, when the new chunk has already been scrolled to its place.
 */
const REPORTS_PAUSE_AFTER_CHAPTER_CHANGE_MS = 1000
/**
 * A wheel never tells that it was let go, so a pause of this length ends its pull.
 */
const WHEEL_REST_MS = 250
const CENTRED_ELEMENT_EVERY_NTH_SCROLL = 3

/** Where the spoken word is kept, and how far it may stray from there. On a turned phone, the player would cover it. */
const getSpokenWordTop = () => Math.min(350, innerHeight - 250)
/**
 * In a window 800 high the word belongs at 350 and may stand between 250 and 450 before the page
 * follows it. In one 400 high it belongs at 150.
 */
const SPOKEN_WORD_TOLERANCE = 100

/**
 * At a scroll value of -100 the picture is scaled by 1.5; the largest zoom is reached at -400.
 */
const ZOOM_PER_PIXEL = 0.005
const LARGEST_ZOOM = 3

/** More than the quickest finger passes until the next look. */
const NEAR_SCREEN = 5000
const LOOKS_INTERVAL_MS = 100

/** The app's bar covers what is above. */
const getTopLine = (): number => pageWindow.safeAreaMargins?.top ?? 0

/**
 * Continuous reading: the chunk on the screen is scrolled freely; pulling past its end or beginning
 * changes the chunk.
 */
export class VerticalScrollingManager extends ScrollingManager {
  protected readonly logger = makeWebviewLogger('VerticalScrollingManager')

  /**
   * Capped at the bottom, so that overscroll there does not count, but negative while the page is
   * pulled down past its top.
   */
  currentScrollValue = 0
  private previousScrollValue = 0
  private isScrollingDown = false
  /**
   * Undefined while no scroll is going on, which is how onScroll recognises the first event of a
   * new one.
   */
  private scrollTimer: ReturnType<typeof setTimeout> | undefined
  private scrollsSinceCentring = 0
  private isChangingChapter = false
  /**
   * Set from the touch of a single finger until it is lifted or joined by another. While it is
   * set, the page does not follow the spoken word.
   */
  private pull: ChapterPull | undefined
  private focusableElements: HTMLElement[] = []
  /**
   * Kept apart from the finger's pull, so that touch handlers never take a wheel's pull for a
   * touch. A wheel has no position, so y sums up its turns.
   */
  private wheelPull: { pull: ChapterPull; y: number } | undefined
  private wheelTimer: ReturnType<typeof setTimeout> | undefined
  private isTouchScrolling = false
  /** The page moves by a finger, a wheel or an animation, not because its place was brought back. */
  private isMoving = false
  /**
   * The layout for which the place was last recorded. onResize compares it with a new measurement
   * to tell whether anything changed.
   */
  private layout = { width: 0, height: 0, top: 0 }
  /** Where on the screen the place belongs, and where it was last seen. */
  private spot = { top: 0, seenTop: 0, seenHeight: 0 }
  /** Where the text was last reported, or brought back to its place by a new layout. */
  private knownTop: number | undefined

  override init(): void {
    if (this.initialized) {
      return
    }
    super.init()
    if (!this.documentRoot) {
      throw new ScrollingManagerError('init: No document root found')
    }
    this.addEventListener(window, 'scroll', () => this.onScroll())
    // The browser may tell of a scroll only after the touch that follows it, and that touch chose
    // something on the screen as it is now.
    this.addEventListener(window, 'pointerdown', () => {
      // onScroll compares with this value, so a late event for the same position counts as no
      // movement and does not start a scroll.
      this.knownTop = this.scrollingElement.scrollTop
    })
    this.addEventListener(window, 'touchstart', (event) => this.onTouchStart(event))
    this.addEventListener(window, 'touchmove', (event) => this.onTouchMove(event))
    this.addEventListener(window, 'touchend', (event) => this.onTouchEnd(event))
    // A cancelled touch drops its pull without finishing it, so it cannot change the chapter.
    this.addEventListener(window, 'touchcancel', () => this.clearAllTouchData())
    this.addEventListener(window, 'wheel', (event) => this.onWheel(event))
    this.initialized = true
    this.enableScrollEvents()
  }

  override destroy(): void {
    // A timer left running would still call onScrollEnd after the manager is gone.
    clearTimeout(this.scrollTimer)
    clearTimeout(this.wheelTimer)
    super.destroy()
    for (const { style } of contentIsChunked() ? getChunkContainerElements() : []) {
      Object.assign(style, { display: '', minHeight: '', paddingTop: '' })
    }
  }

  // ---- The page ----

  private get scrollingElement(): Element {
    return document.scrollingElement ?? document.documentElement
  }

  /**
   * An instant scroll renews the place at once. A smooth one leaves that to the scroll events it
   * causes, even when stillness makes it instant.
   */
  private scrollTo(top: number, behavior: ScrollBehavior = 'instant'): void {
    if (behavior === 'instant') {
      this.jumpTo(top)
      this.findPlace()
    } else {
      this.scrollingElement.scrollTo({ top, behavior: isStill() ? 'instant' : behavior })
    }
  }

  /**
   * Leaves the place untouched, because goToPlace has already chosen it; scrollTo looks for a new
   * one afterwards.
   */
  private jumpTo(top: number): void {
    this.scrollingElement.scrollTo({ top, behavior: 'instant' })
    // A jump of the page is no movement of the reader's.
    this.previousScrollValue = this.scrollingElement.scrollTop
    // Until the document has loaded, the scroll event that follows a jump is to count as no
    // movement.
    if (!pageWindow.documentLoaded) {
      this.knownTop = this.previousScrollValue
    }
    this.isMoving = false
    this.updateCurrentCenteredElement()
  }

  scrollToPosition(top: number): void {
    this.scrollTo(top)
  }

  /**
   * Turns a position on the screen into one on the page: 200 below the window's top at a scrollTop
   * of 1000 gives 1200.
   */
  private getAbsoluteTop(target: Range | Element): number {
    return target.getBoundingClientRect().top + this.scrollingElement.scrollTop
  }

  private getExtent(): PageExtent {
    const { scrollTop, scrollHeight } = this.scrollingElement
    return {
      scrollTop,
      scrollHeight,
      windowHeight: innerHeight,
      isFirstChunk: this.currentChunkIndex === 0,
      isLastChunk: this.isCurrentChunkIndexFinal,
    }
  }

  // ---- Chapters ----

  protected override showOnlyCurrentChunk(): void {
    super.showOnlyCurrentChunk()
    for (const [index, { style }] of getChunkContainerElements().entries()) {
      const isShown = index === this.currentChunkIndex
      // In a window 800 high the shown chunk is at least 400 high, however little text it has.
      style.minHeight = isShown ? `${innerHeight / 2}px` : '1px'
      style.paddingTop = isShown && index > 0 ? '100px' : '0px'
    }
  }

  protected override onChunkChanged(): void {
    // No scrollTop equals undefined, so the first scroll event in the new chunk counts as movement
    // even at the old position, unless a touch or jump notes one before.
    this.knownTop = undefined
    resetGlow()
  }

  /**
   * Fades both chunks out, waits for the new chunk and the fade, whichever takes longer, then
   * scrolls and fades in. At the first or last chunk the clamped index stays the same and nothing
   * happens. The flag is set before the first await, so a second call during the change returns at
   * once.
   */
  private async changeChapter(edge: ChapterEdge): Promise<void> {
    const containers = getChunkContainerElements()
    const index = this.clampChunkIndex(this.currentChunkIndex + (edge === 'next' ? 1 : -1))
    if (this.isChangingChapter || index === this.currentChunkIndex) {
      return
    }
    this.isChangingChapter = true
    this.disableScrollEvents()
    // Both elements are held here because the current chunk is another one by the time the opacity
    // is restored.
    const fading = [this.currentChunkElement!, containers[index]!]
    for (const { style } of fading) {
      style.opacity = '0'
    }
    try {
      await Promise.all([this.setNewChunkIndex(index), delay(CHAPTER_CHANGE_MS)])
      // This has to follow the change of index, since the height must be that of the new chunk.
      // Going back lands at its end: the browser limits a scrollHeight that is too far down to the
      // lowest position.
      this.scrollTo(edge === 'next' ? 0 : this.scrollingElement.scrollHeight)
    } finally {
      for (const { style } of fading) {
        style.opacity = '1'
      }
      this.isChangingChapter = false
      this.disableScrollEventsForNMilliseconds(REPORTS_PAUSE_AFTER_CHAPTER_CHANGE_MS)
    }
  }

  // ---- Touches ----

  private onTouchStart({ touches }: TouchEvent): void {
    if (touches.length !== 1) {
      // Two fingers mean something else, and so does what is left of them.
      this.clearAllTouchData()
      return
    }
    this.emitTouchStart()
    if (this.ttsAutoScrollingEnabled) {
      // A glide to the spoken word would go on under the finger, and win.
      this.scrollingElement.scrollTo({ top: this.scrollingElement.scrollTop, behavior: 'instant' })
    }
    this.pull = new ChapterPull(touches[0]!.clientY, this.scrollingElement.scrollTop)
  }

  private onTouchMove({ touches }: TouchEvent): void {
    this.emitTouchMove()
    const { pull } = this
    // After a second finger there is no pull, so the moves of the remaining one are ignored until
    // a new single touch begins.
    if (!pull) {
      return
    }
    this.isTouchScrolling = true
    this.continuePull(pull, touches[0]!.clientY)
  }

  /**
   * Both edges are judged on each move, so an arrow that is no longer pulled goes back. A
   * judgement other than these two leaves its arrow as it is.
   */
  private continuePull(pull: ChapterPull, clientY: number): void {
    pull.move(clientY)
    const extent = this.getExtent()
    for (const edge of ['next', 'previous'] as const) {
      const judgement = pull.judgeEdge(edge, extent)
      if (judgement === 'pulled') {
        this.showPull(edge, pull)
      } else if (judgement === 'idle') {
        resetArrow(edge, '0')
      }
    }
  }

  private showPull(edge: ChapterEdge, pull: ChapterPull): void {
    // Once an edge is being pulled, other touch handling is switched off; clearAllTouchData
    // switches it on again.
    if (pull.progress > 0) {
      this.disableAllTouchEvents(TouchEventDisabledSource.Scroll)
    }
    showPull(edge, pull.progress)
    const style = pull.takeHaptic()
    if (style) {
      portalGate.emit('haptics_feedback', { style })
    }
  }

  private onTouchEnd({ target, changedTouches }: TouchEvent): void {
    const { pull } = this
    // A finger that never moved has tapped. It is looked up in changedTouches, since a lifted
    // finger is no longer among the touches.
    if (pull && !pull.hasMoved) {
      this.pull = undefined
      this.onTap(target, changedTouches[0]!)
      return
    }
    if (pull) {
      this.finishPull(pull)
    }
    this.clearAllTouchData()
  }

  private finishPull(pull: ChapterPull): void {
    // A wheel that keeps turning after a full pull comes here again, and is ignored while the
    // chapter changes.
    const edge = this.isChangingChapter ? undefined : pull.getTarget(this.getExtent())
    if (edge) {
      this.leaveChapter(edge)
    }
  }

  /**
   * Callers do not wait for the change, so a failure is logged here instead of becoming an
   * unhandled rejection.
   */
  protected override leaveChapter(edge: ChapterEdge): void {
    this.changeChapter(edge).catch((error) => {
      this.logger.error('Changing the chapter failed', { error: String(error) })
    })
  }

  /** A key that is held down is not to leave the chapter: that takes a press of its own. */
  protected override onKeyMove(move: KeyMove, event: KeyboardEvent): void {
    super.onKeyMove(move, event)
    const { scrollTop, scrollHeight, clientHeight } = this.scrollingElement
    // The pixel of tolerance is needed because scrollTop can be a fraction while the heights are
    // whole numbers: 2399.5 + 800 counts as the end of 3200.
    const isAtEdge = move === 'next' ? scrollTop + clientHeight >= scrollHeight - 1 : scrollTop <= 0
    if ((move === 'next' || move === 'previous') && isAtEdge && !event.repeat) {
      this.leaveChapter(move)
    }
  }

  /** A mouse pulls with its wheel. It must rest first: one turn is not to leave the chapter. */
  private onWheel({ deltaY }: WheelEvent): void {
    clearTimeout(this.wheelTimer)
    this.wheelTimer = setTimeout(() => {
      this.wheelPull = undefined
      this.clearAllTouchData()
    }, WHEEL_REST_MS)
    // The pull starts at 0 and y falls as the wheel turns down, like a finger that pushes the page
    // up: three turns of 100 give -300.
    this.wheelPull ??= { pull: new ChapterPull(0, this.scrollingElement.scrollTop), y: 0 }
    const { pull } = this.wheelPull
    this.wheelPull.y -= deltaY
    this.continuePull(pull, this.wheelPull.y)
    // With no finger to lift, a full pull acts as the release. One that stays short of it is
    // dropped by the timer above.
    if (pull.progress === 1) {
      this.finishPull(pull)
    }
  }

  /**
   * Ends a pull of either kind and puts the edges back to rest. It also runs when there was no
   * pull, as with a second finger or a cancelled touch.
   */
  private clearAllTouchData(): void {
    this.enableAllTouchEvents(TouchEventDisabledSource.Scroll)
    this.pull = undefined
    this.isTouchScrolling = false
    if (!this.isCurrentChunkIndexFinal) {
      drawArrow('next')
    }
    resetArrow('next', '1')
    resetArrow('previous', '0')
    clearGlow()
    const container = this.currentChunkElement
    if (container) {
      // Set before the opacity, so that the chunk's return to full opacity is animated.
      container.style.transition = 'opacity 0.2s ease-out, mask-size 0.2s ease-out'
      container.style.opacity = '1'
    }
  }

  // ---- Where the reader is ----

  override updateCurrentCenteredElement(): void {
    const container = this.currentChunkElement
    if (!container?.hasChildNodes()) {
      this.currentCenteredElementInfo = undefined
      return
    }
    // Collected once and reused for later scroll events, until onContentChanged empties the list.
    if (this.focusableElements.length === 0) {
      populateValidElementsToScrollTo(container, this.focusableElements)
    }
    // When nothing suitable is centred, a target from the container stands in. The delta is
    // measured from the window's top and is negative for an element that begins above it.
    const element =
      findCenteredElementInViewport(this.focusableElements) ??
      findScrollTargetInChunkContainer(container)
    this.currentCenteredElementInfo = {
      element,
      scrollDelta: element.getBoundingClientRect().top,
    }
  }

  /**
   * Looks for the first text that reaches below the line and gives up at the bottom of the window.
   * With the line at 50, a box from 10 to 50 is skipped, while one from 20 to 60 is found and
   * counts as cut by the line.
   */
  private findPlaceBelow(line: number): Place | undefined {
    const container = this.currentChunkElement
    const position =
      container &&
      findPlace(container, {
        isReachedBy: ({ bottom }) => bottom > line,
        isPassedBy: ({ top }) => top >= innerHeight,
        cuts: ({ top }) => top < line,
      })
    return position && Place.at(position)
  }

  /** The bar covers the first lines only since the menu was called. What the reader went to may stand further down. */
  override findFirstToHear(): DomPosition | undefined {
    const { place, pageOpened } = this
    const firstLine = this.findPlaceBelow(getTopLine())?.box
    // The place counts as the first line if it begins before the first line under the bar ends.
    // Then the search starts again from the very top of the screen; a place further down is
    // returned unchanged, and so is the one the page opened at.
    const isFirst = place?.box && firstLine && place.box.top < firstLine.bottom
    return (isFirst && place !== pageOpened ? this.findPlaceBelow(0) : place)?.position
  }

  /**
   * Takes place, layout and spot at the same moment; onResize relies on their belonging together.
   */
  protected override findPlace(): void {
    this.place = this.findPlaceBelow(getTopLine())
    this.isAtStart = this.scrollingElement.scrollTop <= 0
    this.layout = this.measureLayout()
    this.noteSpot()
  }

  /**
   * Scrolls until the place's box stands at the given top: from a scrollTop of 1000, a box at 300
   * meant for 50 leads to 1250. The place is kept rather than looked up again, so repeated layout
   * changes do not make it drift. A place without a box leaves the page where it is.
   */
  protected override goToPlace(place: Place, top = getTopLine()): void {
    this.place = place
    this.isAtStart = false
    this.layout = this.measureLayout()
    this.jumpTo(this.scrollingElement.scrollTop + (place.box?.top ?? top) - top)
    // Noted after the jump, because near the end of the page the browser may stop short and the
    // place then stands lower than wanted.
    this.noteSpot(top)
  }

  /**
   * Without a given top, the place belongs where it is seen, and the distance to it is 0.
   */
  private noteSpot(top?: number): void {
    const { top: seenTop = 0, height: seenHeight = 0 } = this.place?.box ?? {}
    this.spot = { top: top ?? seenTop, seenTop, seenHeight }
  }

  /**
   * Not 0 when the last jump fell short: wanted at 50 but seen at 120 gives -70.
   */
  protected override getDistanceToPlace(): number {
    return this.spot.top - this.spot.seenTop
  }

  /**
   * Adding scrollTop makes the top independent of scrolling, and rounding removes the fractions,
   * so that a mere scroll does not pass for a new layout.
   */
  private measureLayout() {
    const { height, top } = this.contentRoot.getBoundingClientRect()
    return { width: innerWidth, height, top: Math.round(top + this.scrollingElement.scrollTop) }
  }

  protected override onContentChanged(): void {
    this.focusableElements = []
    super.onContentChanged()
  }

  // ---- Scrolling ----

  override onScroll(): void {
    // The browser also scrolls by itself when the layout changes, and may tell of that first.
    this.onResize()
    // After goToPlace the text stands where it was last seen, so the event of that jump keeps the
    // place. A shift of a pixel or more is real movement and calls for a new one.
    const top = this.place?.box?.top
    if (top === undefined || Math.abs(top - this.spot.seenTop) >= 1) {
      this.isMoving = true
      this.findPlace()
    }
    const { scrollTop, scrollHeight, clientHeight } = this.scrollingElement
    const hasMoved = scrollTop !== this.knownTop
    this.knownTop = scrollTop
    // Cuts off overscroll at the bottom but keeps negative values at the top, which
    // zoomHeaderImage needs.
    const value = Math.min(scrollTop, scrollHeight - innerHeight)
    const isScrollingDown = value > this.previousScrollValue
    const scrollDelta = value - this.previousScrollValue
    this.currentScrollValue = value

    // onScrollStart resets the count after the first event, so in a scroll that keeps its
    // direction the events 1, 2, 5 and 8 look for the centred element.
    if (this.scrollsSinceCentring === 0) {
      this.updateCurrentCenteredElement()
    }
    this.scrollsSinceCentring = (this.scrollsSinceCentring + 1) % CENTRED_ELEMENT_EVERY_NTH_SCROLL
    // A change of direction starts a scroll anew, even though the previous one has not ended.
    if (hasMoved && (isScrollingDown !== this.isScrollingDown || this.scrollTimer === undefined)) {
      this.onScrollStart()
    }
    this.isScrollingDown = isScrollingDown
    this.previousScrollValue = value

    this.reportStep(scrollDelta, hasMoved)
    this.zoomHeaderImage(value)
    if (!this.scrollingEventsDisabled && this.isCurrentChunkIndexFinal) {
      animateEndOfReadingButton(scrollHeight - value - clientHeight)
    }
    clearTimeout(this.scrollTimer)
    this.scrollTimer = setTimeout(() => this.onScrollEnd(), SCROLL_END_DELAY_MS)
    this.callScrollListeners()
    this.reportChangedScreen()
  }

  /**
   * Emits at once, then at most every 100 ms while scrolling goes on; the trailing call also
   * reports the screen on which the scroll comes to rest.
   */
  private readonly reportChangedScreen = throttle(
    () => pageEventEmitter.emit('screen-changed'),
    LOOKS_INTERVAL_MS,
  )

  override onScrollStart(): void {
    startCountingFrames()
    this.scrollsSinceCentring = 0
    super.onScrollStart()
  }

  /**
   * Runs from the timer but also directly from onResize, so it has to stop a waiting timer itself.
   */
  override onScrollEnd(): void {
    logFrameRate()
    clearTimeout(this.scrollTimer)
    this.scrollTimer = undefined
    this.scrollsSinceCentring = 0
    this.isTouchScrolling = false
    this.isMoving = false
    this.updateCurrentCenteredElement()
    super.onScrollEnd()
  }

  /** Pulling the page down past its top brings the picture closer. */
  private zoomHeaderImage(scrollValue: number): void {
    const image = document.getElementById('header-image-container')
    // Small overscroll is ignored, and a picture already at its normal scale is not written to
    // again on later scroll events.
    if (image && (scrollValue < -5 || image.style.transform !== 'scale(1)')) {
      const zoom = Math.max(1, Math.min(LARGEST_ZOOM, 1 - scrollValue * ZOOM_PER_PIXEL))
      image.style.transform = `scale(${zoom})`
    }
  }

  protected override measureShareRead(): number {
    const { scrollTop, scrollHeight, clientHeight } = this.scrollingElement
    // A chunk that fits the window never has a scrollTop above 0, so its share comes from the
    // measured depth instead.
    const isAtEnd = scrollTop > 0 && Math.abs(scrollHeight - clientHeight - scrollTop) <= 1
    // Pictures that are still to come push the end further down.
    const isWhole = () => [...document.images].every(({ complete }) => complete)
    return isAtEnd && isWhole() ? 1 : getChunkScrollDepthInMobile(this.currentChunkElement)
  }

  override onResize(): void {
    const before = this.layout
    if (!this.initialized || isEqual(before, this.measureLayout())) {
      return
    }
    // Fitting the content may change its size, so the layout is measured again afterwards.
    this.fitContent()
    const { width, height } = this.measureLayout()
    const isTurned = width !== before.width
    // While the page moves, the browser itself holds on to what is on the screen.
    const isLeftToBrowser = (this.isMoving || this.isTouchScrolling) && !isTurned
    // Who unfolds the summary wants to see it push the text down.
    const isHeaderInUse =
      !isTurned &&
      height === before.height &&
      this.previousScrollValue < before.top &&
      Math.abs(this.getDistanceToPlace()) < 1
    // Otherwise the remembered place goes back to its spot. At the start of the page, while the
    // browser holds the text, or while the header is used, whatever is now on the screen becomes
    // the new place.
    const { place } = this
    if (!place?.box || this.isAtStart || isLeftToBrowser || isHeaderInUse) {
      this.findPlace()
    } else {
      this.goToPlace(place, this.getNewTop(place.box, isTurned))
      // The scroll event caused by this correction then counts as no movement of the reader's.
      this.knownTop = this.scrollingElement.scrollTop
    }
    if (!isLeftToBrowser) {
      // The same text is now at another depth.
      this.onScrollEnd()
    }
  }

  /** Of a picture the same share stays hidden above; and a turned screen may be lower. */
  private getNewTop({ height }: DOMRect, isTurned: boolean): number {
    // With the bar's line at 50, a picture 100 high whose top is at 10 has 40 hidden. If it grows
    // to 200, 80 stay hidden and its top goes to -30. For other places, a turned screen 400 high
    // limits a top of 500 to 200.
    const { top, seenHeight } = this.spot
    const hidden = getTopLine() - top
    if (hidden > 0 && hidden < seenHeight) {
      return getTopLine() - (hidden * height) / seenHeight
    }
    return isTurned ? Math.min(top, innerHeight / 2) : top
  }

  // ---- Going somewhere ----

  override async scrollToTop(): Promise<void> {
    // A finger that is moving the page takes precedence, so the call does nothing.
    if (!this.isTouchScrolling) {
      await this.scrollToStartOfDocument()
    }
  }

  override async _scrollToRangeOrElement(
    target: Range | HTMLElement,
    offset: number = DEFAULT_SCROLL_OFFSET,
    behavior: ScrollBehavior = 'instant',
  ): Promise<void> {
    const index = this.findChunkIndexOfNode(
      target instanceof Range ? target.startContainer : target,
    )
    if (index < 0) {
      return
    }
    // The chunk must be current before anything is measured, as positions are taken from the
    // laid-out page.
    await this.setNewChunkIndex(index)
    showInWideTable(target)
    const place = Place.of(target)
    if (behavior === 'instant' && place.box) {
      // The place may begin above the target. With an offset of 100, a place at 290 and a target
      // at 300, the place goes to 90 and the target lands at 100.
      this.goToPlace(place, offset + place.box.top - target.getBoundingClientRect().top)
    } else {
      this.scrollTo(this.getAbsoluteTop(target) - offset, behavior)
    }
  }

  protected override goToShare(share: number): void {
    const container = this.currentChunkElement!
    const { height } = container.getBoundingClientRect()
    // Share 0 means the top of the page, including what stands above the container. With the
    // container at 600 and 4000 high, a share of 0.5 leads to 2600.
    this.scrollTo(share === 0 ? 0 : this.getAbsoluteTop(container) + height * share)
  }

  protected override measureShareBefore(range: Range): number {
    const chunk = this.currentChunkElement!.getBoundingClientRect()
    const share = (range.getBoundingClientRect().top - chunk.top) / chunk.height
    // An empty chunk of no height can give 0 / 0, which is NaN and becomes 0; a range outside the
    // chunk is held within 0 and 1.
    return Math.min(1, Math.max(0, share || 0))
  }

  override isNearScreen(first: Element, last: Element): boolean {
    // Tests the whole stretch from first to last, so a long one that begins far above and ends far
    // below the screen still counts as near.
    return (
      first.getBoundingClientRect().top < innerHeight + NEAR_SCREEN &&
      last.getBoundingClientRect().bottom > -NEAR_SCREEN
    )
  }

  override scrollViewportToCurrentTTSLocation(word: Range): void {
    const distance = word.getBoundingClientRect().top - getSpokenWordTop()
    const isFree = this.ttsAutoScrollingEnabled && !this.pull
    // A word at 600 that belongs at 350 is 250 away, so the page glides down by 250; within the
    // tolerance it stays still.
    if (isFree && Math.abs(distance) > SPOKEN_WORD_TOLERANCE) {
      this.scrollTo(this.scrollingElement.scrollTop + distance, 'smooth')
    }
  }
}
