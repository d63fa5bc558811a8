import { removeWordJoiners } from '#/content-frame/highlights/markup'
import { isChunkContainer, isHTMLElement } from '#/foundations/documents/documentPredicates'

/** A place in the page: a character of a text, or a child of an element. */
export interface DomPosition {
  node: Node
  offset: number
}

export function createRange(start: DomPosition, end: DomPosition = start): Range {
  const range = start.node.ownerDocument!.createRange()
  range.setStart(start.node, start.offset)
  range.setEnd(end.node, end.offset)
  return range
}

export const createCharacterRange = (node: Text, offset: number): Range =>
  createRange({ node, offset }, { node, offset: Math.min(offset + 1, node.length) })

export function createRangeOverContents(node: Node): Range {
  const range = node.ownerDocument!.createRange()
  range.selectNodeContents(node)
  return range
}

export function createRangeOverNode(node: Node): Range {
  const range = node.ownerDocument!.createRange()
  range.selectNode(node)
  return range
}

const isStartBefore = (range: Range, other: Range) =>
  range.compareBoundaryPoints(Range.START_TO_START, other) < 0

const isEndAfter = (range: Range, other: Range) =>
  range.compareBoundaryPoints(Range.END_TO_END, other) > 0

/** Ranges that only touch don't overlap. */
export const doRangesOverlap = (a: Range, b: Range): boolean =>
  // The constants name the other range's boundary first.
  a.compareBoundaryPoints(Range.END_TO_START, b) < 0 &&
  a.compareBoundaryPoints(Range.START_TO_END, b) > 0

export const isRangeWithin = (range: Range, outer: Range): boolean =>
  !isStartBefore(range, outer) && !isEndAfter(range, outer)

export function getRangeIntersection(a: Range, b: Range): Range | undefined {
  if (!doRangesOverlap(a, b)) {
    return undefined
  }
  const range = a.cloneRange()
  if (isStartBefore(a, b)) {
    range.setStart(b.startContainer, b.startOffset)
  }
  if (isEndAfter(a, b)) {
    range.setEnd(b.endContainer, b.endOffset)
  }
  return range
}

/** The smallest range that covers both. */
export function getRangeUnion(a: Range, b: Range): Range {
  const range = a.cloneRange()
  if (isStartBefore(b, a)) {
    range.setStart(b.startContainer, b.startOffset)
  }
  if (isEndAfter(b, a)) {
    range.setEnd(b.endContainer, b.endOffset)
  }
  return range
}

let inertDocument: Document | undefined

export function getRangeHtml(range: Range | null | undefined): string {
  if (!range) {
    return ''
  }
  // The page's own document would start loading the copied images.
  inertDocument ??= document.implementation.createHTMLDocument('')
  const holder = inertDocument.createElement('div')
  holder.append(range.cloneContents())
  // They are the page's, not the book's, and all but one of them are hidden.
  for (const chunk of [...holder.children].filter(isChunkContainer)) {
    chunk.replaceWith(...chunk.childNodes)
  }
  return holder.innerHTML
}

/** How many characters of the container's text come before the range; highlights add none. */
export function getCharacterOffset(range: Range, container: Node = document.body): number {
  const before = createRangeOverContents(container)
  before.setEnd(range.startContainer, range.startOffset)
  return removeWordJoiners(before.toString()).length
}

/** For error messages: names the node without repeating the text that a person reads. */
export function describeNode(node: Node): string {
  if (isHTMLElement(node)) {
    const id = node.id ? ` id="${node.id}"` : ''
    return `<${node.localName}${id}>[${node.childNodes.length}]`
  }
  return `${node.nodeName}[${node.nodeValue?.length ?? 0}]`
}
