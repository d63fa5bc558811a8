import { getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { pageWindow } from '#/content-frame/pageWindow'
import { findPositionNear } from '#/content-frame/ranges/findPositionNear'
import { getRangeOfPage } from '#/content-frame/scrolling/scrollingManagers'
import { getLastPress } from '#/content-frame/selection/lastPress'

/**
 * Where a page has no text under the mouse, browsers select up to the beginning of the chapter. False
 * when no selection was dragged over a page.
 */
export function endDragOnPage({ clientX, clientY }: PointerEvent): boolean {
  const selection = getSelection()
  const page = selection?.isCollapsed === false && !getLastPress().isResting && getRangeOfPage()
  if (!page) {
    return false
  }
  const { top = 0, bottom = 0 } = pageWindow.safeAreaMargins ?? {}
  if (clientY < top) {
    selection.extend(page.startContainer, page.startOffset)
  } else if (clientY > innerHeight - bottom) {
    selection.extend(page.endContainer, page.endOffset)
  } else {
    const near = findPositionNear(getOpenDocumentOrThrow().container, clientX, clientY)
    if (near) {
      selection.extend(near.node, near.offset)
    }
  }
  return true
}
