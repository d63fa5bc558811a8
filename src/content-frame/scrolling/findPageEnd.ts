import { contractRange } from '#/content-frame/ranges/contractRange'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import type { TurnDirection } from '#/content-frame/scrolling/PaginatedScrollingManager'
import { getRangeOfPage } from '#/content-frame/scrolling/scrollingManagers'

/** Where the page turns to what comes next to this place, if it is the first or the last on its page. */
export function findPageEnd(position: DomPosition): TurnDirection | undefined {
  const page = getRangeOfPage()
  if (!page) {
    return undefined
  }
  const { startContainer, startOffset, endContainer, endOffset } = page
  const before = createRange({ node: startContainer, offset: startOffset }, position)
  const after = createRange(position, { node: endContainer, offset: endOffset })
  return !contractRange(after) ? 'next' : !contractRange(before) ? 'previous' : undefined
}
