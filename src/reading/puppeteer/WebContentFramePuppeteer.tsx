/*
 * Fits the general puppeteer to the reading page. Highlights from the library are reduced to what
 * the page draws and compared with what it reports back, and the operations are mapped onto the
 * page's remote methods. The component adds the places to scroll to, a highlight or a link, and
 * passes its other props on. The operations are one object made at module level, so rendering
 * never gives the effects that depend on them a reason to run again.
 */
import { isEqual, pick } from 'lodash-es'
import { memo, useEffect } from 'react'
import { cleanUpHtmlForHighlighting } from '#/content-frame/highlights/cleanUpHtml'
import type { HighlightToDraw, KnownHighlight } from '#/content-frame/messages'
import { useHighlights } from '#/documents/highlights/highlightHooks'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { getServerBaseUrl } from '#/foundations/network/serverBaseUrl'
import { contentFrame as page, portalGate } from '#/page-channel/contentFrameChannel'
import {
  BaseContentFramePuppeteer,
  type ContentFramePuppeteerProps,
} from '#/reading/puppeteer/BaseContentFramePuppeteer'
import type { ContentFrameOperations } from '#/reading/puppeteer/contentFrameOperations'

/**
 * Only these five fields cross over to the page, not the whole document.
 */
const toHighlightToDraw = ({
  id,
  content,
  html,
  location,
  offset,
}: Highlight): HighlightToDraw => ({
  id,
  content: content ?? null,
  html: html ?? null,
  location: location ?? '',
  offset,
})

/** Text and HTML may differ in what a highlight adds to the page by being drawn. */
export function areHighlightsEqual(highlight: Highlight, known: KnownHighlight): boolean {
  // What was drawn takes precedence over what the page was handed. For the text, an empty drawn
  // value falls back to the known content; for the HTML, the drawn value counts even when it is
  // missing. Space around the text is ignored, so " a " equals "a", but id and location must match
  // exactly.
  const drawn = known.renderedData
  return isEqual(
    {
      ...pick(highlight, 'id', 'location'),
      content: (highlight.content ?? '').trim(),
      html: cleanUpHtmlForHighlighting(highlight.html ?? ''),
    },
    {
      ...pick(known, 'id', 'location'),
      content: (drawn?.content || known.content || '').trim(),
      html: cleanUpHtmlForHighlighting((drawn ? drawn.html : known.html) ?? ''),
    },
  )
}

/** The page's own methods, under the names by which the puppeteer asks for them. */
const operations: ContentFrameOperations = {
  // The address is looked up at each opening and follows the spread, so it wins over one in the
  // options.
  init: (options) => page.init({ ...options, serverBaseUrl: getServerBaseUrl() }),
  destroy: page.destroy,
  addHighlights: (highlights, shouldRenderImmediately) =>
    page.addHighlights(highlights.map(toHighlightToDraw), shouldRenderImmediately),
  enlargeHighlights: (highlights) => page.enlargeHighlights(highlights.map(toHighlightToDraw)),
  removeHighlights: page.removeHighlights,
  getKnownHighlights: page.getKnownHighlights,
  areHighlightsEqual,
  getLocationStringFromHighlight: ({ location }) => location,
  getCurrentSelectionInfo: page.getCurrentSelectionInfo,
  getSelectionInfoFromSelector: page.getSelectionInfoFromSelector,
  getHighlightIdsInSelection: page.getHighlightIdsInSelection,
  getHighlightIdsInSelector: page.getHighlightIdsInSelector,
  getFocusableElementIndexForSelection: page.getFocusableElementIndexForSelection,
  onHighlightActivated: page.onHighlightActivated,
  onHighlightDeactivated: page.onHighlightDeactivated,
  updateIcons: page.updateIcons,
  // Events arrive through the gate, not through the page's methods; removing a listener takes the
  // same function that was added.
  addContentFrameEventListener: (name, listener) => portalGate.on(name, listener),
  removeContentFrameEventListener: (name, listener) => portalGate.off(name, listener),
  readingPage: page,
}

/**
 * The two omitted props are fixed by the component itself, so a caller can't set them.
 */
interface WebContentFramePuppeteerProps
  extends Omit<ContentFramePuppeteerProps, 'operations' | 'excludePDFHighlights'> {
  highlightIdToScrollTo?: string | null
  /** Instead of an id. */
  highlightLocationToScrollTo?: string | null
  /** Each new number scrolls there again. */
  highlightIdToScrollToTriggerCount?: number
  /** A link to bring into view. */
  anchorScrollTarget?: { url: string; anchorText: string }
}

/** Drives the reading page. */
export const WebContentFramePuppeteer = memo(function WebContentFramePuppeteer({
  highlightIdToScrollTo,
  highlightLocationToScrollTo,
  highlightIdToScrollToTriggerCount,
  anchorScrollTarget,
  ...props
}: WebContentFramePuppeteerProps) {
  const { docId, containerNodeSelector, isActive } = props
  // The highlights are needed only to turn a location into an id, so the query stays off while no
  // location is given or the view is inactive.
  const highlights = useHighlights({
    parentDocId: docId,
    excludePDFHighlights: true,
    isEnabled: isActive && Boolean(highlightLocationToScrollTo),
  })
  // A given id wins over a location. While the highlights are still loading the result is null;
  // once one with exactly that location turns up, its id changes `targetId` and the effect below
  // runs again.
  const targetId =
    highlightIdToScrollTo ??
    highlights.find(({ location }) => location === highlightLocationToScrollTo)?.id ??
    null

  // biome-ignore lint/correctness/useExhaustiveDependencies(highlightIdToScrollToTriggerCount): the same highlight may be asked for again
  useEffect(() => {
    if (docId) {
      // Null is sent too, so that the page also hears when there is no highlight to go to any
      // more.
      page.setHighlightIdToScrollTo({ containerNodeSelector, docId, id: targetId }).catch(() => {
        // The page has kept the target, and goes there as soon as it is given that highlight.
      })
    }
  }, [containerNodeSelector, docId, targetId, highlightIdToScrollToTriggerCount])

  // Compares the object, not its fields: a new one with the same link scrolls again, while the
  // same one kept across renders does not.
  useEffect(() => {
    if (anchorScrollTarget) {
      void page.scrollToAnchor(anchorScrollTarget)
    }
  }, [anchorScrollTarget])

  return <BaseContentFramePuppeteer {...props} operations={operations} excludePDFHighlights />
})
