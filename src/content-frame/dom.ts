import { isHTMLElement } from '#/foundations/documentPredicates'

/** The stop node is still asked, nothing above it is. */
export function closestWith(
  node: Node | null | undefined,
  test: (node: Node) => boolean,
  stopNode: Node = document.documentElement,
): Node | undefined {
  for (let current = node; current; current = current.parentNode) {
    if (test(current)) {
      return current
    }
    if (current === stopNode) {
      return undefined
    }
  }
  return undefined
}

export function getClosestHTMLElement(
  node: Node | null | undefined,
  test: (element: HTMLElement) => boolean = () => true,
  stopNode?: Node,
): HTMLElement | undefined {
  return closestWith(node, (current) => isHTMLElement(current) && test(current), stopNode) as
    | HTMLElement
    | undefined
}

export interface SiblingSearch {
  direction: 'previous' | 'next'
  element: Node
  matcher?: (node: Node) => boolean
  shouldStopOnFirstFailedMatch?: boolean
  shouldIncludeNonElements?: boolean
}

/** The matching siblings, nearest first, and the nearest one that doesn't match. */
export function getSiblings({
  direction,
  element,
  matcher = () => true,
  shouldStopOnFirstFailedMatch = false,
  shouldIncludeNonElements = false,
}: SiblingSearch): { siblings: Node[]; firstFailedMatch: Node | null } {
  const step = (node: Node) => (direction === 'previous' ? node.previousSibling : node.nextSibling)
  const siblings: Node[] = []
  let firstFailedMatch: Node | null = null
  for (let sibling = step(element); sibling; sibling = step(sibling)) {
    if (!shouldIncludeNonElements && !isHTMLElement(sibling)) {
      continue
    }
    if (matcher(sibling)) {
      siblings.push(sibling)
      continue
    }
    firstFailedMatch ??= sibling
    if (shouldStopOnFirstFailedMatch) {
      break
    }
  }
  return { siblings, firstFailedMatch }
}

/** Changes the class attribute only when it must: every write wakes the page's observers. */
export const classList = {
  add(element: Element, ...names: string[]): void {
    if (names.some((name) => !element.classList.contains(name))) {
      element.classList.add(...names)
    }
  },
  remove(element: Element, ...names: string[]): void {
    if (names.some((name) => element.classList.contains(name))) {
      element.classList.remove(...names)
    }
  },
}

/** False also when one contains the other. */
export const areNodesInDocumentOrder = (a: Node, b: Node): boolean =>
  a.compareDocumentPosition(b) === Node.DOCUMENT_POSITION_FOLLOWING

const EDITABLE_TAGS = new Set(['input', 'select', 'textarea'])

export const isEditableElement = (element: Element | null | undefined): boolean =>
  isHTMLElement(element) &&
  (element.isContentEditable || EDITABLE_TAGS.has(element.tagName.toLowerCase()))

export const isImageElement = (node: Node | null | undefined): node is HTMLImageElement =>
  isHTMLElement(node) && node.tagName.toLowerCase() === 'img'

/** The elements of the container that stand between two others, both left out. */
export function getElementsBetween({
  container,
  start,
  end,
}: {
  container: Element
  start: Element
  end: Element
}): Element[] {
  const elements = [...container.querySelectorAll('*')]
  return elements.slice(elements.indexOf(start) + 1, elements.indexOf(end))
}

/** The nearest accepted element before or after this one in document order. */
export function getNextElementWithinContainer({
  container,
  direction,
  element,
  matcher,
}: {
  container: Element
  direction: 'previous' | 'next'
  element: Element
  matcher: (element: HTMLElement) => boolean
}): HTMLElement | undefined {
  const walker = document.createTreeWalker(container, NodeFilter.SHOW_ELEMENT)
  walker.currentNode = element
  const step = () => (direction === 'next' ? walker.nextNode() : walker.previousNode())
  for (let node = step(); node && node !== container; node = step()) {
    if (matcher(node as HTMLElement)) {
      return node as HTMLElement
    }
  }
  return undefined
}

export function getCoordinatesObjectFromPointerLikeEvent(event: MouseEvent | TouchEvent) {
  const { clientX, clientY, pageX, pageY, screenX, screenY } =
    'clientX' in event ? event : event.touches[0]!
  return { clientX, clientY, pageX, pageY, screenX, screenY }
}

/** A finger covers an area, a stylus only a point. */
export function isTouchEventFromStylus({ touches: [touch] }: TouchEvent): boolean {
  return touch?.radiusX === 0 && touch.radiusY === 0
}

export const getOppositeEnd = (end: 'start' | 'end'): 'start' | 'end' =>
  end === 'end' ? 'start' : 'end'

/** The elements that a double tap takes as one paragraph. */
export const textBlockTagNames = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'p', 'li', 'blockquote']
