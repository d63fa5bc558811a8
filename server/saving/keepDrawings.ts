import { OTHER_SHAPES, toPicture } from '../books/drawings'

/** The light parser writes these in small letters, which draws nothing. */
const NAMES = new Map(
  ['clipPath', 'linearGradient', 'radialGradient', 'textPath'].map((it) => [it.toLowerCase(), it]),
)

/** Charts become pictures: of a drawing in the text, the apps keep only paths. Icons stay what they are. */
export function keepDrawings(document: Document): void {
  for (const drawing of document.querySelectorAll('svg:not(svg svg)')) {
    const isChart = drawing.closest('figure') || drawing.querySelector('text')
    if (isChart && OTHER_SHAPES.test(drawing.outerHTML)) {
      drawing.outerHTML = toPicture(
        drawing.outerHTML.replace(/(?<=<\/?)\w+/g, (name) => NAMES.get(name) ?? name),
      )
    }
  }
}
