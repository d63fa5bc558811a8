/*
 * Puts tags and feeds in the order chosen for their tables. Each function maps the sort keys it
 * supports to a getter for the value to compare, and a shared helper sorts by that getter or
 * leaves the items alone when there is none.
 */
import { orderBy } from 'lodash-es'
import { SortOrder } from '#/foundations/documents/documentEnums'
import type { GlobalTag } from '#/foundations/documents/documentTypes'
import { TableSortKey } from '#/foundations/screenEnums'
import type { RssFeedWithStats } from '#/store/lists/libraryHooks'

type GetValue<Item> = (item: Item) => string | number

/**
 * Lower case keeps capitals from sorting first: "art" comes before "Birds". A missing text counts
 * as empty.
 */
const toSortableText = (text: string | undefined) => text?.toLocaleLowerCase() ?? ''

/** What has no time stands last in either direction. */
const toSortableTime = (time: number | undefined, order: SortOrder) =>
  time || (order === SortOrder.Asc ? Number.POSITIVE_INFINITY : 0)

/** Items that are equal, or have nothing to compare, stay as they came. */
function orderByValue<Item>(
  items: Item[],
  order: SortOrder,
  getValue: GetValue<Item> | undefined,
): Item[] {
  // Without a getter the caller gets its own array back and not a copy, so the result must not be
  // changed in place.
  return getValue ? orderBy(items, getValue, order) : items
}

export function orderTags(tags: GlobalTag[], key: TableSortKey, order: SortOrder): GlobalTag[] {
  const values: Partial<Record<TableSortKey, GetValue<GlobalTag>>> = {
    [TableSortKey.Name]: ({ name }) => toSortableText(name),
    [TableSortKey.Documents]: ({ firstClassDocumentsCount }) => firstClassDocumentsCount,
    [TableSortKey.HighlightsCount]: ({ highlightsCount }) => highlightsCount,
    // The getter needs the order too: a missing time becomes infinity when ascending and 0 when
    // descending, and is last both ways.
    [TableSortKey.LastUpdated]: ({ lastAssignedAt }) => toSortableTime(lastAssignedAt, order),
  }
  return orderByValue(tags, order, values[key])
}

/** Until all feeds are counted, those sorted by their documents keep their places. */
export function orderFeeds(
  feeds: RssFeedWithStats[],
  key: TableSortKey,
  order: SortOrder,
  { hasFinishedCounts }: { hasFinishedCounts: boolean },
): RssFeedWithStats[] {
  const values: Partial<Record<TableSortKey, GetValue<RssFeedWithStats>>> = {
    [TableSortKey.Name]: ({ name }) => toSortableText(name),
    [TableSortKey.Description]: ({ description }) => toSortableText(description),
    [TableSortKey.Documents]: hasFinishedCounts ? ({ docsCount }) => docsCount ?? 0 : undefined,
    [TableSortKey.LastUpdated]: ({ last_updated }) => toSortableTime(last_updated, order),
  }
  // A key without an entry, such as Manual, gives undefined here and so keeps the given order.
  return orderByValue(feeds, order, values[key])
}
