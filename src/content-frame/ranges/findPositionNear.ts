import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'

/** Less than a line, so that none is passed over. */
const STEP = 16

/** Of the letter or the element beside the position. */
function getBox({ node, offset }: DomPosition): DOMRect {
  const neighbour = node.childNodes[offset] ?? node.childNodes[offset - 1]
  return (
    neighbour instanceof Element ? neighbour : createRange({ node, offset })
  ).getBoundingClientRect()
}

function getPositionAt(container: Element, x: number, y: number): DomPosition | undefined {
  const caret = document.caretRangeFromPoint(x, y)
  if (!caret || !container.contains(caret.startContainer)) {
    return undefined
  }
  const position = { node: caret.startContainer, offset: caret.startOffset }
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
