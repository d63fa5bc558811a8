/*
 * Converts places and ranges between the DOM and stored text for a document whose content root is
 * divided into chunk containers. Writing serializes a place within its own container, then adds
 * the node counts of the containers before it; reading subtracts those counts until the right
 * container is reached. The counts come from a data attribute on the containers, so the sums also
 * hold for chunks whose content is not loaded. For a root that is not chunked, the serialize and
 * deserialize functions hand over to their plain counterparts in serializedPositions.
 */
import { trackMessage } from '#/content-frame/diagnostics/crashReports'
import { getClosestHTMLElement } from '#/content-frame/dom'
import type { SerializedPosition, SerializedRange } from '#/content-frame/messages'
import {
  deserializePosition,
  deserializeRange,
  extractStartAndEndIfValid,
  serializePosition,
  serializeRange,
} from '#/content-frame/positions/serializedPositions'
import type { DomPosition } from '#/content-frame/ranges/ranges'
import {
  isChunkContainer,
  isChunkedDocumentContentRoot,
} from '#/foundations/documents/documentPredicates'
import {
  type ParsedPosition,
  parseSerializedPosition,
  unparseSerializedPosition,
} from '#/foundations/documents/serializedLocations'

/**
 * What is stored names its top-level node by its number in the whole document, so that it doesn't
 * depend on which chunks are in the page. Inside a chunk the plain positions hold.
 */

export interface ChunkAwarePosition {
  /**
   * Counted from 0 inside the chunk, with the nodes of earlier chunks already subtracted; it is
   * not the document-wide number from the stored text.
   */
  topLevelNodeIndex: number
  container: HTMLElement
  /** The container's place among all containers. */
  chunkIndex: number
  chunkId: string
  positionWithinContainer: SerializedPosition
  /** Seen from the content root, whose children are the containers. */
  awarePosition: SerializedPosition
}

export class ChunkedLocationError extends Error {
  override name = 'ChunkedLocationError'
  readonly extra?: Record<string, unknown>

  constructor(message: string, extra?: Record<string, unknown>) {
    super(message)
    this.extra = extra
  }
}

/** A place in the root itself is the top-level node there. */
function parseCanonicalSerializedPosition(position: SerializedPosition): ParsedPosition {
  const parsed = parseSerializedPosition(position)
  // A place in the root has an offset but no path. Offset 3 becomes path [3] with offset 0, so
  // callers can read the last index as the top-level node without checking for an empty path.
  return parsed.nodeIndices.length > 0 ? parsed : { nodeIndices: [parsed.offset], offset: 0 }
}

function getChunkContainers(root: Node): HTMLElement[] {
  if (!isChunkedDocumentContentRoot(root)) {
    throw new ChunkedLocationError('content root is not a chunked document')
  }
  // The query returns document order, which the index lookup and the running sums below rely on.
  return [...root.querySelectorAll<HTMLElement>('div.qv-chunk-container')]
}

const getChildNodeCount = (container: HTMLElement) =>
  Number(container.dataset['chunkChildNodeCount'])

/**
 * Gives the shift between local and document-wide numbers. With containers of 3, 4 and 5 nodes,
 * the third gives 3 + 4 = 7 and the first gives 0.
 */
function countPrecedingTopLevelNodes(container: HTMLElement): number {
  if (!isChunkContainer(container)) {
    throw new ChunkedLocationError('target container is not a chunk container')
  }
  if (!container.parentElement) {
    throw new ChunkedLocationError('target container has no parent element')
  }
  const containers = getChunkContainers(container.parentElement)
  const index = containers.indexOf(container)
  if (index < 0) {
    throw new ChunkedLocationError('target chunk container was not found in parent?????')
  }
  return containers.slice(0, index).reduce((sum, other) => sum + getChildNodeCount(other), 0)
}

/**
 * Paths run from the deepest node upwards, so the last index is the top-level one. Container
 * counts are subtracted from it until the rest fits. With counts 3 and 4, stored index 5 fails 5 <
 * 3, becomes 2 and passes 2 < 4: chunkIndex 1, local index 2. Index 7 runs past both and gives
 * null, as does a root that is not chunked.
 */
export function convertCanonicalPositionToChunkAware(
  position: SerializedPosition,
  root: Node,
): ChunkAwarePosition | null {
  if (!isChunkedDocumentContentRoot(root)) {
    return null
  }
  const { nodeIndices, offset } = parseCanonicalSerializedPosition(position)
  let topLevelNodeIndex = nodeIndices.at(-1)!
  for (const [chunkIndex, container] of getChunkContainers(root).entries()) {
    const count = getChildNodeCount(container)
    if (topLevelNodeIndex < count) {
      const indicesWithin = [...nodeIndices.slice(0, -1), topLevelNodeIndex]
      return {
        topLevelNodeIndex,
        container,
        chunkIndex,
        chunkId: container.dataset['chunkId']!,
        positionWithinContainer: unparseSerializedPosition(indicesWithin, offset),
        awarePosition: unparseSerializedPosition([...indicesWithin, chunkIndex], offset),
      }
    }
    topLevelNodeIndex -= count
  }
  return null
}

export function serializePositionAsCanonical({
  node,
  offset,
  rootNode,
}: DomPosition & { rootNode: Node }): SerializedPosition {
  if (!isChunkedDocumentContentRoot(rootNode)) {
    return serializePosition({ node, offset, rootNode })
  }
  const container = getClosestHTMLElement(node, isChunkContainer, rootNode)
  if (!container) {
    throw new ChunkedLocationError(
      'target node is not within root node. was chunk recently unloaded?',
    )
  }
  // Measured from the container, so the last index is local to the chunk until the shift is added.
  // If the node is the container itself, the path is empty and the offset serves as the local
  // index.
  const position = serializePosition({ node, offset, rootNode: container })
  const parsed = parseCanonicalSerializedPosition(position)
  const topLevelNodeIndex = parsed.nodeIndices.at(-1)! + countPrecedingTopLevelNodes(container)
  return unparseSerializedPosition(
    [...parsed.nodeIndices.slice(0, -1), topLevelNodeIndex],
    parsed.offset,
  )
}

/** The container itself while its chunk is not loaded. */
export function deserializeCanonicalPosition({
  isEndPosition = false,
  rootNode,
  serialized,
}: {
  isEndPosition?: boolean
  rootNode: Node
  serialized: SerializedPosition
}): DomPosition {
  if (!isChunkedDocumentContentRoot(rootNode)) {
    return deserializePosition({ isEndPosition, rootNode, serialized })
  }
  const position = convertCanonicalPositionToChunkAware(serialized, rootNode)
  if (!position) {
    throw new ChunkedLocationError('could not find target chunk container in chunked doc', {
      serialized,
    })
  }
  const { container, positionWithinContainer, awarePosition } = position
  // A container without child nodes counts as unloaded. The call then still returns, with only a
  // report sent, so a result alone does not prove that the exact place was found.
  if (container.hasChildNodes()) {
    return deserializePosition({
      isEndPosition,
      rootNode: container,
      serialized: positionWithinContainer,
    })
  }
  trackMessage('cannot deserialize position pointing into unloaded chunk', {
    awarePosition,
    serialized,
  })
  return { node: container, offset: 0 }
}

export function serializeRangeAsCanonical({
  containerNode,
  range,
}: {
  containerNode: Node
  range: Range
}): SerializedRange {
  if (!isChunkedDocumentContentRoot(containerNode)) {
    return serializeRange({ containerNode, range })
  }
  // Clipped to the root before either end looks for its own container, so the two ends may lie in
  // different chunks.
  const { startContainer, startOffset, endContainer, endOffset } = extractStartAndEndIfValid(
    range,
    containerNode,
  )
  const rootNode = containerNode
  const start = serializePositionAsCanonical({
    node: startContainer,
    offset: startOffset,
    rootNode,
  })
  const end = serializePositionAsCanonical({ node: endContainer, offset: endOffset, rootNode })
  return `${start},${end}`
}

export function deserializeCanonicalRange(serializedRange: SerializedRange, root: Node): Range {
  if (!isChunkedDocumentContentRoot(root)) {
    return deserializeRange(serializedRange, root)
  }
  const [start, end] = serializedRange
    .split(',')
    .map((position) => convertCanonicalPositionToChunkAware(position, root)?.awarePosition)
  if (!start || !end) {
    throw new ChunkedLocationError('could not deserialize start and end', { serializedRange })
  }
  // Both ends are read from the content root, since no single container holds a range that crosses
  // chunks. An end in a chunk without child nodes makes this throw, whereas
  // deserializeCanonicalPosition returns the container.
  return deserializeRange(`${start},${end}`, root)
}
