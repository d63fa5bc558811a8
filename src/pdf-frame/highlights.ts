import type { PDFPageView } from 'pdfjs-dist/legacy/web/pdf_viewer.mjs'
import type { DrawnHighlight } from '#/pdf-frame/messages'
import { eventBus, getPageView, toPdfPoint, toShares } from '#/pdf-frame/viewer'

/** Highlights are drawn from what is stored, under the text layer: they never keep a finger from the text. */

/** A line of a whole page on a phone is lower than a finger is sure. */
const REACH_PX = 6

let highlights: DrawnHighlight[] = []
let focusedId: string | null = null

export function setHighlights(next: DrawnHighlight[], nextFocusedId: string | null): void {
  const pages = new Set([...highlights, ...next].map(({ page }) => page))
  highlights = next
  focusedId = nextFocusedId
  pages.forEach(draw)
}

// The viewer empties a page when it zooms, turns or forgets it.
eventBus.on('pagerendered', ({ pageNumber }: { pageNumber: number }) => draw(pageNumber))

function draw(page: number): void {
  const view = getPageView(page)
  const picture = view?.div.querySelector('.canvasWrapper')
  if (!view || !picture) {
    return
  }
  const layer = document.createElement('div')
  layer.className = 'highlights'
  for (const { id, boxes } of highlights.filter((highlight) => highlight.page === page)) {
    for (const box of boxes) {
      const { left, top, width, height } = toShares(box, view.viewport)
      const mark = layer.appendChild(document.createElement('div'))
      mark.dataset['highlightId'] = id
      mark.classList.toggle('focused', id === focusedId)
      mark.style.cssText = `left:${left * 100}%;top:${top * 100}%;width:${width * 100}%;height:${height * 100}%`
    }
  }
  view.div.querySelector('.highlights')?.remove()
  // Inside the picture's own box, which outlasts a pinch.
  picture.append(layer)
}

/** The nearest within reach; of several, the smallest, since the larger can be tapped elsewhere. */
export function getHighlightAt(view: PDFPageView, clientX: number, clientY: number) {
  const [x, y] = toPdfPoint(view, clientX, clientY)
  const [nearest] = highlights
    .filter(({ page }) => page === view.id)
    .map(({ id, boxes }) => ({
      id,
      distance: Math.min(
        ...boxes.map(([left, bottom, right, top]) =>
          Math.hypot(Math.max(left - x, 0, x - right), Math.max(bottom - y, 0, y - top)),
        ),
      ),
      area: boxes.reduce((sum, [x1, y1, x2, y2]) => sum + (x2 - x1) * (y2 - y1), 0),
    }))
    .filter(({ distance }) => distance * view.viewport.scale <= REACH_PX)
    .sort((one, other) => one.distance - other.distance || one.area - other.area)
  return nearest?.id
}
