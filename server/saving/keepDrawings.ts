import { OTHER_SHAPES, toPicture } from '../books/drawings'
import { isIcon } from './isIcon'

/** The light parser writes these in small letters, which draws nothing. */
const NAMES = new Map(
  ['clipPath', 'linearGradient', 'radialGradient', 'textPath'].map((it) => [it.toLowerCase(), it]),
)

/** Charts become pictures: of a drawing in the text, the apps keep only paths. Icons stay what they are. */
export function keepDrawings(document: ParentNode): void {
  for (const drawing of document.querySelectorAll('svg:not(svg svg)')) {
    // Beside a photo, there may be a button that enlarges it.
    const isChart = drawing.querySelector('text') || (drawing.closest('figure') && !isIcon(drawing))
    if (isChart && OTHER_SHAPES.test(drawing.outerHTML)) {
      drawing.outerHTML = toPicture(
        drawing.outerHTML.replace(/(?<=<\/?)\w+/g, (name) => NAMES.get(name) ?? name),
      )
    }
  }
}
