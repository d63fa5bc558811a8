import { findFirst } from '#/content-frame/findFirst'
import { isCustomHighlightChild } from '#/content-frame/highlights/markup'
import { createRangeOverContents, type DomPosition } from '#/content-frame/ranges/ranges'
import { getCharacterBox, skipWhiteSpace } from '#/content-frame/scrolling/Place'
import { isTextNode } from '#/foundations/documents/documentPredicates'

/** A stretch of the laid-out text, such as the screen or a page. */
export interface Stretch {
  /** Whether any of the box lies in it or after it. */
  isReachedBy(box: DOMRect): boolean
  /** Whether the box begins after its end. */
  isPassedBy(box: DOMRect): boolean
  /** Whether a character stands across its beginning. */
  cuts?(box: DOMRect): boolean
  /** Whether the element is one place, whatever it holds, as pictures are. */
  isWhole?(element: Element): boolean
}

const PICTURES = new Set(['img', 'svg', 'video', 'iframe', 'embed', 'canvas'])
/** So many children stand one after the other; fewer may be cells or columns side by side. */
const MANY_CHILDREN = 24
/** The column beside one that has nothing in the stretch may have. */
const MOST_TRIES = 40

/** The first character or picture in the stretch. */
export function findPlace(container: Element, stretch: Stretch): DomPosition | undefined {
  let tries = 0
  for (const [position, box] of findCandidates(container, stretch)) {
    if (!stretch.isPassedBy(box)) {
      return position
    }
    if (++tries === MOST_TRIES) {
      break
    }
  }
  return undefined
}

/** In document order. It is asked at every step of a scroll, so few boxes are looked at. */
function* findCandidates(parent: Element, stretch: Stretch): Generator<[DomPosition, DOMRect]> {
  const { childNodes } = parent
  const first =
    childNodes.length < MANY_CHILDREN
      ? 0
      : findFirst(childNodes.length, (index) => {
          const box = getNextBox(childNodes[index]!)
          return !box || stretch.isReachedBy(box)
        })
  for (let node: Node | null = childNodes[first] ?? null; node; node = node.nextSibling) {
    const box = getBox(node)
    const isReached = box !== undefined && stretch.isReachedBy(box)
    if (isTextNode(node)) {
      const found = isReached && findCharacter(node, stretch)
      if (found) {
        yield found
      }
    } else if (node instanceof Element && !isCustomHighlightChild(node)) {
      if (PICTURES.has(node.localName) || stretch.isWhole?.(node)) {
        if (isReached) {
          yield [{ node, offset: 0 }, box]
        }
      } else if (isReached || !box || node.scrollHeight > box.height + 1) {
        // What an element holds may hang out of it.
        yield* findCandidates(node, stretch)
      }
    }
  }
}

function findCharacter(node: Text, stretch: Stretch): [DomPosition, DOMRect] | undefined {
  const length = node.data.trimEnd().length
  const offset = findFirst(length, (index) => {
    const box = getCharacterBox(node, index)
    return !box || (stretch.isReachedBy(box) && !stretch.cuts?.(box))
  })
  const box = offset < length ? getCharacterBox(node, offset) : undefined
  return box && [{ node, offset: skipWhiteSpace(node, offset) }, box]
}

/** Around all of it; nothing for what is hidden or blank. */
function getBox(node: Node): DOMRect | undefined {
  const measured =
    node instanceof Element
      ? node
      : isTextNode(node) && /\S/.test(node.data) && createRangeOverContents(node)
  return measured && measured.getClientRects().length > 0
    ? measured.getBoundingClientRect()
    : undefined
}

/** What has no box is judged by what follows it. */
function getNextBox(from: Node): DOMRect | undefined {
  for (let node: Node | null = from; node; node = node.nextSibling) {
    const box = getBox(node)
    if (box) {
      return box
    }
  }
  return undefined
}
