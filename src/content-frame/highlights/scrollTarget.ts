import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { portalGate } from '#/content-frame/gate'
import { getHighlightElementsForId } from '#/content-frame/highlights/highlightElements'
import { getKnownHighlights, renderHighlight } from '#/content-frame/highlights/pageHighlights'
import type { PageMethods, Served } from '#/content-frame/messages'
import { pageWindow } from '#/content-frame/pageWindow'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'

const logger = makeWebviewLogger('scrollTarget')

/** The highlight that the app wants to be seen; the page may not have been given it yet. */
let target: { docId: string | undefined; id: string } | undefined

export const setHighlightIdToScrollTo: Served<PageMethods>['setHighlightIdToScrollTo'] = ({
  docId,
  id,
}) => {
  target = id ? { docId, id } : undefined
  return scrollToTargetHighlight()
}

export function forgetTargetOfOtherDocument(docId: string | undefined): void {
  if (target?.docId !== docId) {
    target = undefined
  }
}

/** To be called whenever it may have become possible. */
export async function scrollToTargetHighlight(): Promise<void> {
  const highlight = target && getKnownHighlights()[target.id]
  if (!highlight || !pageWindow.documentLoaded) {
    return
  }
  target = undefined
  const { id, location } = highlight
  const manager = getScrollingManager('scrollToTargetHighlight')
  manager.stopFollowing()
  try {
    await renderHighlight(id)
    portalGate.emit('jumped')
    await manager._scrollToRangeOrElement(getHighlightElementsForId(id)[0]!)
  } catch (error) {
    logger.warn('Its words are not in the text, so only their place is shown', {
      error: String(error),
    })
    await manager.scrollToSerializedPosition(location.split(',')[0]!).catch(() => {
      // That place is gone too: the reader stays where the document opened.
    })
  }
  portalGate.emit('scrolled-to-highlight', id)
}
