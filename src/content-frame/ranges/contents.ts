import { sortedIndexBy } from 'lodash-es'
import { getClosestHTMLElement, isImageElement } from '#/content-frame/dom'
import { createRangeOverNode } from '#/content-frame/ranges/ranges'
import { getPartInText, getTextNodesInRange } from '#/content-frame/ranges/textNodes'

/** What a highlight can cover. */
export type Content = Text | HTMLImageElement

/** A place before a picture is stored as one inside it when no paragraph stands around it. */
const isImageInRange = (image: HTMLImageElement, range: Range): boolean =>
  range.comparePoint(image, 0) === 0 && range.endContainer !== image

export const getImagesInRange = (range: Range): HTMLImageElement[] =>
  [...(getClosestHTMLElement(range.commonAncestorContainer)?.querySelectorAll('img') ?? [])].filter(
    (image) => isImageInRange(image, range),
  )

/** The texts and pictures of the range, in document order. */
export function getContentsInRange(range: Range): Content[] {
  const texts = getTextNodesInRange(range)
  const contents: Content[] = [...texts]
  for (const image of getImagesInRange(range).reverse()) {
    const textsBefore = sortedIndexBy<Content>(texts, image, (content) => compare(content, image))
    contents.splice(textsBefore, 0, image)
  }
  return contents
}

function compare(node: Node, other: Node): number {
  if (node === other) {
    return 0
  }
  return node.compareDocumentPosition(other) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1
}

/** What of the text or picture lies in the range. */
export const getPartInContent = (range: Range, content: Content): Range =>
  isImageElement(content) ? createRangeOverNode(content) : getPartInText(range, content)
