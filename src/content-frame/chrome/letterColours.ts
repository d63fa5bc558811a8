import { highlightMarkup } from '#/content-frame/highlights/markup'
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import { DisplayTheme } from '#/foundations/screenEnums'

/** The styles give the letters of these elements a colour for the ground that it names. */
const LOST_ATTRIBUTE = 'data-qv-lost'
/** Of letters to their ground, from 1 to 21. Pale headings have more. */
const LEAST_CONTRAST = 1.8
/** Half as light as white, to the eye. */
const MIDDLE = 0.18

/**
 * A book's letters may be white for the picture or the dark page that they lay on, which isn't shown here. What counts
 * is the ground that they have now.
 */
export function keepLettersVisible(
  chapters: Iterable<Element> = getSkeletonElement('documentTextContent')?.children ?? [],
): void {
  const lost = new Map<Element, number>()
  for (const chapter of chapters) {
    for (const element of chapter.querySelectorAll(`[${LOST_ATTRIBUTE}]`)) {
      element.removeAttribute(LOST_ATTRIBUTE)
    }
    if (chapter.closest('.epub-original-styles')) {
      collectLost(chapter, findGround(chapter.parentElement), lost)
    }
  }
  for (const [element, ground] of lost) {
    element.setAttribute(LOST_ATTRIBUTE, ground > MIDDLE ? 'light' : 'dark')
  }
}

/** The body may still have the paper of the chapter before. */
const findGround = (element: Element | null): number =>
  element && element !== document.body
    ? paint(element, findGround(element.parentElement))
    : Number(pageWindow.theme?.type !== DisplayTheme.Dark)

function collectLost(element: Element, groundAround: number, lost: Map<Element, number>): void {
  const style = getComputedStyle(element)
  const isHighlight = element.localName === highlightMarkup.textHighlightTagName
  const ground = isHighlight ? groundAround : paint(element, groundAround)
  const hasWords = [...element.childNodes].some(
    ({ nodeType, nodeValue }) => nodeType === Node.TEXT_NODE && nodeValue?.trim(),
  )
  const { lightness, opacity } = readColour(style.color)
  // Clear letters are meant to be unseen.
  if (hasWords && opacity > 0 && getContrast(lightness, ground) < LEAST_CONTRAST) {
    lost.set(element, ground)
  }
  for (const child of element.children) {
    if (child.localName !== 'svg') {
      collectLost(child, ground, lost)
    }
  }
}

const getContrast = (one: number, other: number): number =>
  (Math.max(one, other) + 0.05) / (Math.min(one, other) + 0.05)

/** In pixels: by this much, words are pulled over what stands above them. */
const LEAST_OVERLAP = 20

/** The lightness of an element's ground, given what lies below it. */
function paint(element: Element, below: number): number {
  const { backgroundColor, backgroundImage, marginTop, position } = getComputedStyle(element)
  const isLaidOver = position === 'absolute' || Number.parseFloat(marginTop) < -LEAST_OVERLAP
  if ((isLaidOver && !isOverLostPicture(element)) || /gradient|url\("data:/.test(backgroundImage)) {
    // Of any colours: the book knows which letters can be read on it.
    return Number.NaN
  }
  const { lightness, opacity } = readColour(backgroundColor)
  return opacity === 1 ? lightness : lightness * opacity + below * (1 - opacity)
}

/** The page has the pictures of a book's text, but not those that its styles name. */
const isOverLostPicture = (element: Element | null): boolean =>
  element !== null &&
  ((/url\("(?!data:)/.test(getComputedStyle(element).backgroundImage) &&
    !element.querySelector('img, svg, video')) ||
    isOverLostPicture(element.parentElement))

function readColour(colour: string): { lightness: number; opacity: number } {
  const [red = 0, green = 0, blue = 0, opacity = 1] = (colour.match(/[\d.]+/g) ?? []).map(Number)
  const [r, g, b] = [red, green, blue].map((shade) => (shade / 255) ** 2.2)
  return { lightness: 0.2126 * r! + 0.7152 * g! + 0.0722 * b!, opacity }
}
