import { getClosestHTMLElement, isImageElement } from '#/content-frame/dom'
import { highlightMarkup, isHighlightElement } from '#/content-frame/highlights/markup'
import { getOpenDocument } from '#/content-frame/opening/openDocument'
import {
  createRangeOverContents,
  createRangeOverNode,
  doRangesOverlap,
  getRangeUnion,
} from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'

/** A highlight is drawn as a row of elements: one around each of its texts, and its pictures. */

const { textHighlightTagName, imageHighlightClassName } = highlightMarkup

export const highlightElementSelector = `${textHighlightTagName}, img.${imageHighlightClassName}`

export const getHighlightElements = (container: Element): HTMLElement[] => [
  ...container.querySelectorAll<HTMLElement>(highlightElementSelector),
]

export function getHighlightElementsForId(id: string | null | undefined): HTMLElement[] {
  const container = getOpenDocument()?.container
  const ofId = `[data-highlight-id="${CSS.escape(id ?? '')}"]`
  return id && container
    ? [...container.querySelectorAll<HTMLElement>(`:is(${highlightElementSelector})${ofId}`)]
    : []
}

/** From the first text or picture in these elements to the last; positions are stored that way. */
export function getRangeOverElements(elements: readonly Element[]): Range | undefined {
  const ranges = elements.flatMap((element) => {
    const images = isImageElement(element) ? [element] : [...element.querySelectorAll('img')]
    return [
      ...getTextNodes(element)
        .filter((text) => text.data.trim() !== '')
        .map(createRangeOverContents),
      ...images.map(createRangeOverNode),
    ]
  })
  return ranges.length > 0 ? ranges.reduce(getRangeUnion) : undefined
}

export function getHighlightElementsInRange(range: Range): HTMLElement[] {
  const ancestor = getClosestHTMLElement(range.commonAncestorContainer)
  const around: HTMLElement[] = []
  // Those of two devices may lie one inside the other.
  for (let element = ancestor; isHighlightElement(element); element = element.parentElement!) {
    around.push(element)
  }
  return [...around, ...(ancestor ? getHighlightElements(ancestor) : [])].filter((element) => {
    const covered = getRangeOverElements([element])
    return covered && doRangesOverlap(covered, range)
  })
}
