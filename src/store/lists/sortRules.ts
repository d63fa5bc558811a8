/*
 * Holds the fixed vocabulary of document lists: the ids they are stored under, the sort rules they
 * start with, the labels of sort keys and orders, and the tabs into which a view can be split. The
 * starting rules are keyed with getListId, so a lookup finds them only if it builds its id from
 * the same fields. The tab groups at the end are derived from the route names.
 */
import {
  DocumentLocation,
  FeedDocumentLocation,
  SortKey,
  SortOrder,
  SplitByKey,
} from '#/foundations/documents/documentEnums'
import { TableSortKey } from '#/foundations/screenEnums'
import type { SortRule } from '#/foundations/stateTypes'

/**
 * What tells one list from another. Two lists that agree in all six fields share one id and
 * therefore their stored sort rules.
 */
export interface ListIdentity {
  categoryToFilterAndSortWith?: string | null
  filterByDocumentLocation?: string | null
  filterByFeedDocumentLocation?: string | null
  /** A parsed query; only its text counts. */
  filter?: { query: string } | null
  splitByKey?: string | null
  splitByValue?: string | null
}

/** Names one document list. Stored as a key on devices: the text must not change. */
export function getListId({
  categoryToFilterAndSortWith,
  filterByDocumentLocation,
  filterByFeedDocumentLocation,
  filter,
  splitByKey,
  splitByValue,
}: ListIdentity): string {
  // A field left out is written as the word undefined, and null as null, so the two give different
  // ids. With only filterByDocumentLocation 'new', the text starts with
  // 'category:undefined-documentLocation:new-feedDocumentLocation:undefined'.
  return [
    `category:${categoryToFilterAndSortWith}`,
    `documentLocation:${filterByDocumentLocation}`,
    `feedDocumentLocation:${filterByFeedDocumentLocation}`,
    `filter:${filter?.query}`,
    `splitByKey:${splitByKey}`,
    `splitByValue:${splitByValue}`,
  ].join('-')
}

export const DEFAULT_SORT_RULE_ID = '1'

/**
 * One array shared by all lists that fall back on it, so it must not be changed in place.
 */
export const DEFAULT_SORT_RULES: SortRule[] = [
  { id: DEFAULT_SORT_RULE_ID, key: SortKey.LastStatusUpdate, order: SortOrder.Desc },
]

/** For lists without rules of their own, by location; a new saved view starts from `filterView`. */
export const DEFAULT_DOCUMENT_SORT_RULES = {
  new: [{ id: '1', key: SortKey.LastStatusUpdate, order: SortOrder.Desc }],
  later: [{ id: '2', key: SortKey.LastStatusUpdate, order: SortOrder.Desc }],
  archive: [{ id: '3', key: SortKey.LastStatusUpdate, order: SortOrder.Desc }],
  filterView: [{ id: '5', key: SortKey.SavedAt, order: SortOrder.Desc }],
} satisfies Record<string, SortRule[]>

/** The sort rules that a device starts with, by list id. */
export const DEFAULT_DOCUMENT_LIST_SORT_RULES_STATE: Record<string, SortRule[]> = {
  ...Object.fromEntries(
    Object.values(DocumentLocation).map((location, index) => [
      getListId({ filterByDocumentLocation: location }),
      [{ id: String(index + 1), key: SortKey.LastStatusUpdate, order: SortOrder.Desc }],
    ]),
  ),
  [getListId({
    filterByDocumentLocation: DocumentLocation.Feed,
    filterByFeedDocumentLocation: FeedDocumentLocation.Seen,
  })]: [{ id: '6', key: SortKey.SavedAt, order: SortOrder.Desc }],
  [getListId({
    filterByDocumentLocation: DocumentLocation.Feed,
    filterByFeedDocumentLocation: FeedDocumentLocation.New,
  })]: [{ id: '7', key: SortKey.SavedAt, order: SortOrder.Desc }],
}

/**
 * The record is partial: a sort key without an entry has no label, and whoever reads it must
 * expect undefined.
 */
export const SortKeyDisplayName: Partial<Record<SortKey, string>> = {
  [SortKey.LastStatusUpdate]: 'Date moved',
  [SortKey.SavedAt]: 'Date saved',
  [SortKey.ReadingProgress]: 'Progress',
  [SortKey.Title]: 'Title',
  [SortKey.Author]: 'Author',
  [SortKey.Category]: 'Category',
  [SortKey.LastOpenedAt]: 'Date last opened',
  [SortKey.WordCount]: 'Length',
  [SortKey.Published]: 'Date published',
  [SortKey.Random]: 'Random',
}

/**
 * Both directions of one kind of sorting. The arrow runs from the top of the list to its end, so
 * 'desc' on a date puts the most recent first.
 */
type SortOrderNames = Record<SortOrder, string>
const DATE_ORDER: SortOrderNames = { asc: 'Old → Recent', desc: 'Recent → Old' }
const TEXT_ORDER: SortOrderNames = { asc: 'A → Z', desc: 'Z → A' }
const NUMBER_ORDER: SortOrderNames = { asc: '0 → 100', desc: '100 → 0' }

/**
 * Random has a name above but no entry here, as a random order has no direction to name.
 */
export const SortOrderDisplayName: Partial<Record<SortKey, SortOrderNames>> = {
  [SortKey.LastStatusUpdate]: DATE_ORDER,
  [SortKey.SavedAt]: DATE_ORDER,
  [SortKey.LastOpenedAt]: DATE_ORDER,
  [SortKey.Published]: DATE_ORDER,
  [SortKey.Title]: TEXT_ORDER,
  [SortKey.Author]: TEXT_ORDER,
  [SortKey.Category]: TEXT_ORDER,
  [SortKey.ReadingProgress]: NUMBER_ORDER,
  [SortKey.WordCount]: NUMBER_ORDER,
}

export const TableSortKeyDisplayName: Partial<Record<TableSortKey, string>> = {
  [TableSortKey.Name]: 'Name',
  [TableSortKey.Documents]: 'Document count',
  [TableSortKey.LastUpdated]: 'Last updated',
  [TableSortKey.Manual]: 'Manual order (from web)',
}

/**
 * The manual order is missing here, since it has no ascending or descending form.
 */
export const TableSortOrderDisplayName: Partial<Record<TableSortKey, SortOrderNames>> = {
  [TableSortKey.Name]: TEXT_ORDER,
  [TableSortKey.Documents]: NUMBER_ORDER,
  [TableSortKey.LastUpdated]: DATE_ORDER,
}

/**
 * Unlike the partial records above, this one must be complete: a new key to split by fails the
 * type check until it has a name.
 */
export const SplitByKeyDisplayName: Record<SplitByKey, string> = {
  [SplitByKey.DocumentLocation]: 'Location',
  [SplitByKey.Seen]: 'Seen',
}

export interface SplitByValue {
  name: string
  queryParamValue: string
}

/**
 * The parameter answers whether a document was seen, as text: 'false' stands for unseen. The
 * satisfies check keeps the exact keys known to the type system.
 */
export const SplitBySeenValues = {
  unseen: { name: 'unseen', queryParamValue: 'false' },
  seen: { name: 'seen', queryParamValue: 'true' },
} satisfies Record<string, SplitByValue>

/** Route names of the tabs of a saved view or a query page. */
export const FilteredViewScreen = {
  SplitByNothing: 'splitByNothing',
  SplitByDocumentLocationNew: 'splitByDocumentLocationNew',
  SplitByDocumentLocationLater: 'splitByDocumentLocationLater',
  SplitByDocumentLocationShortlist: 'splitByDocumentLocationShortlist',
  SplitByDocumentLocationArchive: 'splitByDocumentLocationArchive',
  SplitBySeenStatusUnseen: 'splitBySeenStatusUnseen',
  SplitBySeenStatusSeen: 'splitBySeenStatusSeen',
} as const
/**
 * The union of the route names. It shares its name with the object, so one import serves as both
 * value and type.
 */
export type FilteredViewScreen = (typeof FilteredViewScreen)[keyof typeof FilteredViewScreen]

/**
 * Translates a tab into the location that it shows. The unseen tab maps to the feed location New,
 * and SplitByNothing has no entry because it isn't limited to one.
 */
export const SplitByScreenSplitByValue: Partial<
  Record<FilteredViewScreen, DocumentLocation | FeedDocumentLocation>
> = {
  [FilteredViewScreen.SplitByDocumentLocationNew]: DocumentLocation.New,
  [FilteredViewScreen.SplitByDocumentLocationLater]: DocumentLocation.Later,
  [FilteredViewScreen.SplitByDocumentLocationShortlist]: DocumentLocation.Shortlist,
  [FilteredViewScreen.SplitByDocumentLocationArchive]: DocumentLocation.Archive,
  [FilteredViewScreen.SplitBySeenStatusUnseen]: FeedDocumentLocation.New,
  [FilteredViewScreen.SplitBySeenStatusSeen]: FeedDocumentLocation.Seen,
}

/**
 * Chosen by the start of the route name, so a new tab joins its group through its name alone, and
 * renaming one can take it out. SplitByNothing matches neither group.
 */
export const splitBySeenScreens = Object.values(FilteredViewScreen).filter((screen) =>
  screen.startsWith('splitBySeen'),
)
export const splitByDocumentLocationScreens = Object.values(FilteredViewScreen).filter((screen) =>
  screen.startsWith('splitByDocumentLocation'),
)
