import { isImageElement } from '#/content-frame/dom'
import { readPixels } from '#/content-frame/pictures/images'
import { FOR_DARK_PAGES } from '#/reading-page/chooseForPaper'

/** Dark lines on a clear ground would be lost on a dark page: the styles put paper under these pictures. */
export const DRAWING_ATTRIBUTE = 'data-qv-drawing'
/** In pixels, of which such a picture has no more than it needs to be asked for. */
const LARGEST_COUNTER = 4
/** Signs and formulas stand in a line of text. */
const SMALL_ATTRIBUTE = 'data-qv-small'
const LARGEST_SMALL_HEIGHT = 64

/** Photos may have round corners. */
const SMALLEST_CLEAR_PART = 0.1
const SMALLEST_DARK_PART = 0.05
/** The words of a coloured chart are no more. Beside as little white, they need paper all the same. */
const SMALLEST_WORDS_PART = 0.005

/** Marks the pictures that are there, and all that come until `signal` ends it. */
export function markDrawings(content: HTMLElement, signal: AbortSignal): void {
  const mark = (image: EventTarget | null) => {
    if (!(image instanceof Element && isImageElement(image) && isLoaded(image))) {
      return
    }
    const { naturalWidth, naturalHeight } = image
    if (naturalWidth * naturalHeight <= LARGEST_COUNTER) {
      return
    }
    const drawing = findDrawing(image)
    if (drawing) {
      image.setAttribute(DRAWING_ATTRIBUTE, drawing)
    }
    if ((Number(image.getAttribute('height')) || image.naturalHeight) <= LARGEST_SMALL_HEIGHT) {
      image.setAttribute(SMALL_ATTRIBUTE, 'true')
    }
  }
  content.querySelectorAll('img').forEach(mark)
  content.addEventListener('load', ({ target }) => mark(target), { signal, capture: true })
}

const isLoaded = ({ complete, naturalWidth }: HTMLImageElement) => complete && naturalWidth > 0

function findDrawing(image: HTMLImageElement): 'seen' | 'guessed' | undefined {
  let pixels: Uint8ClampedArray | undefined
  try {
    pixels = readPixels('imageCompareCanvas1', image)
  } catch {
    // Most sites let nobody look into their pictures. The paper shows only where there is no picture.
    // One that has another version for dark pages is made for light ones.
    const darkVersion = `source[media*="${FOR_DARK_PAGES}"]`
    const hasDarkVersion = image.closest('picture')?.querySelector(darkVersion)
    return hasDarkVersion || /[./=](gif|png|svg)(?![a-z])/i.test(image.src) ? 'guessed' : undefined
  }
  let clear = 0
  // Weighed by how much of them shows: fine lines are pale once the picture is shrunk.
  let painted = 0
  let dark = 0
  let white = 0
  for (let index = 0; pixels && index < pixels.length; index += 4) {
    const [red, green, blue, alpha] = pixels.subarray(index, index + 4)
    if (alpha! < 128) {
      clear++
    }
    painted += alpha!
    if (Math.max(red!, green!, blue!) < 128) {
      dark += alpha!
    }
    if (Math.min(red!, green!, blue!) > 240) {
      white += alpha!
    }
  }
  const count = (pixels?.length ?? 0) / 4
  const leastDark = white < painted * SMALLEST_DARK_PART ? SMALLEST_WORDS_PART : SMALLEST_DARK_PART
  return clear > count * SMALLEST_CLEAR_PART && dark > painted * leastDark ? 'seen' : undefined
}
