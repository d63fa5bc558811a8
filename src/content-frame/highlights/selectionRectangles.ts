import { getPartInText, getTextNodesInRange } from '#/content-frame/ranges/textNodes'

/**
 * While a highlight is resized, the page draws what is selected itself: the browser would show a
 * menu and handles of its own.
 */

type Rectangle = Pick<DOMRect, 'top' | 'right' | 'bottom' | 'left'>

/** The parts of `a` that lie outside `b`. */
function subtract(a: Rectangle, b: Rectangle): Rectangle[] {
  const top = Math.max(a.top, b.top)
  const bottom = Math.min(a.bottom, b.bottom)
  if (top >= bottom || a.right <= b.left || b.right <= a.left) {
    return [a]
  }
  return [
    { ...a, bottom: top },
    { top, bottom, left: a.left, right: b.left },
    { top, bottom, left: b.right, right: a.right },
    { ...a, top: bottom },
  ].filter(({ top, right, bottom, left }) => bottom > top && right > left)
}

/** Translucent rectangles would be darker where they overlap. */
export function makeIntoNonOverlappingRects(rects: readonly Rectangle[]): Rectangle[] {
  const accepted: Rectangle[] = []
  for (const rect of [...rects].sort((a, b) => a.top - b.top || a.left - b.left)) {
    let pieces = [rect]
    for (const other of accepted) {
      pieces = pieces.flatMap((piece) => subtract(piece, other))
    }
    accepted.push(...pieces)
  }
  return accepted
}

/** The lines of text on this page; the range itself would also give the boxes of whole paragraphs. */
const getLineRects = (range: Range): DOMRect[] =>
  getTextNodesInRange(range)
    .flatMap((text) => [...getPartInText(range, text).getClientRects()])
    .filter(({ width, height }) => width >= 1 && height >= 1)
    .filter(({ left, right }) => right > 0 && left < innerWidth)

let layer: HTMLElement | undefined

export function showSelectionRectangles(range: Range): void {
  if (!layer) {
    layer = document.createElement('div')
    layer.id = 'selection-emulation'
    // Within the text, pages would cut it into columns.
    document.body.append(layer)
  }
  const origin = layer.getBoundingClientRect()
  layer.replaceChildren(
    ...makeIntoNonOverlappingRects(getLineRects(range)).map(({ top, right, bottom, left }) => {
      const span = document.createElement('span')
      Object.assign(span.style, {
        top: `${top - origin.top}px`,
        left: `${left - origin.left}px`,
        width: `${right - left}px`,
        height: `${bottom - top}px`,
      })
      return span
    }),
  )
}

export function hideSelectionRectangles(): void {
  layer?.remove()
  layer = undefined
}
