import { type FilterQueryToken, getQueryFromTokens, TypeOperator } from '#/filters-compiler/parser'
import type { FilteredView, RssFolder, RssPinnedItem } from '#/foundations/stateTypes'
import { getFirstEmojiFromString } from '#/foundations/text/emoji'
import { getWords } from '#/foundations/text/text'
import { safeDecodeURIComponent } from '#/foundations/text/urls'

/** The tag that marks a document as shortlisted while the shortlist location is off. */
export const shortListTag = 'shortlist'
export const shortListQuery = 'tag:shortlist AND (in:inbox OR in:later)'
export const shortListQueryWhenShortlistLocationIsEnabled = 'in:shortlist'

export const todaysDailyDigestId = 'todays-digest'

const categoryQueries = <C extends string>(category: C) =>
  [`category:${category}`, `type:${category}`] as const

export const articlesQueries = categoryQueries('article')
export const emailsQueries = categoryQueries('email')
export const pdfsQueries = categoryQueries('pdf')
export const epubsQueries = categoryQueries('epub')
export const tweetsQueries = categoryQueries('tweet')
export const videosQueries = categoryQueries('video')

/** A view with one of these queries is a default category view. */
export const allDefaultCategoriesQueries = [
  ...articlesQueries,
  ...emailsQueries,
  ...pdfsQueries,
  ...epubsQueries,
  ...tweetsQueries,
  ...videosQueries,
] as const
export type DefaultCategoryQuery = (typeof allDefaultCategoriesQueries)[number]

type MaybeView = Partial<FilteredView> | null | undefined

export const isDailyDigest = (id: string | null | undefined): boolean =>
  Boolean(id) && (id === todaysDailyDigestId || id!.startsWith('digest-'))

export const isAllowedToDeleteFilteredView = (id: string | null | undefined): boolean =>
  !isDailyDigest(id)

/** The view of a feed folder follows the folder. */
export const isAllowedToEditFilteredView = (view: MaybeView): boolean =>
  !isDailyDigest(view?.id) && !view?.rssFolderId

/** Without its last feed, a folder's query is left with what would select every feed. */
export const isEmptyRssFolder = (view: MaybeView): boolean =>
  Boolean(view?.rssFolderId) && (!view?.query || view.query === 'feed:true')

/** What a view selects. An empty folder's query selects nothing. */
export function getQueryOfView(view: MaybeView): string {
  const query = isEmptyRssFolder(view) ? '' : (view?.query ?? '')
  // Some are stored percent-encoded, which leaves no quote and no space. Else the signs are the query's own, and so are
  // those of a single address.
  const isEncoded =
    !/["\s]/.test(query) && (!/\burl\w*:/i.test(query) || /%20(and|or)%20|:%22/i.test(query))
  return isEncoded ? safeDecodeURIComponent(query) : query
}

const NAMELESS = 'NN'

/** The badge of a view: its emoji, or two letters. */
export const getFilterViewAbbreviationNameOrEmoji = (name: string): string =>
  getFirstEmojiFromString(name) ?? getInitials(name)

function getInitials(name: string): string {
  const words = getWords(name, 'unknown')
  if (words.length === 0) {
    return NAMELESS
  }
  const [first = '', second = ''] = name
  const [, secondWord] = words
  return first.toLocaleUpperCase() + (secondWord ? [...secondWord][0]!.toLocaleUpperCase() : second)
}

export function getCategoriesIconMap<Icon>(icons: {
  articlesIcon: Icon
  emailsIcon: Icon
  epubsIcon: Icon
  pdfsIcon: Icon
  tweetsIcon: Icon
  videosIcon: Icon
}): Record<DefaultCategoryQuery, Icon> {
  const iconsByQuery = [
    [articlesQueries, icons.articlesIcon],
    [emailsQueries, icons.emailsIcon],
    [pdfsQueries, icons.pdfsIcon],
    [epubsQueries, icons.epubsIcon],
    [tweetsQueries, icons.tweetsIcon],
    [videosQueries, icons.videosIcon],
  ] as const
  return Object.fromEntries(
    iconsByQuery.flatMap(([queries, icon]) => queries.map((query) => [query, icon])),
  ) as Record<DefaultCategoryQuery, Icon>
}

type MaybeTokens = FilterQueryToken[] | null | undefined

/** One condition, which selects what has just this value. */
const isOneValue = (tokens: FilterQueryToken[]): boolean =>
  tokens.length === 3 &&
  [TypeOperator.Fuzzy, TypeOperator.Exact].some((it) => it === tokens[1]!.value)

/** A query that is one condition on a feed. */
export const isFilteringBySingleFeed = ({
  filterTokens,
}: {
  filterTokens: FilterQueryToken[]
}): boolean =>
  isOneValue(filterTokens) &&
  ['rsssource', 'rss_source'].includes(filterTokens[0]!.value.toLowerCase())

export const isFilteringByFeedTrueAndSingleFeed = ({
  filterTokens,
}: {
  filterTokens: FilterQueryToken[]
}): boolean =>
  filterTokens.length === 7 &&
  getQueryFromTokens(filterTokens).startsWith('feed:true AND rssSource:')

export const isFilteringBySingleFeedOrByFeedTrueAndSingleFeed = ({
  filterTokens,
}: {
  filterTokens: MaybeTokens
}): boolean =>
  Boolean(filterTokens) &&
  (isFilteringBySingleFeed({ filterTokens: filterTokens! }) ||
    isFilteringByFeedTrueAndSingleFeed({ filterTokens: filterTokens! }))

/** Empty unless the query selects exactly one feed. */
export const getFeedIdFromTokens = (filterTokens: MaybeTokens): string =>
  isFilteringBySingleFeedOrByFeedTrueAndSingleFeed({ filterTokens })
    ? filterTokens!.at(-1)!.value
    : ''

export const getIsFilteringByOneTag = (tokens: MaybeTokens): boolean =>
  Boolean(tokens && isOneValue(tokens)) && tokens![0]!.value === 'tag'

export const getTagNameFromTokens = (tokens: MaybeTokens): string =>
  getIsFilteringByOneTag(tokens) ? tokens![2]!.value : ''

export const isRssFolder = (entry: object): entry is RssFolder => 'childrenRssItems' in entry

export const isRssPinnedItem = (entry: object): entry is RssPinnedItem =>
  'rssSourceId' in entry && typeof entry.rssSourceId === 'string'

export const getFeedItemQueryFromFeedId = (feedId: string): string => `rssSource:"${feedId}"`

/** How the query of a feed folder begins; each further feed follows after an OR. */
export const getFeedTrueAndFeedItemQueryFromFeedId = (feedId: string): string =>
  `feed:true AND ${getFeedItemQueryFromFeedId(feedId)}`
