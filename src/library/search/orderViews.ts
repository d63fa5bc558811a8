/*
 * Sorts views by a field of theirs or by their counts, and leaves them alone when there is nothing
 * to sort by.
 */
import { orderBy } from 'lodash-es'
import type { SortOrder } from '#/foundations/documents/documentEnums'
import { TableSortKey } from '#/foundations/screenEnums'
import type { FilteredView } from '#/foundations/stateTypes'
import { removeEmojiFromString } from '#/lists/row/removeEmojiFromString'

/** Without counts, views that are sorted by them keep the order given. */
export function orderViews(
  views: FilteredView[],
  key: TableSortKey,
  order: SortOrder,
  counts?: Record<string, number>,
): FilteredView[] {
  // This is the array passed in, not a copy, so callers must not change it.
  if (key === TableSortKey.Manual || (key === TableSortKey.Documents && !counts)) {
    return views
  }
  // A view without a count is sorted as 0.
  const getValue = (view: FilteredView) =>
    key === TableSortKey.Documents
      ? (counts?.[view.id] ?? 0)
      : toSortableText(view[key as keyof FilteredView])
  // The sort is stable: equal views keep the order given.
  return orderBy(views, getValue, order)
}

/**
 * Capitals would otherwise come first: "Zebra" before "foxes".
 */
const toSortableText = (value: unknown) =>
  typeof value === 'string' ? removeEmojiFromString({ input: value.toLocaleLowerCase() }) : value
