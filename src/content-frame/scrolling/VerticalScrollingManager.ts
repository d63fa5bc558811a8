import { animateEndOfReadingButton } from '#/content-frame/chrome/endOfReadingButton'
import { contentIsChunked, getChunkContainerElements } from '#/content-frame/chunks/chunkedContent'
import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { findScrollTargetInChunkContainer } from '#/content-frame/navigation/internalLinks'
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
  removeArrow,
  resetArrow,
  resetGlow,
  showPull,
} from '#/content-frame/scrolling/chapterArrows'
import { logFrameRate, startCountingFrames } from '#/content-frame/scrolling/frameRate'
import {
  DEFAULT_SCROLL_OFFSET,
  ScrollingManager,
  TouchEventDisabledSource,
} from '#/content-frame/scrolling/ScrollingManager'
import { getChunkScrollDepthInMobile } from '#/content-frame/scrolling/scrollDepth'
import { delay } from '#/foundations/delay'

const SCROLL_END_DELAY_MS = 100
/** Chapters fade out and in for as long. */
const CHAPTER_CHANGE_MS = 400
const REPORTS_PAUSE_AFTER_CHAPTER_CHANGE_MS = 1000
const WHEEL_REST_MS = 250
const CENTRED_ELEMENT_EVERY_NTH_SCROLL = 3

/** Where the spoken word is kept, and how far it may stray from there. */
const SPOKEN_WORD_TOP = 350
const SPOKEN_WORD_TOLERANCE = 100

const ZOOM_PER_PIXEL = 0.005
const LARGEST_ZOOM = 3

/**
 * Continuous reading: the chunk on the screen is scrolled freely; pulling past its end or beginning
 * changes the chunk.
 */
export class VerticalScrollingManager extends ScrollingManager {
  protected readonly logger = makeWebviewLogger('VerticalScrollingManager')

  currentScrollValue = 0
  private previousScrollValue = 0
  private isScrollingDown = false
  private scrollTimer: ReturnType<typeof setTimeout> | undefined
  private scrollsSinceCentring = 0
  private isChangingChapter = false
  private pull: ChapterPull | undefined
  private focusableElements: HTMLElement[] = []
  private wheelPull: { pull: ChapterPull; y: number } | undefined
  private wheelTimer: ReturnType<typeof setTimeout> | undefined
  private isTouchScrolling = false
  private contentHeight = 0

  override init(): void {
    if (this.initialized) {
      return
    }
    super.init()
    if (!this.documentRoot) {
      throw new ScrollingManagerError('init: No document root found')
    }
    this.addEventListener(window, 'scroll', () => this.onScroll())
    this.addEventListener(window, 'touchstart', (event) => this.onTouchStart(event))
    this.addEventListener(window, 'touchmove', (event) => this.onTouchMove(event))
    this.addEventListener(window, 'touchend', (event) => this.onTouchEnd(event))
    this.addEventListener(window, 'touchcancel', () => this.clearAllTouchData())
    this.addEventListener(window, 'wheel', (event) => this.onWheel(event))
    this.initialized = true
    this.enableScrollEvents()
  }

  override destroy(): void {
    clearTimeout(this.scrollTimer)
    clearTimeout(this.wheelTimer)
    super.destroy()
    removeArrow('next')
    removeArrow('previous')
    for (const { style } of contentIsChunked() ? getChunkContainerElements() : []) {
      Object.assign(style, { display: '', minHeight: '', paddingTop: '' })
    }
  }

  // ---- The page ----

  private get scrollingElement(): Element {
    return document.scrollingElement ?? document.documentElement
  }

  private scrollTo(top: number, behavior: ScrollBehavior = 'instant'): void {
    this.scrollingElement.scrollTo({ top, behavior })
    if (behavior === 'instant') {
      // A jump of the page is no movement of the reader's.
      this.previousScrollValue = this.scrollingElement.scrollTop
      this.updateCurrentCenteredElement()
    }
  }

  scrollToPosition(top: number): void {
    this.scrollTo(top)
  }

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
      style.minHeight = isShown ? `${innerHeight / 2}px` : '1px'
      style.paddingTop = isShown && index > 0 ? '100px' : '0px'
    }
  }

  override async setNewChunkIndex(newIndex: number): Promise<void> {
    const index = this.clampChunkIndex(newIndex)
    await this._loadOnlyContentSurroundingChunkContainer(getChunkContainerElements()[index]!)
    if (index !== this.currentChunkIndex) {
      this.currentChunkIndex = index
      resetGlow()
    }
    this.showArrows()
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

  private async changeChapter(edge: ChapterEdge): Promise<void> {
    const containers = getChunkContainerElements()
    const index = this.clampChunkIndex(this.currentChunkIndex + (edge === 'next' ? 1 : -1))
    if (this.isChangingChapter || index === this.currentChunkIndex) {
      return
    }
    this.isChangingChapter = true
    this.disableScrollEvents()
    const fading = [this.currentChunkElement!, containers[index]!]
    for (const { style } of fading) {
      style.opacity = '0'
    }
    try {
      await Promise.all([this.setNewChunkIndex(index), delay(CHAPTER_CHANGE_MS)])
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
    this.pull = new ChapterPull(touches[0]!.clientY, this.scrollingElement.scrollTop)
  }

  private onTouchMove({ touches }: TouchEvent): void {
    this.emitTouchMove()
    const { pull } = this
    if (!pull) {
      return
    }
    this.isTouchScrolling = true
    this.continuePull(pull, touches[0]!.clientY)
  }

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
    if (pull && !pull.hasMoved) {
      this.pull = undefined
      this.onTap(target, changedTouches[0]!.clientX)
      return
    }
    if (pull) {
      this.finishPull(pull)
    }
    this.clearAllTouchData()
  }

  private finishPull(pull: ChapterPull): void {
    const edge = this.isChangingChapter ? undefined : pull.getTarget(this.getExtent())
    if (edge) {
      this.changeChapter(edge).catch((error) => {
        this.logger.error('Changing the chapter failed', { error: String(error) })
      })
    }
  }

  /** A mouse pulls with its wheel. It must rest first: one turn is not to leave the chapter. */
  private onWheel({ deltaY }: WheelEvent): void {
    clearTimeout(this.wheelTimer)
    this.wheelTimer = setTimeout(() => {
      this.wheelPull = undefined
      this.clearAllTouchData()
    }, WHEEL_REST_MS)
    this.wheelPull ??= { pull: new ChapterPull(0, this.scrollingElement.scrollTop), y: 0 }
    const { pull } = this.wheelPull
    this.wheelPull.y -= deltaY
    this.continuePull(pull, this.wheelPull.y)
    if (pull.progress === 1) {
      this.finishPull(pull)
    }
  }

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
    if (this.focusableElements.length === 0) {
      populateValidElementsToScrollTo(container, this.focusableElements)
    }
    const element =
      findCenteredElementInViewport(this.focusableElements) ??
      findScrollTargetInChunkContainer(container)
    this.currentCenteredElementInfo = {
      element,
      scrollDelta: element.getBoundingClientRect().top,
    }
  }

  protected override getPlace(): DomPosition | undefined {
    const element = this.currentCenteredElementInfo?.element
    return element ? { node: element, offset: 0 } : undefined
  }

  protected override onContentChanged(): void {
    this.focusableElements = []
    super.onContentChanged()
  }

  // ---- Scrolling ----

  override onScroll(): void {
    const { scrollTop, scrollHeight, clientHeight } = this.scrollingElement
    const value = Math.min(scrollTop, scrollHeight - innerHeight)
    const isScrollingDown = value > this.previousScrollValue
    const scrollDelta = value - this.previousScrollValue
    this.currentScrollValue = value

    if (this.scrollsSinceCentring === 0) {
      this.updateCurrentCenteredElement()
    }
    this.scrollsSinceCentring = (this.scrollsSinceCentring + 1) % CENTRED_ELEMENT_EVERY_NTH_SCROLL
    if (isScrollingDown !== this.isScrollingDown || this.scrollTimer === undefined) {
      this.onScrollStart()
    }
    this.isScrollingDown = isScrollingDown
    this.previousScrollValue = value

    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll', this.makeReport(scrollDelta))
    }
    this.zoomHeaderImage(value)
    if (!this.scrollingEventsDisabled && this.isCurrentChunkIndexFinal) {
      animateEndOfReadingButton(scrollHeight - value - clientHeight)
    }
    clearTimeout(this.scrollTimer)
    this.scrollTimer = setTimeout(() => this.onScrollEnd(), SCROLL_END_DELAY_MS)
    this.callScrollListeners()
  }

  override onScrollStart(): void {
    startCountingFrames()
    this.scrollsSinceCentring = 0
    if (!this.scrollingEventsDisabled) {
      portalGate.emit('scroll_start', this.makeReport(0))
    }
  }

  override onScrollEnd(): void {
    logFrameRate()
    clearTimeout(this.scrollTimer)
    this.scrollTimer = undefined
    this.scrollsSinceCentring = 0
    this.isTouchScrolling = false
    this.updateCurrentCenteredElement()
    if (!this.scrollingEventsDisabled) {
      portalGate.emit(
        'scroll_end',
        this.makeReport(this.currentScrollValue - this.previousScrollValue),
      )
    }
  }

  /** Pulling the page down past its top brings the picture closer. */
  private zoomHeaderImage(scrollValue: number): void {
    const image = document.getElementById('header-image-container')
    if (image && (scrollValue < -5 || image.style.transform !== 'scale(1)')) {
      const zoom = Math.max(1, Math.min(LARGEST_ZOOM, 1 - scrollValue * ZOOM_PER_PIXEL))
      image.style.transform = `scale(${zoom})`
    }
  }

  override getScrollDepthWithinCurrentChunk(): number {
    const { scrollTop, scrollHeight, clientHeight } = this.scrollingElement
    const isAtEnd = scrollTop > 0 && Math.abs(scrollHeight - clientHeight - scrollTop) <= 1
    // Pictures that are still to come push the end further down.
    const isWhole = () => [...document.images].every(({ complete }) => complete)
    return isAtEnd && isWhole() ? 1 : getChunkScrollDepthInMobile(this.currentChunkElement)
  }

  /** The text at the middle of the screen stays there when the layout changes around it. */
  override onResize(): void {
    const height = this.documentTextContent?.getBoundingClientRect().height
    if (!this.initialized || !height || height === this.contentHeight) {
      return
    }
    this.contentHeight = height
    const { element, scrollDelta } = this.currentCenteredElementInfo ?? {}
    // While the page moves, the browser itself holds on to what is on the screen.
    const isMoving = this.isTouchScrolling || this.scrollTimer !== undefined
    if (isMoving) {
      return
    }
    if (this.scrollingElement.scrollTop > 0 && element?.isConnected) {
      this.scrollTo(Math.max(0, this.getAbsoluteTop(element) - scrollDelta!))
    }
    // The same text is now at another depth.
    this.onScrollEnd()
  }

  // ---- Going somewhere ----

  override async scrollToTop(): Promise<void> {
    if (!this.isTouchScrolling) {
      await this.scrollToStartOfDocument()
    }
  }

  override async scrollToStartOfDocument(): Promise<void> {
    await this.setNewChunkIndex(0)
    this.scrollTo(0)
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
    await this.setNewChunkIndex(index)
    this.scrollTo(this.getAbsoluteTop(target) - offset, behavior)
  }

  override async _scrollToScrollDepthPercentOfChunk(index: number, depth: number): Promise<void> {
    await this.setNewChunkIndex(index)
    const container = this.currentChunkElement!
    const { height } = container.getBoundingClientRect()
    this.scrollTo(
      depth === 0 && this.currentChunkIndex === 0
        ? 0
        : this.getAbsoluteTop(container) + height * depth,
    )
  }

  override scrollViewportToCurrentTTSLocation(word: Range): void {
    const distance = word.getBoundingClientRect().top - SPOKEN_WORD_TOP
    if (this.ttsAutoScrollingEnabled && Math.abs(distance) > SPOKEN_WORD_TOLERANCE) {
      this.scrollTo(this.scrollingElement.scrollTop + distance, 'smooth')
    }
  }
}
