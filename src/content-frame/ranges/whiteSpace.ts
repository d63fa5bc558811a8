import { isHTMLElement, isTextNode } from '#/foundations/documents/documentPredicates'

const INLINE_DISPLAY = /^(inline(-block|-table)?|none)$/

const isBlockElement = (node: Node | null): boolean =>
  isHTMLElement(node) && !INLINE_DISPLAY.test(getComputedStyle(node).display)

/**
 * White space that only lays out the markup, as between two paragraphs. Whatever counts nodes or
 * wraps text has to pass over the same ones, so this is the one place that decides.
 */
export function isIgnorableWhiteSpaceNode(node: Node | null | undefined): boolean {
  if (!isTextNode(node)) {
    return false
  }
  if (node.data === '') {
    return true
  }
  if (/[^\t\n\r ]/.test(node.data)) {
    return false
  }
  const whiteSpace = node.parentElement ? getComputedStyle(node.parentElement).whiteSpace : ''
  if (/^(pre|pre-wrap|break-spaces)$/.test(whiteSpace)) {
    return false
  }
  if (whiteSpace === 'pre-line' && /[\n\r]/.test(node.data)) {
    return false
  }
  return isBlockElement(node.previousSibling) || isBlockElement(node.nextSibling)
}
