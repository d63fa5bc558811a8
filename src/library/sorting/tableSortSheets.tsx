/*
 * Provides the sort sheets of three tables from one component. A constant for each table names its
 * sheet, its keys and the two client settings that hold its choice; the component reads those
 * settings, shows them in the general sort sheet and writes a press back to one of them. The new
 * setting then comes back through the store and moves the mark.
 */
import { SortOrder } from '#/foundations/documents/documentEnums'
import { SubMenu, TableSortKey } from '#/foundations/screenEnums'
import { SortSheet } from '#/library/sorting/SortSheet'
import { TableSortKeyDisplayName, TableSortOrderDisplayName } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/**
 * All that differs between the tables. A new table needs its own pair of settings, or it would
 * share its order with another.
 */
interface SortedTable {
  sheet: SubMenu
  title: string
  keys: TableSortKey[]
  /**
   * Must name the same table as `orderSetting`; the types accept any combination of the two.
   */
  keySetting: 'sortViewsByKey' | 'sortFeedsByKey' | 'sortTagsByKey'
  orderSetting: 'sortViewsByOrder' | 'sortFeedsByOrder' | 'sortTagsByOrder'
  /**
   * Names the state update for a new key, as `orderEvent` does for a new direction. Neither
   * creates a user event.
   */
  keyEvent: string
  orderEvent: string
}

/** How the saved views, the feeds and the tags are sorted: each for itself, on this device. */
function TableSortSheet({
  table: { sheet, title, keys, keySetting, orderSetting, keyEvent, orderEvent },
}: {
  table: SortedTable
}) {
  const currentKey = globalState(({ client }) => client[keySetting])
  const currentOrder = globalState(({ client }) => client[orderSetting])
  // Missing for a key that has no direction, in which case no orders are passed and the sheet
  // leaves that group out.
  const orderNames = TableSortOrderDisplayName[currentKey]
  // Names are mostly read from A, numbers and times from the largest.
  const orders =
    currentKey === TableSortKey.Name
      ? [SortOrder.Asc, SortOrder.Desc]
      : [SortOrder.Desc, SortOrder.Asc]
  return (
    <SortSheet
      sheet={sheet}
      title={title}
      scrollAllowance={100}
      keys={keys.map((value) => ({ value, label: TableSortKeyDisplayName[value] ?? value }))}
      currentKey={currentKey}
      orders={orderNames ? orders.map((value) => ({ value, label: orderNames[value] })) : []}
      currentOrder={currentOrder}
      onChange={(change) =>
        void updateState(
          ({ client }) => {
            // A change holds one field, so this check picks the setting to write and leaves the
            // other as it was: a new key keeps the direction chosen before.
            if ('key' in change) {
              client[keySetting] = change.key
            } else {
              client[orderSetting] = change.order
            }
          },
          {
            eventName: 'key' in change ? keyEvent : orderEvent,
            userInteraction: 'unknown',
            shouldCreateUserEvent: false,
            isUndoable: false,
          },
        )
      }
    />
  )
}

/**
 * The only table here that offers Manual. The keys appear in the sheet in the order given.
 */
const VIEWS: SortedTable = {
  sheet: SubMenu.SortViews,
  title: 'Sort views',
  keys: [TableSortKey.Manual, TableSortKey.Name, TableSortKey.Documents],
  keySetting: 'sortViewsByKey',
  orderSetting: 'sortViewsByOrder',
  keyEvent: 'view-list-sort-key-updated',
  orderEvent: 'views-list-sort-order-updated',
}
const FEEDS: SortedTable = {
  sheet: SubMenu.SortFeeds,
  title: 'Sort feeds',
  keys: [TableSortKey.Name, TableSortKey.Documents, TableSortKey.LastUpdated],
  keySetting: 'sortFeedsByKey',
  orderSetting: 'sortFeedsByOrder',
  keyEvent: 'feed-sources-sort-key-updated',
  orderEvent: 'feed-sources-sort-order-updated',
}
const TAGS: SortedTable = {
  sheet: SubMenu.SortTags,
  title: 'Sort tags',
  keys: [TableSortKey.Name, TableSortKey.Documents, TableSortKey.LastUpdated],
  keySetting: 'sortTagsByKey',
  orderSetting: 'sortTagsByOrder',
  keyEvent: 'tags-list-sort-key-updated',
  orderEvent: 'tags-list-sort-order-updated',
}

export const SortViewsSheet = () => <TableSortSheet table={VIEWS} />
export const SortFeedsSheet = () => <TableSortSheet table={FEEDS} />
export const SortTagsSheet = () => <TableSortSheet table={TAGS} />
