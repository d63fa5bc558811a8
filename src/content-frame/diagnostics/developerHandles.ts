/*
 * Puts functions for finding chunks and converting positions on the page's window. The position
 * functions get the document's text element filled in as their root, so a console call needs only
 * the position or the node.
 */
import { getSkeletonElement } from '#/content-frame/opening/skeleton'
import { pageWindow } from '#/content-frame/pageWindow'
import {
  convertCanonicalPositionToChunkAware,
  deserializeCanonicalPosition,
  serializePositionAsCanonical,
} from '#/content-frame/positions/canonicalPositions'
import { findChunkContainerForNode } from '#/content-frame/scrolling/centredElement'

/** For the console of somebody who looks into the page. */
export function provideDeveloperHandles(): void {
  const rootNode = getSkeletonElement('documentTextContent')
  pageWindow.findChunkContainerForNode = findChunkContainerForNode
  // Without the text element there are no position functions, while the chunk finder above is set
  // regardless.
  pageWindow.chunkedPos = rootNode && {
    convertCanonicalPositionToChunkAware: (position: string) =>
      convertCanonicalPositionToChunkAware(position, rootNode),
    deserializeCanonicalPosition: (serialized: string) =>
      deserializeCanonicalPosition({ rootNode, serialized }),
    serializePositionAsCanonical: (node: Node, offset = 0) =>
      serializePositionAsCanonical({ node, offset, rootNode }),
  }
}
