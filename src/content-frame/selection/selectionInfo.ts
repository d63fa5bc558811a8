import {
  contentIsChunked,
  forceContentLoadForContainer,
  getChunkContainerElements,
} from '#/content-frame/chunks/chunkedContent'
import { getClosestHTMLElement, getItemNumbers } from '#/content-frame/dom'
import { cleanUpHtmlForHighlighting } from '#/content-frame/highlights/cleanUpHtml'
import { findHighlightRange, type Passage } from '#/content-frame/highlights/findHighlightRange'
import { getRangeOverElements } from '#/content-frame/highlights/highlightElements'
import { removeWordJoiners } from '#/content-frame/highlights/markup'
import {
  getHighlightIdsInRange,
  getRangeOfHighlight,
} from '#/content-frame/highlights/pageHighlights'
import { getResizeRange } from '#/content-frame/highlights/resizing'
import type { SelectionInfo, SelectionOptions, SerializedLocation } from '#/content-frame/messages'
import { getOpenDocument, getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { serializeRangeAsCanonical } from '#/content-frame/positions/canonicalPositions'
import { contractRange } from '#/content-frame/ranges/contractRange'
import { findText } from '#/content-frame/ranges/findText'
import {
  createRangeOverContents,
  getCharacterOffset,
  getRangeHtml,
  getRangeIntersection,
  getRangeUnion,
} from '#/content-frame/ranges/ranges'
import { setSelectedRanges } from '#/content-frame/ranges/selections'
import { findFocusableTags, isFocusableElement } from '#/content-frame/scrolling/centredElement'
import { convertHtmlToText } from '#/content-frame/selection/convertHtmlToText'
import { getSelectedRangeOnScreen } from '#/content-frame/selection/getSelectedRangeOnScreen'
import { isHighlightableRange } from '#/content-frame/selection/highlightable'
import { trimRange } from '#/content-frame/selection/trimSelection'

/** A double click has two described at once, and the app may be slow to ask. */
const MOST_REMEMBERED = 8

/** The app asks about a selection by its location, which is too little to find it for certain. */
let lastDescribed: Passage[] = []

/** Grown over every highlight that it touches, and those that overlap these: all will be merged. */
function expandToHighlights(range: Range, covered = 0): Range {
  const ids = getHighlightIdsInRange(range)
  if (ids.length <= covered) {
    return range
  }
  const expanded = ids.flatMap((id) => getRangeOfHighlight(id) ?? []).reduce(getRangeUnion, range)
  return expandToHighlights(expanded, ids.length)
}

/** Cut out of their block, lines of code would run together, as they do in each `code`. Items would lose their numbers. */
function keepBlock(html: string, range: Range): string {
  const block = getClosestHTMLElement(range.commonAncestorContainer)
  return block?.closest('pre')
    ? `<pre><span>${html.replace(/<\/?code\b[^>]*>/g, '')}</span></pre>`
    : keepNumbers(block instanceof HTMLOListElement ? `<ol>${html}</ol>` : html, range, block)
}

/** Of a list that is cut, the HTML has only some items. */
function keepNumbers(html: string, range: Range, block: HTMLElement | undefined): string {
  const lists = [block, ...(block?.querySelectorAll('ol') ?? [])].filter(
    (list) => list instanceof HTMLOListElement && range.intersectsNode(list),
  ) as HTMLOListElement[]
  return html.replace(/<ol\b[^>]*>/g, (tag) => {
    const list = lists.shift()
    const [, start] =
      [...(list ? getItemNumbers(list) : [])].find(([item]) => range.intersectsNode(item)) ?? []
    if (!list || start === undefined) {
      return tag
    }
    const part = list.cloneNode() as HTMLOListElement
    part.start = start
    return part.outerHTML.replace('</ol>', '')
  })
}

/** Nothing when no part of the range is in the document. */
export function getSelectionInfoFromRange(
  range: Range,
  { shouldExpandToHighlightBounds = false }: SelectionOptions = {},
): SelectionInfo | undefined {
  const { container, documentUrl } = getOpenDocumentOrThrow()
  const inside = getRangeIntersection(
    shouldExpandToHighlightBounds ? expandToHighlights(range) : range,
    createRangeOverContents(container),
  )
  const described = inside && contractRange(inside)
  if (!described) {
    return undefined
  }
  const html = cleanUpHtmlForHighlighting(getRangeHtml(described))
  const location = serializeRangeAsCanonical({ containerNode: container, range: described })
  const text = removeWordJoiners(described.toString())
  const offset = getCharacterOffset(described, container)
  lastDescribed = [{ content: text, html, location, offset }, ...lastDescribed].slice(
    0,
    MOST_REMEMBERED,
  )
  return {
    html,
    isHighlightableRangeResult: isHighlightableRange(described),
    location,
    markdown: convertHtmlToText(keepBlock(html, described), documentUrl ?? ''),
    offset,
    text,
  }
}

/** The selection stays as it is: a phone would take its handles away if a script changed it. */
export function getCurrentSelectionInfo(options?: SelectionOptions): SelectionInfo | undefined {
  const range = getSelectedRangeOnScreen()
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
  const range = location ? findLocation(location) : getSelectedRangeOnScreen()
  return range ? getHighlightIdsInRange(range) : []
}

function findLocation(location: SerializedLocation): Range | undefined {
  const passage = lastDescribed.find((described) => described.location === location)
  return findHighlightRange(passage ?? { content: null, html: null, location })
}

/**
 * The number of the paragraph in which the selection ends, among all that are in the page. Nothing when
 * the reader has left: a highlight is stored without it.
 */
export function getFocusableElementIndexForSelection(): number | undefined {
  const container = getOpenDocument()?.container
  if (!container) {
    return undefined
  }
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

/** The chapters that aren't in the page are brought there one after the other. The reader stays where they are. */
async function findInOtherChapters(text: string): Promise<Range | undefined> {
  const opened = getOpenDocument()
  const chapters = contentIsChunked() ? getChunkContainerElements() : []
  for (const chapter of chapters.filter((element) => !element.hasChildNodes())) {
    await forceContentLoadForContainer(chapter)
    if (getOpenDocument() !== opened) {
      break
    }
    const range = findText(chapter, text)
    if (range) {
      return range
    }
  }
  return undefined
}

export async function selectMatchingText(text: string): Promise<void> {
  const range =
    findText(getOpenDocumentOrThrow().container, text) ?? (await findInOtherChapters(text))
  if (!range) {
    throw new Error('The text is not in the document')
  }
  setSelectedRanges(getSelection()!, [range])
}
