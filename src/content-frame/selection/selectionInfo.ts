import { findFocusableTags, isFocusableElement } from '#/content-frame/centredElement'
import { getClosestHTMLElement } from '#/content-frame/dom'
import { cleanUpHtmlForHighlighting } from '#/content-frame/highlights/cleanUpHtml'
import {
  getHighlightElementsForId,
  getRangeOverElements,
} from '#/content-frame/highlights/highlightElements'
import { removeWordJoiners } from '#/content-frame/highlights/markup'
import { getOpenDocumentOrThrow } from '#/content-frame/highlights/openDocument'
import { findLocation, getHighlightIdsInRange } from '#/content-frame/highlights/pageHighlights'
import { getResizeRange } from '#/content-frame/highlights/resizing'
import { makeWebviewLogger } from '#/content-frame/logging'
import type { SelectionInfo, SelectionOptions, SerializedLocation } from '#/content-frame/messages'
import { serializeRangeAsCanonical } from '#/content-frame/positions/canonicalPositions'
import { findText } from '#/content-frame/ranges/findText'
import {
  createRangeOverContents,
  getCharacterOffset,
  getRangeHtml,
  getRangeIntersection,
  getRangeUnion,
} from '#/content-frame/ranges/ranges'
import {
  getFirstRangeFromSelectionIfNotEmpty,
  setSelectedRanges,
} from '#/content-frame/ranges/selections'
import { convertHtmlToText } from '#/content-frame/selection/convertHtmlToText'
import { isHighlightableRange } from '#/content-frame/selection/highlightable'
import { trimRange } from '#/content-frame/selection/trimSelection'

const logger = makeWebviewLogger('selectionInfo')

/** Grown over every highlight that it touches. */
const expandToHighlights = (range: Range): Range =>
  getHighlightIdsInRange(range)
    .flatMap((id) => getRangeOverElements(getHighlightElementsForId(id)) ?? [])
    .reduce(getRangeUnion, range)

/** Nothing when no part of the range is in the document. */
export function getSelectionInfoFromRange(
  range: Range,
  { shouldExpandToHighlightBounds = false }: SelectionOptions = {},
): SelectionInfo | undefined {
  const { container, documentUrl } = getOpenDocumentOrThrow()
  const described = getRangeIntersection(
    shouldExpandToHighlightBounds ? expandToHighlights(range) : range,
    createRangeOverContents(container),
  )
  if (!described || described.collapsed) {
    return undefined
  }
  const html = cleanUpHtmlForHighlighting(getRangeHtml(described))
  return {
    html,
    isHighlightableRangeResult: isHighlightableRange(described),
    location: serializeRangeAsCanonical({ containerNode: container, range: described }),
    markdown: convertHtmlToText(html, documentUrl ?? ''),
    offset: getCharacterOffset(described, container),
    text: removeWordJoiners(described.toString()),
  }
}

/** The selection stays as it is: a phone would take its handles away if a script changed it. */
export function getCurrentSelectionInfo(options?: SelectionOptions): SelectionInfo | undefined {
  const range = getFirstRangeFromSelectionIfNotEmpty(getSelection())
  return range ? getSelectionInfoFromRange(trimRange(range), options) : undefined
}

export function getSelectionInfoForResizingHighlight(
  options?: SelectionOptions,
): SelectionInfo | undefined {
  const range = getResizeRange()
  return range && getSelectionInfoFromRange(trimRange(range), options)
}

function getRangeOfSelector(selector: string): Range | undefined {
  const { container } = getOpenDocumentOrThrow()
  return getRangeOverElements([...container.querySelectorAll(selector)])
}

export function getSelectionInfoFromSelector({
  selector,
  ...options
}: SelectionOptions & { selector: string }): SelectionInfo | undefined {
  const range = getRangeOfSelector(selector)
  return range && getSelectionInfoFromRange(range, options)
}

export function getHighlightIdsInSelector({ selector }: { selector: string }): string[] {
  const range = getRangeOfSelector(selector)
  return range ? getHighlightIdsInRange(range) : []
}

export function getHighlightIdsInSelection({
  location,
}: {
  location?: SerializedLocation
}): string[] {
  const range = location
    ? tryToFindLocation(location)
    : getFirstRangeFromSelectionIfNotEmpty(getSelection())
  return range ? getHighlightIdsInRange(range) : []
}

function tryToFindLocation(location: SerializedLocation): Range | undefined {
  try {
    return findLocation(location)
  } catch (error) {
    logger.warn('Failed to deserialize highlight range', { error: String(error), location })
    return undefined
  }
}

/** The number of the paragraph in which the selection ends, among all that are in the page. */
export function getFocusableElementIndexForSelection(): number | undefined {
  const { container } = getOpenDocumentOrThrow()
  const node = getResizeRange()?.endContainer ?? getSelection()?.focusNode
  const elements = findFocusableTags(container)
  const nearest = getClosestHTMLElement(node, undefined, container)
  const paragraph =
    nearest && elements.includes(nearest)
      ? nearest
      : getClosestHTMLElement(
          nearest,
          (element) => elements.includes(element) && isFocusableElement(element),
          container,
        )
  const index = paragraph ? elements.indexOf(paragraph) : -1
  return index >= 0 ? index : undefined
}

export function selectMatchingText(text: string): void {
  const range = findText(getOpenDocumentOrThrow().container, text)
  if (!range) {
    throw new Error('The text is not in the document')
  }
  setSelectedRanges(getSelection()!, [range])
}
