/*
 * Finds a link in the open document by its address and text, then focuses it and scrolls to it.
 * The search runs over the links in the document's container and keeps one candidate, and the
 * scrolling manager does the moving. With no open document or no match it logs a warning and
 * resolves without throwing.
 */
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import type { PageMethods, Served } from '#/content-frame/messages'
import { getOpenDocument } from '#/content-frame/opening/openDocument'
import { pageEventEmitter } from '#/content-frame/pageEvents'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'
import { normalizeUrl } from '#/foundations/text/urls'

const logger = makeWebviewLogger('scrollToAnchor')

/** Shorter addresses are found in too many others. */
const SHORTEST_ADDRESS = 20

/** Shows the link with this text that leads most exactly to the address. */
export const scrollToAnchor: Served<PageMethods>['scrollToAnchor'] = async ({
  url,
  anchorText,
}) => {
  const container = getOpenDocument()?.container
  if (!container) {
    logger.warn('Cannot scroll to document link position, document is not open in Ombrel')
    return
  }
  const wanted = normalizeUrl(url)
  let found: HTMLAnchorElement | undefined
  for (const link of container.querySelectorAll('a')) {
    const address = normalizeUrl(link.href)
    // Both tests are by containment, so a link whose address carries more than the wanted one
    // still counts. An empty `anchorText` lets every link text pass.
    const isCandidate =
      address.length >= SHORTEST_ADDRESS &&
      address.includes(wanted) &&
      link.textContent.trim().includes(anchorText.trim())
    if (isCandidate && (!found || address.length >= found.href.length)) {
      found = link
    }
  }
  if (found) {
    // Plain focus would make the browser scroll by itself, ahead of the manager.
    found.focus({ preventScroll: true })
    await getScrollingManager('scrollToAnchor')._scrollToRangeOrElement(found)
    pageEventEmitter.emit('refocus-content-focus-indicator')
  } else {
    logger.warn('Could not find target anchor to scroll to')
  }
}
