import { isCustomHighlightChild } from '#/content-frame/highlights/markup'
import { createRange } from '#/content-frame/ranges/ranges'
import { isIgnorableWhiteSpaceNode } from '#/content-frame/ranges/whiteSpace'
import { isTextNode } from '#/foundations/documents/documentPredicates'

const UNREADABLE_PARENTS = new Set(['SCRIPT', 'STYLE', 'TEMPLATE'])

const isReadable = ({ parentElement }: Text) =>
  !UNREADABLE_PARENTS.has(parentElement?.tagName ?? '') && !isCustomHighlightChild(parentElement)

/** In document order, without what is never shown. */
export function getTextNodes(root: Node): Text[] {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) {
    texts.push(walker.currentNode as Text)
  }
  return texts.filter(isReadable)
}

/** The texts of which at least one character lies in the range. */
export function getTextNodesInRange(range: Range): Text[] {
  const { startContainer, startOffset, endContainer, endOffset } = range
  const texts: Text[] = []
  // Only the range itself is walked: the page around it may be a whole book.
  const walker = walkTextsFrom(range, startContainer, startOffset)
  if (isTextNode(startContainer) && startOffset < startContainer.length) {
    texts.push(startContainer)
  }
  const following = walkTextsFrom(range, endContainer, endOffset).nextNode()
  while (walker.nextNode() && walker.currentNode !== following) {
    texts.push(walker.currentNode as Text)
  }
  return texts.filter(
    (text) => text.length > 0 && (text !== endContainer || endOffset > 0) && isReadable(text),
  )
}

/** Its next node is the first text that begins after this end of the range. */
function walkTextsFrom(range: Range, node: Node, offset: number): TreeWalker {
  const walker = document.createTreeWalker(range.commonAncestorContainer, NodeFilter.SHOW_TEXT)
  const before = node.childNodes[offset - 1]
  walker.currentNode = before ? getLastDescendant(before) : node
  return walker
}

/** What of the text lies in the range. */
export const getPartInText = (
  { startContainer, startOffset, endContainer, endOffset }: Range,
  text: Text,
): Range =>
  createRange(
    { node: text, offset: text === startContainer ? startOffset : 0 },
    { node: text, offset: text === endContainer ? endOffset : text.length },
  )

function getLastDescendant(node: Node): Node {
  let last = node
  while (last.lastChild) {
    last = last.lastChild
  }
  return last
}

/**
 * Puts an element of its own around every text in the range, cutting the texts at its ends; gives
 * the new elements in document order.
 */
export function wrapTextInRange(range: Range, makeElement: () => HTMLElement): HTMLElement[] {
  const { startContainer, startOffset, endContainer, endOffset } = range
  return getTextNodesInRange(range)
    .filter((text) => !isIgnorableWhiteSpaceNode(text))
    .map((text) => {
      // The end is cut off first, since it is counted from the start of the text.
      if (text === endContainer && endOffset < text.length) {
        text.splitText(endOffset)
      }
      const wrapped =
        text === startContainer && startOffset > 0 ? text.splitText(startOffset) : text
      const element = makeElement()
      wrapped.replaceWith(element)
      element.append(wrapped)
      return element
    })
}

/** Takes the element away, leaves its content, and joins the texts that it had cut apart. */
export function unwrapElement(element: Element): void {
  const parent = element.parentNode
  element.replaceWith(...element.childNodes)
  parent?.normalize()
}
