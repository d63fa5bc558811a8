/*
 * Translates a link into a description of what it asks for, without carrying anything out. Links
 * with the feed: scheme are dealt with first, then the app's own prefixes are required, then come
 * the actions, and what is left is read as a place by readPlace. Null means that nothing matched
 * or that a needed parameter is absent. showView and showNewFeed build the same kind of request
 * for callers that have no link.
 */
import { upperFirst } from 'lodash-es'
import { buildSettings } from '#/foundations/build/buildSettings'
import { DocumentLocation, FeedDocumentLocation } from '#/foundations/documents/documentEnums'
import { FilteredViewScreen } from '#/store/lists/sortRules'
import { type DocumentListRouteParams, inTab } from '#/ui/routes'

/** What a link from outside asks for. */
export type LinkRequest =
  | { kind: 'save'; url: string }
  | { kind: 'subscribe'; url: string; isFeedLink: boolean }
  | { kind: 'openFaq' }
  | { kind: 'addBundle'; id: string }
  | { kind: 'read'; documentId: string }
  | { kind: 'show'; route: ReturnType<typeof inTab> }
  | { kind: 'discover' }

const FEED_SCHEME = 'feed:'
const PREFIXES = [buildSettings.webAppOrigin, buildSettings.secondWebOrigin, 'tallvane://']

/** Null for what leads nowhere in the app. */
export function readLink(link: string): LinkRequest | null {
  if (link.startsWith(FEED_SCHEME)) {
    const url = link.slice(FEED_SCHEME.length).replace(/^\/\/(?=https?:)/, '')
    return { kind: 'subscribe', url: url.startsWith('//') ? `https:${url}` : url, isFeedLink: true }
  }
  const prefix = PREFIXES.find((it) => link.startsWith(it))
  // new URL throws on text it cannot parse, so that is ruled out first.
  if (!prefix || !URL.canParse(link)) {
    return null
  }
  const { pathname, searchParams } = new URL(link)
  if (/^\/?save/.test(pathname)) {
    const url = searchParams.get('url')
    return url ? { kind: 'save', url } : null
  }
  if (/^\/?subscribe/.test(pathname)) {
    const url = searchParams.get('url')
    return url ? { kind: 'subscribe', url, isFeedLink: false } : null
  }
  if (link.endsWith('/faq')) {
    return { kind: 'openFaq' }
  }
  if (link.includes('/add_bundle')) {
    const id = searchParams.get('id')
    return id ? { kind: 'addBundle', id } : null
  }
  return readPlace(link.slice(prefix.length), searchParams)
}

const INBOX_LOCATIONS: string[] = [
  DocumentLocation.Archive,
  DocumentLocation.Later,
  DocumentLocation.New,
  DocumentLocation.Shortlist,
]
const FEED_LOCATIONS: string[] = Object.values(FeedDocumentLocation)

function readPlace(address: string, query: URLSearchParams): LinkRequest | null {
  const path = address.split(/[?#]/, 1)[0]!
  // Dropping empty parts makes leading and trailing slashes harmless. Decoding comes after the
  // split, so an encoded slash stays within its part.
  const parts = path.split('/').filter(Boolean).map(decode)
  const [first, second, third] = parts

  // The list that a document was in may stand before it.
  const readAt = parts.indexOf('read')
  // The id must be the last part, with at most two parts before "read". For later/read/01abc,
  // readAt is 1 and the length 3.
  if (readAt >= 0 && readAt <= 2 && parts.length === readAt + 2) {
    return { kind: 'read', documentId: parts[readAt + 1]! }
  }
  if (first === 'filter' && second && third) {
    return showView(third, query.get('filterName') ?? '', getScreenOfLocation(second))
  }
  if (first === 'feed' && parts.length === 2 && FEED_LOCATIONS.includes(second!)) {
    return show(inTab('Feed', 'TabsList', { screen: second! }))
  }
  // The places below are single words. A bare prefix has no parts and ends here too.
  if (parts.length !== 1) {
    return null
  }
  if (first === 'views') {
    return show(inTab('Search', 'DocumentSearchContainer'))
  }
  if (first === 'discover') {
    return { kind: 'discover' }
  }
  if (first === DocumentLocation.Deleted) {
    return show(inTab('Library', 'TrashView'))
  }
  return INBOX_LOCATIONS.includes(first!)
    ? show(inTab('Library', 'TabsList', { screen: first! }))
    : null
}

function decode(part: string): string {
  try {
    return decodeURIComponent(part)
  } catch {
    // A lone "%" stands for itself.
    return part
  }
}

/**
 * "later" becomes the key SplitByDocumentLocationLater. An unknown location gives undefined, and
 * the view is then shown without a chosen screen.
 */
const getScreenOfLocation = (location: string): FilteredViewScreen | undefined =>
  FilteredViewScreen[
    `SplitByDocumentLocation${upperFirst(location)}` as keyof typeof FilteredViewScreen
  ]

const show = (route: ReturnType<typeof inTab>): LinkRequest => ({ kind: 'show', route })

const showList = (params: DocumentListRouteParams): LinkRequest =>
  show(inTab('Search', 'SearchFilteredViewDocumentList', params))

export const showView = (
  filteredViewId: string,
  queryName: string,
  screen?: FilteredViewScreen,
): LinkRequest => showList({ filteredViewId, queryName, screen, previousViewName: 'Views' })

/**
 * Finds the documents by a query instead of a saved view's id: the feed "f1" gives rssSource:"f1".
 */
export const showNewFeed = (feedId: string): LinkRequest =>
  showList({
    filterQuery: `rssSource:"${feedId}"`,
    previousRouteName: 'ManageFeedSources',
    previousViewName: 'Feeds',
    queryName: 'New Feed',
    screen: FilteredViewScreen.SplitBySeenStatusUnseen,
  })
