import type { ChapterEdge } from '#/content-frame/scrolling/chapterArrows'

/** Where the page stands, in pixels. */
export interface PageExtent {
  scrollTop: number
  scrollHeight: number
  windowHeight: number
  isFirstChunk: boolean
  isLastChunk: boolean
}

/** Travel of the finger that changes the chapter. */
const TRIGGER_DISTANCE = 200
/** A pull towards the previous chapter begins this close to the top. */
const START_ZONE = 100
const END_TOLERANCE = 20
const HAPTIC_STEPS = 5

type Direction = 1 | -1 | 0

/**
 * One finger's way over the page, and whether it pulls past an end of the chapter. Directions are
 * those of the text: 1 towards the next chapter, while the finger moves up.
 */
export class ChapterPull {
  hasMoved = false
  activeEdge: ChapterEdge | null = null

  private readonly startY: number
  private readonly startScrollTop: number
  private currentY: number
  private direction: Direction = 0
  private opposingMoves = 0
  private lastHapticStep = 0

  constructor(clientY: number, scrollTop: number) {
    this.startY = clientY
    this.currentY = clientY
    this.startScrollTop = scrollTop
  }

  private get travel(): number {
    return Math.abs(this.startY - this.currentY)
  }

  /** 0 to 1. */
  get progress(): number {
    return Math.min(1, this.travel / TRIGGER_DISTANCE)
  }

  /** Turning back counts at once; after that a turn takes two moves, since no hand is steady. */
  move(clientY: number): void {
    this.hasMoved = true
    if (clientY !== this.currentY) {
      const direction = clientY < this.currentY ? 1 : -1
      if (direction !== this.direction) {
        this.opposingMoves++
        if (this.direction === 0) {
          this.direction = direction
        } else if (this.opposingMoves > 1) {
          this.direction = direction
          this.opposingMoves = 0
        }
      }
    }
    this.currentY = clientY
  }

  private hasStartedAt(edge: ChapterEdge, page: PageExtent): boolean {
    return edge === 'next'
      ? !page.isLastChunk &&
          this.startScrollTop + page.windowHeight >= page.scrollHeight - END_TOLERANCE
      : !page.isFirstChunk && this.startScrollTop <= START_ZONE
  }

  private isTowards(edge: ChapterEdge): boolean {
    return this.direction === (edge === 'next' ? 1 : -1)
  }

  /** Whether the arrow of this edge is pulled, is let go, or has nothing to do with the gesture. */
  judgeEdge(edge: ChapterEdge, page: PageExtent): 'pulled' | 'idle' | 'unconcerned' {
    if (!this.hasStartedAt(edge, page)) {
      return 'unconcerned'
    }
    if (this.activeEdge !== edge && !this.isTowards(edge)) {
      return 'idle'
    }
    if (this.activeEdge && this.activeEdge !== edge) {
      return 'unconcerned'
    }
    this.activeEdge = edge
    return 'pulled'
  }

  /** Steps that were felt once are not felt again on the way back. */
  takeHaptic(): 'light' | 'heavy' | undefined {
    const step = Math.floor(this.progress * HAPTIC_STEPS)
    if (step <= this.lastHapticStep) {
      return undefined
    }
    this.lastHapticStep = step
    return step === HAPTIC_STEPS ? 'heavy' : 'light'
  }

  /** To which chapter the page goes when the finger is lifted now. */
  getTarget(page: PageExtent): ChapterEdge | undefined {
    const isPulled = (edge: ChapterEdge) =>
      this.travel >= TRIGGER_DISTANCE && this.isTowards(edge) && this.hasStartedAt(edge, page)
    if (page.scrollTop <= 0 && isPulled('previous')) {
      return 'previous'
    }
    const isAtEnd = page.scrollTop + page.windowHeight >= page.scrollHeight - END_TOLERANCE
    return isAtEnd && isPulled('next') ? 'next' : undefined
  }
}
