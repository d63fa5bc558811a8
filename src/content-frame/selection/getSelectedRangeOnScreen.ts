import { contentIsChunked, getChunkContainerElements } from '#/content-frame/chunks/chunkedContent'
import { createRangeOverContents, getRangeIntersection } from '#/content-frame/ranges/ranges'
import {
  getFirstRangeFromSelectionIfNotEmpty,
  isSelectionMadeByPage,
} from '#/content-frame/ranges/selections'
import { getRangeOfPage } from '#/content-frame/scrolling/scrollingManagers'

/**
 * What the reader has selected. A selection that is dragged out of the text also takes in the hidden
 * chapters and the unseen pages on its way, which are left out here.
 */
export function getSelectedRangeOnScreen(): Range | null {
  const range = getFirstRangeFromSelectionIfNotEmpty(getSelection())
  const page = range && !isSelectionMadeByPage() && getRangeOfPage()
  if (page) {
    return getRangeIntersection(range, page) ?? null
  }
  const containers = contentIsChunked() ? getChunkContainerElements() : []
  const shown = containers.find(({ style }) => style.display !== 'none')
  if (!range || !shown || containers.length === 1) {
    return range
  }
  const isInText = (node: Node) => containers.some((container) => container.contains(node))
  return isInText(range.startContainer) && isInText(range.endContainer)
    ? range
    : (getRangeIntersection(range, createRangeOverContents(shown)) ?? null)
}
