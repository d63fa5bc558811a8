import { isHighlightElement } from '#/content-frame/highlights/markup'
import type { SerializedPosition } from '#/content-frame/messages'
import { convertCanonicalPositionToChunkAware } from '#/content-frame/positions/canonicalPositions'
import type { DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'
import { isTextNode } from '#/foundations/documents/documentPredicates'
import { parseSerializedPosition } from '#/foundations/documents/serializedLocations'

/**
 * About where a stored position lies when it can't be read exactly: the text has changed since, or
 * other highlights stood in its paragraph when it was written. Goes as far as its path still leads.
 */
export function estimatePosition(
  position: SerializedPosition,
  root: Element,
): DomPosition | undefined {
  const inChunk = convertCanonicalPositionToChunkAware(position, root)
  const { nodeIndices, offset } = parseSerializedPosition(inChunk?.awarePosition ?? position)
  if (Number.isNaN(offset) || nodeIndices.some(Number.isNaN)) {
    return undefined
  }
  let node: Node = root
  for (let level = nodeIndices.length - 1; level >= 0; level--) {
    const index = nodeIndices[level]!
    const children = getUntouchedChildren(node)
    const fits = ([first]: Node[]) =>
      level === 0 ? isTextLike(first) || offset <= first!.childNodes.length : !isTextLike(first)
    // Behind a highlight, a space at the start of the paragraph was not counted.
    const child = children.slice(index, index + 2).find(fits) ?? children[index]
    if (!child) {
      return { node, offset: node.childNodes.length }
    }
    if (isTextLike(child[0])) {
      return findCharacter(child, offset)
    }
    node = child[0]!
  }
  return { node, offset: Math.max(0, Math.min(offset, node.childNodes.length)) }
}

const isTextLike = (node: Node | null | undefined): boolean =>
  isTextNode(node) || isHighlightElement(node)

/** Each child with all the pieces that highlights have cut it into. */
function getUntouchedChildren(parent: Node): Node[][] {
  const children: Node[][] = []
  for (const node of parent.childNodes) {
    if (isTextLike(node) && isTextLike(node.previousSibling)) {
      children.at(-1)!.push(node)
    } else {
      children.push([node])
    }
  }
  return children
}

function findCharacter(pieces: Node[], offset: number): DomPosition | undefined {
  const texts = pieces.flatMap((piece) => (isTextNode(piece) ? piece : getTextNodes(piece)))
  let remaining = Math.max(0, offset)
  for (const node of texts) {
    if (remaining < node.length || node === texts.at(-1)) {
      return { node, offset: Math.min(remaining, node.length) }
    }
    remaining -= node.length
  }
  return undefined
}
