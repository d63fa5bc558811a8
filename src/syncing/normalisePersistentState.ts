import { isPlainObject, memoize, pickBy } from 'lodash-es'
import { makeLogger } from '#/foundations/logger'
import type {
  FilteredView,
  PersistentState,
  RssFeed,
  RssFolder,
  RssFolderOrItem,
  RssPinnedItem,
} from '#/foundations/stateTypes'

const logger = makeLogger('stateSyncing')

/** Once each: every pull brings them again. */
const tellOfMalformed = memoize((what: string) => logger.warn(`Left out a malformed ${what}`))

const isText = (value: unknown): value is string => typeof value === 'string'

/** The server writes an empty list as an empty object. */
const asList = <T>(value: T[] | undefined): T[] => (Array.isArray(value) ? value : [])

const isView = ({ id, name, query }: FilteredView): boolean => [id, name, query].every(isText)

/** A new subscription has no name until the server has read the feed. */
const isFeed = ({ url, name }: RssFeed): boolean =>
  (isText(url) || isText(name)) && [url, name].every((text) => !text || isText(text))

/**
 * Leaves out what no screen could show. The state is the same on all devices, so one such record
 * would otherwise take them all down. Changes the state in place.
 */
export function normalisePersistentState<State extends PersistentState>(state: State): State {
  state.rssFoldersAndItems = asList(state.rssFoldersAndItems).flatMap(normaliseSidebarEntry)
  if (state.home) {
    state.home = { ...state.home, views: asList(state.home.views).filter(isText) }
  }
  if (state.filteredViews) {
    for (const view of Object.values(state.filteredViews)) {
      if (view?.sortRules) {
        view.sortRules = asList(view.sortRules).filter(isPlainObject)
      }
    }
    state.filteredViews = keepWellFormed(state.filteredViews, isView, 'view')
  }
  if (state.rssFeeds) {
    state.rssFeeds = keepWellFormed(state.rssFeeds, isFeed, 'feed')
  }
  return state
}

function keepWellFormed<T>(
  records: Record<string, T>,
  isWellFormed: (record: T) => boolean,
  kind: string,
): Record<string, T> {
  return pickBy(records, (record, id) => {
    const isKept = isPlainObject(record) && isWellFormed(record)
    if (!isKept) {
      tellOfMalformed(`${kind} (${id})`)
    }
    return isKept
  })
}

function normaliseSidebarEntry(entry: RssFolderOrItem): RssFolderOrItem[] {
  const { childrenRssItems, ...rest } = { ...entry } as RssFolder & RssPinnedItem
  if (isText(rest.id) && isText(rest.filteredViewId)) {
    const items = asList(childrenRssItems).flatMap(normaliseSidebarEntry)
    return [{ ...rest, childrenRssItems: items.filter((item) => 'rssSourceId' in item) }]
  }
  if (isText(rest.id) && isText(rest.rssSourceId)) {
    return [rest]
  }
  tellOfMalformed(`entry of the feed sidebar (${rest.id})`)
  return []
}
