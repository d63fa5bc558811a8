/*
 * Draws an arrow and a glow at the edge of a chapter and lets both grow with the pull. The arrows
 * are kept in the DOM alone and found by an id made from the edge, so drawing one twice yields the
 * same element. Both edges share one glow container, and resetting or removing an arrow doesn't
 * touch it, so the glow has to be cleared by its own call.
 */
import { getSkeletonElement } from '#/content-frame/opening/skeleton'

/** What the reader sees while pulling past the end or the beginning of a chapter. */

export type ChapterEdge = 'next' | 'previous'

const LARGEST_GROWTH = 0.3
const NO_GLOW = '100% 100%, 0px 0px'

const CHEVRON =
  '<svg width="24" height="24" viewBox="0 0 24 24" fill="black"><path d="M15.4 7.4 14 6l-6 6 6 6 1.4-1.4L10.8 12z"/></svg>'

const findArrow = (edge: ChapterEdge) => document.getElementById(`${edge}ChunkArrow`)

export function drawArrow(edge: ChapterEdge): HTMLElement {
  const existing = findArrow(edge)
  if (existing) {
    return existing
  }
  const arrow = document.createElement('div')
  arrow.id = `${edge}ChunkArrow`
  arrow.className = `${edge}-chunk-arrow-container`
  const label = edge === 'next' ? '<span>Swipe for next chapter</span>' : ''
  if (edge === 'next') {
    // A screen reader presses what others pull; keys lead on by themselves.
    arrow.role = 'button'
    arrow.ariaLabel = 'Next chapter'
  }
  arrow.innerHTML = `${label}<div class="${edge}-chunk-arrow">${CHEVRON}</div>`
  getSkeletonElement('overflowHiddenEnforcer')?.append(arrow)
  return arrow
}

export const isArrowToNext = (target: EventTarget | null): boolean =>
  target instanceof Node && Boolean(findArrow('next')?.contains(target))

export const removeArrow = (edge: ChapterEdge): void => findArrow(edge)?.remove()

export function resetArrow(edge: ChapterEdge, opacity: string): void {
  const arrow = findArrow(edge)
  if (arrow) {
    Object.assign(arrow.style, { transform: 'scale(1)', opacity })
  }
}

/** `progress`: from 0 to 1, when the pull is long enough. */
export function showPull(edge: ChapterEdge, progress: number): void {
  const arrow = drawArrow(edge)
  // The square keeps the growth small at first: half a pull adds 0.075, a whole one 0.3.
  const scale = 1 + progress ** 2 * LARGEST_GROWTH
  arrow.style.transform = `scale(${progress === 0 ? 1 : scale.toFixed(2)})`
  if (edge === 'previous') {
    arrow.style.opacity = String(progress)
  }
  const largest = 0.8 * innerHeight
  // The glow is full at half the pull: with a height of 1000 the limit is 800, and a progress of
  // 0.25 gives 400, 0.5 already 800.
  const size = Math.min(2 * Math.round(progress * largest), largest)
  setGlow(`100% 100%, ${size}px ${size}px`, `0 0, center ${edge === 'next' ? 'bottom' : 'top'}`)
}

/**
 * Without a position the last one stays, so the glow doesn't jump to the other edge as it goes.
 */
export const clearGlow = (): void => setGlow(NO_GLOW)

export const resetGlow = (): void => setGlow(NO_GLOW, '0 0, center bottom')

function setGlow(maskSize: string, maskPosition?: string): void {
  const container = getSkeletonElement('edgeGlowMaskContainer')
  if (container) {
    Object.assign(container.style, { maskSize, ...(maskPosition && { maskPosition }) })
  }
}
