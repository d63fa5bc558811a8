/*
 * Changes saved filtered views and supplies the lookup tables and checks that go with them. Each
 * change goes through a state update: a partial edit is laid over the stored view, while a new
 * order or a merge alters several views in a single update. That update returns a user event,
 * which is handed to the success toast so that its button can undo the whole change.
 */
import type { FilteredViewChanges } from '#/documents/filteredViews'
import { updateFilteredViews } from '#/documents/filteredViews'
import {
  removeFilteredViewFromState,
  saveFilteredViewToState,
} from '#/documents/persistentStateMutators'
import { toastSuccess } from '#/documents/toastSuccess'
import {
  articlesQueries,
  emailsQueries,
  epubsQueries,
  getFilterViewAbbreviationNameOrEmoji,
  isAllowedToDeleteFilteredView,
  isRssFolder,
  isRssPinnedItem,
  pdfsQueries,
  tweetsQueries,
  videosQueries,
} from '#/filters-compiler/viewConstants'
import { Category, DocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import type {
  RssFolder,
  RssPinnedItem,
  StateUpdateOptionsWithoutEventName,
} from '#/foundations/stateTypes'
import { getFirstEmojiFromString } from '#/foundations/text/emoji'
import type { SplitByValue } from '#/store/lists/sortRules'
import { SplitBySeenValues } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

type Options = StateUpdateOptionsWithoutEventName & { showToast?: boolean }

/**
 * For each way of splitting a list, the values it splits into. Locations serve as key, name and
 * query value alike; Feed and Deleted are left out.
 */
export const SplitByValues: Record<SplitByKey, Record<string, SplitByValue>> = {
  [SplitByKey.DocumentLocation]: Object.fromEntries(
    Object.values(DocumentLocation)
      .filter(
        (location) => location !== DocumentLocation.Feed && location !== DocumentLocation.Deleted,
      )
      .map((location) => [location, { name: location, queryParamValue: location }]),
  ),
  [SplitByKey.Seen]: SplitBySeenValues,
}

export const shortListName = 'Shortlist'

export const categoryQueryMap = {
  [Category.Article]: articlesQueries,
  [Category.EPUB]: epubsQueries,
  [Category.Email]: emailsQueries,
  [Category.PDF]: pdfsQueries,
  [Category.Tweet]: tweetsQueries,
  [Category.Video]: videosQueries,
} as const

/**
 * The same check under a second name, so a view can be sorted exactly when it can be deleted.
 */
export const isAllowedToSortFilteredView = isAllowedToDeleteFilteredView

/** Two letters; nothing for a name that shows its emoji instead. */
export const getFilterViewAbbreviationName = (name: string): string =>
  getFirstEmojiFromString(name) ? '' : getFilterViewAbbreviationNameOrEmoji(name)

export const isRssFolderOrItem = (entry: object): entry is RssFolder | RssPinnedItem =>
  isRssFolder(entry) || isRssPinnedItem(entry)

/** Does not wait for the write. */
export function updatePartialFilteredView(
  partialView: FilteredViewChanges,
  options: Options,
): void {
  // The stored view is read at the time of the call. With an unknown id it is undefined, which
  // spreads to nothing, and the partial view goes on alone.
  const view = globalState.getState().persistent.filteredViews?.[partialView.id]
  // The partial view is spread last so that its fields win over the stored ones.
  void updateFilteredViews([{ ...view, ...partialView }], options)
}

export async function updateFilteredViewsOrder(
  views: { id: string; order: number }[],
  { showToast = false, ...options }: Options,
): Promise<void> {
  // One update for all the views, so that a single undo restores the whole order. showToast has
  // been taken out of the options beforehand and is not passed on.
  const { userEvent } = await updateState(
    ({ persistent }) => {
      for (const { id, order } of views) {
        const view = persistent.filteredViews?.[id]
        // An id without a stored view is skipped, and the others still get their order.
        if (view) {
          view.order = order
        }
      }
    },
    { ...options, eventName: 'filtered-view-updated' },
  )
  if (showToast) {
    toastSuccess('Filtered view order updated', userEvent)
  }
}

export async function mergeFilteredViews({
  viewIds,
  viewName,
  options,
}: {
  viewIds: string[]
  viewName: string
  options: StateUpdateOptionsWithoutEventName
}): Promise<void> {
  // Removing the old views and saving the merged one share an update, so undo brings them back
  // together.
  const { userEvent } = await updateState(
    (state) => {
      const queries: string[] = []
      for (const viewId of viewIds) {
        const view = state.persistent.filteredViews?.[viewId]
        if (view) {
          // The brackets keep each query whole once they are joined: "tag:news" and "tag:old"
          // become "(tag:news) OR (tag:old)", in the order of viewIds.
          queries.push(`(${view.query})`)
          removeFilteredViewFromState(state, viewId)
        }
      }
      saveFilteredViewToState(state, {
        name: viewName,
        description: '',
        query: queries.join(' OR '),
      })
    },
    { ...options, eventName: 'filtered-views-merged' },
  )
  toastSuccess('Views merged', userEvent)
}
