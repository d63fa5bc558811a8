import { getClosestHTMLElement } from '#/content-frame/dom'
import { isCustomHighlightChild } from '#/content-frame/highlights/markup'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'

/** Less than a line, so that none is passed over. */
const STEP = 16

/** Of the letter or the element beside the position. */
function getBox({ node, offset }: DomPosition): DOMRect {
  const neighbour = node.childNodes[offset] ?? node.childNodes[offset - 1]
  return (
    neighbour instanceof Element ? neighbour : createRange({ node, offset })
  ).getBoundingClientRect()
}

/** Beside an edge of a highlight, browsers answer with its handle, which has no place in the text. */
function leaveHandle(position: DomPosition): DomPosition {
  const handle = getClosestHTMLElement(position.node, isCustomHighlightChild)
  const texts = handle ? getTextNodes(handle.parentElement!) : []
  const [first, last] = [texts[0], texts.at(-1)]
  if (!handle || !first || !last) {
    return position
  }
  return handle === handle.parentElement!.firstChild
    ? { node: first, offset: 0 }
    : { node: last, offset: last.length }
}

function getPositionAt(container: Element, x: number, y: number): DomPosition | undefined {
  const caret = document.caretRangeFromPoint(x, y)
  if (!caret || !container.contains(caret.startContainer)) {
    return undefined
  }
  const position = leaveHandle({ node: caret.startContainer, offset: caret.startOffset })
  // In the empty part of a page, browsers answer with its first line or with another page.
  const { top, right, bottom, left } = getBox(position)
  const isThere = y > top - STEP && y < bottom + STEP && right >= 0 && left <= innerWidth
  return isThere ? position : undefined
}

/** The place in the container at a point of the screen, or in the line that is nearest to it. */
export function findPositionNear(
  container: Element,
  x: number,
  y: number,
): DomPosition | undefined {
  for (let distance = 0; distance < innerHeight; distance += STEP) {
    const position =
      getPositionAt(container, x, y - distance) ?? getPositionAt(container, x, y + distance)
    if (position) {
      return position
    }
  }
  return undefined
}
