/*
 * Turns a DOM place into a path of child indices plus an offset, and follows such a path back to a
 * node. Highlights cut texts into pieces, so writing merges the pieces: it counts a run of them as
 * one node and adds the lengths of the earlier pieces to the offset. Reading reverses this by
 * finding the run first and then walking its pieces until the offset is used up. Both directions
 * share the same counting helpers, so a change to one of those shifts what is written as well as
 * how stored text is read.
 */
import { isImageElement } from '#/content-frame/dom'
import { isCustomHighlightChild, isHighlightElement } from '#/content-frame/highlights/markup'
import type { SerializedPosition, SerializedRange } from '#/content-frame/messages'
import {
  createRange,
  createRangeOverContents,
  createRangeOverNode,
  type DomPosition,
  describeNode,
} from '#/content-frame/ranges/ranges'
import { isIgnorableWhiteSpaceNode } from '#/content-frame/ranges/whiteSpace'
import { isTextNode } from '#/foundations/documents/documentPredicates'
import {
  parseSerializedPosition,
  splitSerializedRange,
  unparseSerializedPosition,
} from '#/foundations/documents/serializedLocations'
import { makeLogger } from '#/foundations/logger'

/**
 * Writes places of the page as text and finds them again, counting as if no highlight were drawn.
 * Other clients store such texts too and count by the same rules, so none of the rules below may be
 * made tidier.
 */

const logger = makeLogger('serializedPositions')

/**
 * Such a text adds nothing to offsets. It needs its own test because trim() does not remove
 * U+2060.
 */
const WORD_JOINERS_ONLY = /^\u2060+$/

const isTextLikeNode = (node: Node | null | undefined): boolean =>
  isTextNode(node) || isHighlightElement(node)

/**
 * Looks at direct children only, as deserializePosition asks again at each level of the path.
 */
function isTouched(node: Node): boolean {
  for (let child = node.firstChild; child; child = child.nextSibling) {
    if (isHighlightElement(child)) {
      return true
    }
  }
  return false
}

/** How many nodes these siblings would be if no highlight had ever cut the texts among them. */
export function getNumberOfNodesIfDocumentWasUntouched(nodes: readonly Node[]): number {
  // Without a highlight among them the siblings are counted as they stand, so neighbouring or
  // empty texts are not merged.
  if (!nodes.some(isHighlightElement)) {
    return nodes.length
  }
  // White space at the end of the list is not counted, unless it only lays out the markup.
  let end = nodes.length
  // The end of the list is not always the end of the parent: getUntouchedIndex and
  // getStartOfTextRun pass their nodes last to first, so there this drops blank text at the front.
  while (end > 0 && isTextNode(nodes[end - 1]) && nodes[end - 1]!.nodeValue!.trim() === '') {
    end--
  }
  // The flag is shared by the recursive visits, so a text run continues into and out of
  // highlights. The texts "ab", "cd" in a highlight and "ef" count as 1. With a BR between "cd"
  // and "ef" they count as 3: the run, the BR and a new run.
  let count = 0
  let isInText = false
  const visit = (node: Node) => {
    if (isHighlightElement(node)) {
      ;[...node.childNodes].filter((child) => !isCustomHighlightChild(child)).forEach(visit)
    } else if (isTextNode(node)) {
      if (node.length > 0 && !isInText) {
        count++
        isInText = true
      }
    } else {
      count++
      isInText = false
    }
  }
  nodes.slice(0, end).forEach(visit)
  return (
    count +
    Number(isIgnorableWhiteSpaceNode(nodes[0])) +
    Number(isIgnorableWhiteSpaceNode(nodes.at(-1)))
  )
}

/** How many characters the node adds to offsets in the text after it. */
function getNodeOffsetDisplacement(node: Node | null | undefined): number {
  if (!node || isIgnorableWhiteSpaceNode(node) || WORD_JOINERS_ONLY.test(node.nodeValue ?? '')) {
    return 0
  }
  if (isTextNode(node)) {
    // Blank text adds nothing even when it is not mere layout, so the offsets after it do not
    // include its length.
    return node.data.trim() === '' ? 0 : node.length
  }
  if (!node.hasChildNodes()) {
    return isImageElement(node) ? 1 : (node.nodeValue?.length ?? 0)
  }
  // Only the texts after the last other child count, because a node such as a BR starts a new text
  // run. A highlight holding "ab", a BR and "cd" adds 2, not 4.
  const children = [...node.childNodes].filter((child) => !isCustomHighlightChild(child))
  const lastOther = children.map(isTextLikeNode).lastIndexOf(false)
  return sumDisplacements(children.slice(lastOther + 1))
}

const sumDisplacements = (nodes: Node[]): number =>
  nodes.reduce((sum, node) => sum + getNodeOffsetDisplacement(node), 0)

/**
 * Collects the earlier pieces of the same text, nearest first. A highlight with a BR in it is
 * still taken, since its part after the break belongs to the run, but the walk stops before the
 * sibling beyond it.
 */
function getDirectlyPreviousTextLikeNodes(node: Node): Node[] {
  const nodes: Node[] = []
  for (let sibling = node.previousSibling; sibling; sibling = sibling.previousSibling) {
    const nearer = nodes.at(-1)
    const isLineBroken =
      isHighlightElement(nearer) && [...nearer.childNodes].some((child) => child.nodeName === 'BR')
    if (!isTextLikeNode(sibling) || isLineBroken) {
      break
    }
    nodes.push(sibling)
  }
  return nodes
}

/**
 * Take a paragraph with "ab", a highlight around "cd", and "ef". Offset 1 in "ef" passes 2 + 2
 * characters and becomes 5, and the three pieces count as one node, so the path within the
 * paragraph is index 0. For a node that is not a text, the offset is kept unchanged. If the node
 * is rootNode itself, the path is empty.
 */
export function serializePosition({
  node,
  offset,
  rootNode,
}: DomPosition & { rootNode: Node }): SerializedPosition {
  if (!rootNode.contains(node)) {
    throw new Error('node is not a descendant of rootNode')
  }
  const nodeIndices: number[] = []
  let passed = 0
  let current = node
  if (isTextNode(node)) {
    passed = sumDisplacements(getDirectlyPreviousTextLikeNodes(node))
    // The highlight around a text stands for it. Those of two devices may lie one inside the other.
    while (isHighlightElement(current.parentNode)) {
      current = current.parentNode
      passed += sumDisplacements(getDirectlyPreviousTextLikeNodes(current))
    }
  }
  // Indices are pushed from the deepest node upwards, so readers have to go through the path from
  // its last entry.
  for (; current !== rootNode; current = current.parentNode!) {
    nodeIndices.push(getUntouchedIndex(current))
  }
  return unparseSerializedPosition(nodeIndices, offset + passed)
}

function getUntouchedIndex(node: Node): number {
  const nodes: Node[] = []
  for (let current: Node | null = node; current; current = current.previousSibling) {
    nodes.push(current)
  }
  // A first child is 0 whatever a highlight there contains; counting the pieces inside it could
  // give a higher number.
  return nodes.length === 1 ? 0 : Math.max(0, getNumberOfNodesIfDocumentWasUntouched(nodes) - 1)
}

export function serializeRange({
  containerNode,
  range,
}: {
  containerNode: Node
  range: Range
}): SerializedRange {
  const { startContainer, startOffset, endContainer, endOffset } = extractStartAndEndIfValid(
    range,
    containerNode,
  )
  const rootNode = containerNode
  const start = serializePosition({ node: startContainer, offset: startOffset, rootNode })
  const end = serializePosition({ node: endContainer, offset: endOffset, rootNode })
  return `${start},${end}`
}

export type RangeBoundaries = Pick<
  Range,
  'startContainer' | 'startOffset' | 'endContainer' | 'endOffset'
>

/** What of the range lies in the container. */
export function extractStartAndEndIfValid(
  { startContainer, startOffset, endContainer, endOffset }: RangeBoundaries,
  containerNode: Node | null | undefined,
): RangeBoundaries {
  if (!containerNode) {
    throw new Error('No containerNode given')
  }
  // Each end is judged by itself, and an end outside is replaced by the container's own boundary.
  // A range with both ends outside throws, even if it encloses the container.
  const isStartInside = containerNode.contains(startContainer)
  const isEndInside = containerNode.contains(endContainer)
  if (!isStartInside && !isEndInside) {
    throw new Error('Range is outside of containerNode')
  }
  const hasOnlyText = containerNode.childNodes.length === 1 && isTextNode(containerNode.firstChild)
  const whole = hasOnlyText
    ? createRangeOverNode(containerNode)
    : createRangeOverContents(containerNode)
  return {
    startContainer: isStartInside ? startContainer : whole.startContainer,
    startOffset: isStartInside ? startOffset : whole.startOffset,
    endContainer: isEndInside ? endContainer : whole.endContainer,
    endOffset: isEndInside ? endOffset : whole.endOffset,
  }
}

/** `isEndPosition`: between two texts, an end stays in the earlier one. */
export function deserializePosition({
  isEndPosition,
  rootNode,
  serialized,
}: {
  isEndPosition: boolean
  rootNode: Node
  serialized: SerializedPosition
}): DomPosition {
  const parsed = parseSerializedPosition(serialized)
  const { nodeIndices } = parsed
  let { offset } = parsed
  let current = rootNode

  for (let level = nodeIndices.length - 1; level >= 0; level--) {
    const isDeepest = level === 0
    const nodeIndex = nodeIndices[level]!
    const fail = () =>
      throwNonChildNotFoundError({ isEndPosition, serialized, node: current, nodeIndex, level })

    // The path has led into white space that only lays out the markup, so its neighbour is taken
    // instead.
    if (
      isDeepest &&
      nodeIndex === 0 &&
      isIgnorableWhiteSpaceNode(current) &&
      current.nextSibling &&
      !isIgnorableWhiteSpaceNode(current.nextSibling)
    ) {
      current = current.nextSibling
    }
    let childIndex = nodeIndex
    if (isTouched(current)) {
      // Reading index 0 with offset 5 in "ab", a highlight around "cd", and "ef": the last child
      // matching the index is 2 and its run starts at 0. Walking from there passes 2 and then 4
      // characters, so the place is offset 1 in "ef".
      childIndex = findChildIndex(current, nodeIndex) ?? fail()
      if (isDeepest) {
        const indexToStartAt = getStartOfTextRun(current, childIndex)
        const found = findChildWhichContainsOffset({
          indexToStartAt,
          isEndPosition,
          node: current,
          offset,
        })
        current = found.node
        childIndex = found.index
        offset = found.offset
      }
    }
    if (isDeepest) {
      const child = current.childNodes[childIndex]
      // A child whose sole content is one text, such as a simple highlight, is replaced by that
      // text, so that the offset counts characters and not child nodes.
      if (child?.childNodes.length === 1 && isTextNode(child.firstChild)) {
        current = child
        childIndex = 0
      }
    }
    const child = current.childNodes[childIndex]
    if (child) {
      // A text or an empty highlight has nothing below it, so a path that goes on is tolerated and
      // stays at that node. Elsewhere a missing child is an error.
      current = child
    } else if (current.hasChildNodes() || !isTextLikeNode(current)) {
      fail()
    }
  }
  // The offset is not checked against the node's length here; in a parent without highlights it is
  // returned exactly as stored.
  return { node: current, offset }
}

/** The last child up to which there are as many untouched nodes as the index says. */
function findChildIndex(parent: Node, untouchedIndex: number): number | undefined {
  // Several children can give the same count when they are pieces of one text. Searching from the
  // back finds the last piece, from which getStartOfTextRun goes back to the first.
  const children = [...parent.childNodes]
  for (let index = children.length - 1; index >= untouchedIndex; index--) {
    const count = getNumberOfNodesIfDocumentWasUntouched(children.slice(0, index + 1))
    if (count === untouchedIndex + 1) {
      return index
    }
  }
  return undefined
}

function getStartOfTextRun(parent: Node, lastIndex: number): number {
  const run: Node[] = []
  let node: Node | null | undefined = parent.childNodes[lastIndex]
  while (isTextLikeNode(node)) {
    run.push(node!)
    node = node!.previousSibling
  }
  // A run that counts as one node starts at its first piece: lastIndex 2, three pieces and a count
  // of 1 give 0. If the child is not text-like, the run is empty and lastIndex is returned.
  return lastIndex - run.length + getNumberOfNodesIfDocumentWasUntouched(run)
}

interface ChildWithOffset {
  index: number
  node: Node
  offset: number
}

function findChildWhichContainsOffset({
  indexToStartAt,
  isEndPosition,
  node,
  offset,
}: {
  indexToStartAt: number
  isEndPosition: boolean
  node: Node
  offset: number
}): ChildWithOffset {
  let passed = 0
  for (let index = indexToStartAt; index < node.childNodes.length; index++) {
    const child = node.childNodes[index]!
    const end = passed + getNodeOffsetDisplacement(child)
    // Where two pieces meet, the place belongs to both. At offset 4 between "cd" and "ef", an end
    // stays at offset 2 in "cd", while a start moves on to offset 0 in "ef". A picture adds 1 and
    // accepts both 0 and 1.
    if (end > offset || (end === offset && (isEndPosition || isImageElement(child)))) {
      return findInnermostChild(child, { index, node, offset: offset - passed }, isEndPosition)
    }
    passed = end
  }
  throw new Error("Didn't find child which contains offset")
}

function findInnermostChild(
  child: Node,
  position: ChildWithOffset,
  isEndPosition: boolean,
): ChildWithOffset {
  // Applies also to a child without children. Otherwise the search goes on inside with the offset
  // that remains, which handles nested highlights and those with other nodes beside their text.
  if ([...child.childNodes].every(isTextNode)) {
    return position
  }
  const inner = findChildWhichContainsOffset({
    indexToStartAt: 0,
    isEndPosition,
    node: child,
    offset: position.offset,
  })
  const found = inner.node.childNodes[inner.index]
  // deserializePosition steps by itself only into a child with a single text, so for a highlight
  // with more children its first text is selected here.
  if (isHighlightElement(found) && found.childNodes.length > 1) {
    return { ...inner, index: [...found.childNodes].findIndex(isTextNode), node: found }
  }
  return inner
}

function throwNonChildNotFoundError({
  isEndPosition,
  serialized,
  node,
  nodeIndex,
  level,
}: {
  isEndPosition: boolean
  serialized: SerializedPosition
  node: Node
  nodeIndex: number
  level: number
}): never {
  const description = describeNode(node)
  const message = `deserializePosition() failed: node ${description} has no child with index ${nodeIndex}, ${level}`
  logger.debug('[locationSerializer]', {
    message,
    isEndPosition,
    serializedLocation: serialized,
    node: description,
    nodeIndex,
  })
  throw new Error(message)
}

/** In document order, also when the text has its ends the other way round. */
export function deserializeRange(serializedRange: SerializedRange, rootNode: Node): Range {
  const { start, end } = splitSerializedRange(serializedRange)
  const first = deserializePosition({ isEndPosition: false, rootNode, serialized: start })
  const second = deserializePosition({ isEndPosition: true, rootNode, serialized: end })
  // comparePoint gives -1 when the second place lies before the first. This also happens with an
  // empty range between two pieces: the start resolves to the later text and the end to the
  // earlier one, so they are swapped.
  const isInOrder = createRange(first).comparePoint(second.node, second.offset) >= 0
  return isInOrder ? createRange(first, second) : createRange(second, first)
}
