import { ScrollingManagerError } from '#/content-frame/diagnostics/crashReports'
import { pageWindow } from '#/content-frame/pageWindow'
import {
  PaginatedScrollingManager,
  type TurnDirection,
} from '#/content-frame/scrolling/PaginatedScrollingManager'
import { VerticalScrollingManager } from '#/content-frame/scrolling/VerticalScrollingManager'

export type AnyScrollingManager = VerticalScrollingManager | PaginatedScrollingManager

/** The page is moved by exactly one manager at a time. */
let manager: AnyScrollingManager | undefined

/** `init` is left to the caller. */
export function initScrollingManager(isPaginated = false): AnyScrollingManager {
  if (manager) {
    throw new ScrollingManagerError('Should not be initializing scrolling manager when one exists')
  }
  manager = isPaginated ? new PaginatedScrollingManager() : new VerticalScrollingManager()
  pageWindow.s = manager
  return manager
}

/** `caller`: named in the error when there is none. */
export function getScrollingManager(caller: string): AnyScrollingManager {
  if (!manager) {
    throw new ScrollingManagerError(
      `Attempted access of scrolling manager from ${caller} before its initialized`,
    )
  }
  return manager
}

export const isPageTurnTap = (point: { clientX: number }): boolean =>
  manager instanceof PaginatedScrollingManager && manager.isPageTurnTap(point)

/** False until the document is placed. */
export const isNearScreen = (first: Element, last: Element): boolean =>
  manager?.isNearScreen(first, last) ?? false

/** Nothing where the text is scrolled. */
export const getRangeOfPage = (): Range | undefined =>
  manager instanceof PaginatedScrollingManager ? manager.getRangeOfPage() : undefined

/** False where no page of the chapter follows. */
export const turnWithinChapter = async (direction: TurnDirection): Promise<boolean> =>
  manager instanceof PaginatedScrollingManager && manager.turnWithinChapter(direction)

export function destroyScrollingManager(): void {
  manager?.destroy()
  manager = undefined
  pageWindow.s = undefined
}
