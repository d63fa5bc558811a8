import { isHTMLElement } from '#/foundations/documents/documentPredicates'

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

const EDITABLE_TAGS = new Set(['input', 'select', 'textarea'])

export const isEditableElement = (element: Element | null | undefined): boolean =>
  isHTMLElement(element) &&
  (element.isContentEditable || EDITABLE_TAGS.has(element.tagName.toLowerCase()))

export const isImageElement = (node: Node | null | undefined): node is HTMLImageElement =>
  isHTMLElement(node) && node.tagName.toLowerCase() === 'img'

/** Nothing in it loads or runs, and cells keep their tags without a table around them. */
export function parseInertHtml(html: string): DocumentFragment {
  const template = document.createElement('template')
  template.innerHTML = html
  return template.content
}

/** By item: scripts can't ask the browser for the numbers that it writes. */
export function getItemNumbers(list: HTMLOListElement): Map<Element, number> {
  const items = [...list.children].filter((child) => child instanceof HTMLLIElement)
  const step = list.reversed ? -1 : 1
  const start = list.reversed && !list.hasAttribute('start') ? items.length : list.start
  let number = start - step
  return new Map(
    items.map((item) => {
      number = item.hasAttribute('value') ? item.value : number + step
      return [item, number]
    }),
  )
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

/** The elements that a double tap takes as one paragraph. */
export const textBlockTagNames = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'p', 'li', 'blockquote']
