import { OTHER_SHAPES, toPicture } from '../books/drawings'
import { isIcon } from './isIcon'

/** The light parser writes these in small letters, which draws nothing. */
const NAMES = new Map(
  ['clipPath', 'linearGradient', 'radialGradient', 'textPath'].map((it) => [it.toLowerCase(), it]),
)

const SIZES = ['width', 'height']
const LINES = /<(?:line|polyline|polygon|circle|ellipse)[\s/>]/
/** Of an icon that only a sheet sizes. */
const ICON_SIZE = '20'

/**
 * Charts become pictures, as do the signs that are all that a table's cell says, and the ticks and crosses of a list: of
 * a drawing in the text, the apps keep only paths. Other icons stay what they are.
 */
export function keepDrawings(document: ParentNode): void {
  for (const drawing of document.querySelectorAll('svg:not(svg svg)')) {
    // Beside a photo, there may be a button that enlarges it.
    const isChart = drawing.querySelector('text') || (drawing.closest('figure') && !isIcon(drawing))
    const cell = drawing.closest('td, th')
    const isInList = drawing.closest('li, dd') !== null && !drawing.closest('a, button')
    const isSign =
      (cell !== null && !cell.textContent!.trim()) ||
      (isInList && !isChart && LINES.test(drawing.outerHTML))
    const isPicture = isSign || (isChart && OTHER_SHAPES.test(drawing.outerHTML))
    if (isSign) {
      showOnPaper(drawing)
    }
    if (isSign || !isPicture) {
      giveSize(drawing)
    }
    if (isPicture) {
      drawing.outerHTML = toPicture(
        drawing.outerHTML.replace(/(?<=<\/?)\w+/g, (name) => NAMES.get(name) ?? name),
      )
    }
  }
}

/** Only the site's sheet may have one. The apps would go by the canvas, which is often wider than a phone. */
function giveSize(drawing: Element): void {
  if (!SIZES.every((name) => /^[\d.]+(px|r?em|ex)?$/.test(drawing.getAttribute(name) ?? ''))) {
    for (const name of SIZES) {
      drawing.setAttribute(name, ICON_SIZE)
    }
  }
}

const WHITE = /^(#fff(fff)?|white)$/i
const PAINTS = ['fill', 'stroke']
const SHAPES = 'path, rect, circle, ellipse, polygon'
const UNSEEN = 'defs, clippath, mask'

/** Signs that are white and nothing else stand on a coloured ground that only their site has. */
function showOnPaper(drawing: Element): void {
  const parts = [drawing, ...drawing.querySelectorAll('*')]
  const colours = parts.flatMap((part) => PAINTS.map((name) => part.getAttribute(name) ?? 'none'))
  // Its colour may be in the site's styles: without them, it is black.
  const hasGround = parts.some(
    (part) => part.matches(SHAPES) && !part.closest(`[fill], [stroke], ${UNSEEN}`),
  )
  if (!hasGround && colours.every((it) => it === 'none' || WHITE.test(it))) {
    for (const part of parts) {
      for (const name of PAINTS.filter((it) => WHITE.test(part.getAttribute(it) ?? ''))) {
        part.setAttribute(name, 'currentColor')
      }
    }
  }
}
