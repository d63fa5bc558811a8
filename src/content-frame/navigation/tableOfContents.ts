/*
 * Sends the app a list of the document's headings, then tells it which one the reader is in
 * whenever scrolling pauses. A setup picks one selector for the headings, gives ids to those that
 * need them, and registers a scroll listener and a handler for jumps to a heading. The module
 * keeps the arguments of that setup and a function that undoes it, so that a refresh can repeat it
 * and a teardown can unregister the very same functions. In a chunked book, a listed heading goes
 * by its address in the book's own table of contents instead of its bare id.
 */
import { debounce } from 'lodash-es'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { getNextElementWithinContainer } from '#/content-frame/dom'
import { portalGate } from '#/content-frame/gate'
import { getSkeletonElementOrThrow } from '#/content-frame/opening/skeleton'
import { getScrollingManager } from '#/content-frame/scrolling/scrollingManagers'
import { isChunkContainer } from '#/foundations/documents/documentPredicates'
import type { EpubTocEntry } from '#/foundations/documents/documentTypes'

/** Lists the headings for the app, and says in which of them the reader is. */

const logger = makeWebviewLogger('tableOfContents')

const LEVEL_SELECTOR = '[data-qv-toc-level]'
const EPUB_HEADING_SELECTOR = '[data-qv-epub-toc]'
const HEADING_TAG_SELECTOR = 'h1, h2, h3, h4, h5, h6'
const CHUNK_SELECTOR = '[data-chunk-filename]'
const REPORT_DELAY_MS = 100

let current: { isEpub: boolean; toc: EpubTocEntry[]; remove: () => void } | undefined

/** For content that has taken the place of the old. */
export function refreshTableOfContents(): void {
  // Does nothing unless a setup is in force. The heading elements are collected once per setup, so
  // replaced content needs a new one.
  if (current) {
    initTableOfContents(current.isEpub, current.toc)
  }
}

export function destroyTableOfContents(): void {
  current?.remove()
  current = undefined
}

export function initTableOfContents(isEpub = false, toc: EpubTocEntry[] = []): void {
  const root = getSkeletonElementOrThrow('documentTextContent')
  // Entries without an address drop out, since flatMap flattens the empty array away.
  const tocHrefs = new Set(toc.flatMap(({ href }) => href ?? []))
  const manager = getScrollingManager('tocInit')
  // A single marked level anywhere makes the marks the sole source of headings. The h1 to h6 tags
  // count where there are no marks and the document is not an EPUB.
  const selector = root.querySelector(LEVEL_SELECTOR)
    ? LEVEL_SELECTOR
    : isEpub
      ? EPUB_HEADING_SELECTOR
      : HEADING_TAG_SELECTOR
  const getCurrentHeading = createCurrentHeadingFinder({
    root,
    selector,
    isEpub,
    isChunked: manager.isChunked,
    tocHrefs,
  })
  const headings = [...root.querySelectorAll<HTMLElement>(selector)]
  nameHeadings(headings, root, manager.isChunked)

  // Each call restarts the wait, so a long scroll ends in one report, 100 ms after its last event.
  const reportHeading = debounce(() => {
    const element = getScrollingManager('reportHeading').currentCenteredElementInfo?.element
    if (element && headings.length > 0) {
      const headingId = getCurrentHeading(element)
      if (headingId) {
        portalGate.emit('toc_current_heading', { headingId })
      }
    }
  }, REPORT_DELAY_MS)
  const scrollToActiveHeading = (headingId: string) => {
    getScrollingManager('scrollToActiveHeading')
      .scrollToHeadingWithId(headingId, isEpub)
      .catch((error) => {
        logger.error('A heading could not be shown', { headingId, error: String(error) })
      })
  }
  // The old listeners go before the new ones are added, or a refresh would leave both reporting.
  // This clears the stored state, which is set again below from the parameters.
  destroyTableOfContents()
  manager.addScrollListener(reportHeading)
  portalGate.on('scroll-to-active-heading', scrollToActiveHeading)
  const remove = () => {
    // A report that is still waiting would otherwise go out after the teardown.
    reportHeading.cancel()
    // After a switch of mode it is another one.
    getScrollingManager('tocDestroy').removeScrollListener(reportHeading)
    portalGate.off('scroll-to-active-heading', scrollToActiveHeading)
  }
  current = { isEpub, toc, remove }
  portalGate.emit('table_of_contents', { tableOfContentsData: makeEntries(headings, toc) })
  // Reports the starting position without any scrolling. The delay puts it after the list sent
  // above.
  reportHeading()
}

/**
 * Release notes call each "Added" the same. Links of the page go on leading to the first, so that one keeps the id;
 * the files of a book each have ids of their own.
 */
function nameHeadings(headings: HTMLElement[], root: HTMLElement, isChunked: boolean): void {
  const elements = [...root.querySelectorAll('[id]')].reverse()
  // A Map keeps the value set last for a key, so going through the elements backwards leaves the
  // first one in the document for each id.
  const firstById = new Map(elements.map((element) => [element.id, element]))
  for (const [index, heading] of headings.entries()) {
    // If headings 1, 4 and 7 of an unchunked document share the id "added", the first keeps it and
    // the others become h__4 and h__7. A heading also gives way to an earlier element with its id
    // that is no heading.
    if (!heading.id || (!isChunked && firstById.get(heading.id) !== heading)) {
      heading.id = `h__${index}`
    }
  }
}

/** The shallowest heading of the document has level 1. */
function makeEntries(headings: HTMLElement[], toc: EpubTocEntry[]) {
  const levels = headings.map(parseHeadingLevel)
  // One NaN would make Math.min return NaN, so those are left out. Levels 2, 3, 2 have a smallest
  // of 2 and are listed as 1, 2, 1.
  const smallestLevel = Math.min(...levels.filter((level) => !Number.isNaN(level)))
  return headings.map((heading, index) => ({
    headingDisplay: heading.dataset['qvTocTitle'] ?? getTitle(heading, toc),
    headingLevel: levels[index]! - smallestLevel + 1,
    id: heading.id,
  }))
}

/** A whole chapter can be listed, and only the book's own list has a title for it. */
function getTitle(heading: HTMLElement, toc: EpubTocEntry[]): string {
  const isChapter: boolean = isChunkContainer(heading)
  if (isChapter) {
    return toc.find(({ href }) => href === heading.dataset['qvEpubToc'])?.title ?? ''
  }
  // biome-ignore lint/performance/useDomNodeTextContent: hidden text is no part of a heading
  return heading.innerText
}

/** Not a number for what is no heading by its tag. */
function parseHeadingLevel(element: HTMLElement): number {
  // A marked level wins over the tag, and an empty mark counts as level 1.
  const level = element.dataset['qvTocLevel']
  return level === undefined
    ? Number.parseInt(/^H([1-6])$/.exec(element.tagName)?.[1] ?? '', 10)
    : Number.parseInt(level || '1', 10)
}

interface HeadingRules {
  root: HTMLElement
  /** Picks the headings of this document. */
  selector: string
  isEpub: boolean
  isChunked: boolean
  /** The addresses in the book's own table of contents. */
  tocHrefs: ReadonlySet<string>
}

function createCurrentHeadingFinder({ root, selector, isEpub, isChunked, tocHrefs }: HeadingRules) {
  // Later entries overwrite earlier ones of the same file: of "a.html", "a.html#x" and "a.html#y",
  // the last is kept under "a.html".
  const lastHrefByFile = new Map([...tocHrefs].map((href) => [href.split('#')[0], href]))

  const withId = (address: string, { id }: Element) => `${address}#${id}`

  const getHref = (element: Element) =>
    withId(element.closest(CHUNK_SELECTOR)?.getAttribute('data-chunk-filename') ?? '', element)

  const isListedById = (element: Element) =>
    isChunked && element.id !== '' && tocHrefs.has(getHref(element))

  const isListedByAddress = (element: HTMLElement) => {
    const address = element.dataset['qvEpubToc']
    // The book may list the address by itself or with the element's id behind it.
    return Boolean(address) && (tocHrefs.has(address!) || tocHrefs.has(withId(address!, element)))
  }

  const getHeadingId = (element: HTMLElement): string | undefined => {
    if (isListedById(element)) {
      return getHref(element)
    }
    // Undefined makes the finder below look at the elements around this one.
    if (!element.matches(selector) && !isListedByAddress(element)) {
      return undefined
    }
    const address = isEpub && element.dataset['qvEpubToc']
    if (!address) {
      return element.id
    }
    // The longer address is preferred if listed, so that headings sharing one address are told
    // apart by their ids.
    return tocHrefs.has(withId(address, element)) ? withId(address, element) : address
  }

  return (element: HTMLElement): string | undefined => {
    const isHeading = (candidate: HTMLElement) =>
      isChunked
        ? isListedById(candidate) || isListedByAddress(candidate)
        : candidate.matches(selector)
    const isVisibleHeading = (candidate: HTMLElement) =>
      isHeading(candidate) && isFullyVisible(candidate)
    const find = (direction: 'previous' | 'next', matcher: (candidate: HTMLElement) => boolean) =>
      getNextElementWithinContainer({ container: root, direction, element, matcher })

    /** The headings in an earlier file may not be in the page now. */
    const getLastOfEarlierFile = (candidate: HTMLElement) =>
      isChunked && isChunkContainer(candidate) && !candidate.contains(element)
        ? lastHrefByFile.get(candidate.dataset['chunkFilename'])
        : undefined

    const own = getHeadingId(element)
    if (own) {
      return own
    }
    // A heading that is fully on screen is preferred, first before the element, then after it.
    // Failing both, the search goes back to a heading that has scrolled away or to the container
    // of an earlier file.
    const closest =
      find('previous', isVisibleHeading) ??
      find('next', isVisibleHeading) ??
      find(
        'previous',
        (candidate) => isHeading(candidate) || Boolean(getLastOfEarlierFile(candidate)),
      )
    // An earlier file has been read to its end, so its last listed address counts, not the one of
    // its container.
    const closestId = closest && (getLastOfEarlierFile(closest) ?? getHeadingId(closest))
    if (closestId) {
      return closestId
    }
    // With no heading found around the element, the first address of the list is used; an empty
    // list gives undefined, and nothing is reported.
    if (isChunked) {
      return [...tocHrefs][0]
    }
    // Text before the first heading counts as belonging to it.
    const first = root.querySelector<HTMLElement>(selector)
    return first ? getHeadingId(first) : undefined
  }
}

function isFullyVisible(element: HTMLElement): boolean {
  const { top, right, bottom, left, width, height } = element.getBoundingClientRect()
  // The rectangle is relative to the viewport. A heading cut off by an edge does not count, nor
  // does one without size, as under display: none.
  return (
    width > 0 &&
    height > 0 &&
    top >= 0 &&
    left >= 0 &&
    right <= innerWidth &&
    bottom <= innerHeight &&
    getComputedStyle(element).visibility !== 'hidden'
  )
}
