import { getClosestHTMLElement, isImageElement } from '#/content-frame/dom'
import {
  isChunkContainer,
  isChunkedDocumentContentRoot,
  isHTMLElement,
} from '#/foundations/documents/documentPredicates'

/** The elements that a place in a document can be named by. */
export const focusableTags: ReadonlySet<string> = new Set([
  ...['P', 'H1', 'H2', 'H3', 'H4', 'H5', 'H6', 'LI', 'BLOCKQUOTE', 'A', 'SPAN', 'FIGURE', 'IMG'],
])

export type Bounds = Pick<DOMRect, 'top' | 'bottom' | 'left' | 'right'>

export function findChunkContainerForNode(
  node: Node | null | undefined,
  root: Node,
): HTMLElement | undefined {
  return isChunkedDocumentContentRoot(root)
    ? getClosestHTMLElement(node, isChunkContainer, root)
    : undefined
}

export const getChunkContainerByChunkId = (
  chunkId: string,
  root: ParentNode = document,
): HTMLElement | null => root.querySelector(`[data-chunk-id="${CSS.escape(chunkId)}"]`)

export const findFocusableTags = (root: Element): HTMLElement[] => [
  ...root.querySelectorAll<HTMLElement>([...focusableTags].join(',')),
]

export const populateValidElementsToScrollTo = (root: Element, elements: HTMLElement[]): void => {
  elements.push(...findFocusableTags(root).filter((element) => element.hasChildNodes()))
}

const getViewportBounds = (): Bounds => ({
  top: 0,
  bottom: innerHeight,
  left: 0,
  right: innerWidth,
})

function getDistanceFromCentre(element: Element): number {
  const { left, top, width, height } = element.getBoundingClientRect()
  if (width === 0 && height === 0) {
    // It is hidden, and only seems to lie in the corner of the screen.
    return Number.POSITIVE_INFINITY
  }
  return Math.hypot(left + width / 2 - innerWidth / 2, top + height / 2 - innerHeight / 2)
}

/** Of two equally near ones the earlier. */
export function findMostCenteredElement(elements: readonly HTMLElement[]): HTMLElement | null {
  let nearest: HTMLElement | null = null
  let smallestDistance = Number.POSITIVE_INFINITY
  for (const element of elements) {
    const distance = getDistanceFromCentre(element)
    if (distance < smallestDistance) {
      nearest = element
      smallestDistance = distance
    }
  }
  return nearest
}

/** Where the element lies; "nowhere" when it has no box. */
function compareWithBounds(element: Element, { top, bottom }: Bounds) {
  const rect = element.getBoundingClientRect()
  if (rect.width === 0 && rect.height === 0) {
    return 'nowhere'
  }
  return rect.bottom < top ? 'above' : rect.top > bottom ? 'below' : 'inside'
}

/**
 * Consecutive elements that touch the bounds. The list must run down the page: it is searched by
 * halves, since every look at a box costs layout.
 */
export function getVisibleElementsWithinRectBounds(
  elements: readonly HTMLElement[],
  bounds: Bounds,
): HTMLElement[] {
  const isInside = (index: number) =>
    index in elements && compareWithBounds(elements[index]!, bounds) === 'inside'

  let start = 0
  let low = 0
  let high = elements.length - 1
  while (low <= high) {
    const middle = Math.floor((low + high) / 2)
    const place = compareWithBounds(elements[middle]!, bounds)
    if (place === 'above') {
      low = middle + 1
    } else if (place === 'below') {
      high = middle - 1
    } else {
      if (place === 'inside') {
        start = middle
      }
      break
    }
  }
  while (isInside(start - 1)) {
    start--
  }
  let end = start
  while (isInside(end)) {
    end++
  }
  return elements.slice(start, end)
}

export const findCenteredElementInViewport = (
  elements: readonly HTMLElement[],
): HTMLElement | null =>
  findMostCenteredElement(getVisibleElementsWithinRectBounds(elements, getViewportBounds())) ??
  findMostCenteredElement(elements)

const NEVER_FOCUSABLE = new Set(['article', 'div', 'figcaption', 'mask', 'path', 'svg'])

/** Whether the element stands for a paragraph of its own on the screen. */
export function isFocusableElement(element: Element | null | undefined): boolean {
  if (!element) {
    throw new Error('Element not given')
  }
  if (!isHTMLElement(element) || NEVER_FOCUSABLE.has(element.tagName.toLowerCase())) {
    return false
  }
  // biome-ignore lint/performance/useDomNodeTextContent: hidden text is nothing to stop at
  if (!isImageElement(element) && !element.innerText?.trim() && !element.querySelector('img')) {
    return false
  }
  if (element.closest('.qv-embedded-tweet > header, .qv-embedded-tweet > footer')) {
    return false
  }
  const { width, height } = element.getBoundingClientRect()
  if (width === 0 || height === 0) {
    return false
  }
  const { display, visibility, opacity } = getComputedStyle(element)
  return (
    (display === 'block' || display === 'list-item') && visibility !== 'hidden' && opacity !== '0'
  )
}
