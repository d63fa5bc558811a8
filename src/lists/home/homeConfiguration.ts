/*
 * Keeps the ordered ids of the views on Home in the persistent state, and gives components the
 * views that belong to them. Changes first look at the current ids, so that a call with nothing to
 * change sends no update, and then go through updateState with an event name. The hooks read the
 * same ids and join them with the saved views.
 */
import { useMemo } from 'react'
import { notEmpty } from '#/foundations/documents/documentPredicates'
import type { FilteredView, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { useFilteredViews, useFilteredViewsArray } from '#/store/lists/filteredViewHooks'
import { globalState } from '#/store/state/globalState'
import { updateState } from '#/store/state/updateState'

/** Which saved views Home shows, in which order. Synced with the account. */

type Options = Pick<StateUpdateOptionsWithoutEventName, 'userInteraction'>

/**
 * One shared array, as a new one on each read would look like a change to the store and to the
 * memos below.
 */
const NO_IDS: string[] = []

const getViewIds = (): string[] | undefined => globalState.getState().persistent.home?.views

export async function addViewToHome(
  { id, index }: { id: string; index: 'append' | number },
  { userInteraction }: Options,
): Promise<void> {
  // A view stands on Home once at most; adding it again doesn't move it.
  if (getViewIds()?.includes(id)) {
    return
  }
  await updateState(
    ({ persistent }) => {
      // Created by the first view that is added.
      persistent.home ??= { views: [] }
      const { views } = persistent.home
      views.splice(index === 'append' ? views.length : index, 0, id)
    },
    { eventName: 'view-added-to-home', userInteraction },
  )
}

export async function removeViewFromHome({
  id,
  userInteraction,
}: { id: string } & Options): Promise<void> {
  if (!getViewIds()?.includes(id)) {
    return
  }
  await updateState(
    ({ persistent }) => {
      const views = persistent.home?.views
      if (!views) {
        throw new Error('No views in state to update')
      }
      const index = views.indexOf(id)
      // Without this check, splice would take -1 as the last place and remove another view.
      if (index === -1) {
        throw new Error("Can't find that ID in home views")
      }
      views.splice(index, 1)
    },
    { eventName: 'view-removed-from-home', userInteraction },
  )
}

export async function reorderViewInHome(
  { id, newIndex }: { id: string; newIndex: number },
  { userInteraction }: Options,
): Promise<void> {
  const ids = getViewIds()
  // No list at all is passed over quietly, while an id missing from an existing list is an error.
  if (!ids) {
    return
  }
  const index = ids.indexOf(id)
  if (index === -1) {
    throw new Error("That view isn't in home")
  }
  await updateState(
    ({ persistent }) => {
      if (!persistent.home?.views) {
        throw new Error('No views in state to update')
      }
      persistent.home.views = reorder(persistent.home.views, index, newIndex)
    },
    // The server knows the change by this name.
    { eventName: 'view-removed-from-home', userInteraction },
  )
}

/**
 * Leaves the given list as it is. `to` counts in the list after the item was taken out: a, b, c
 * from 0 to 2 gives b, c, a. `from` must be a valid index, as the item is put back unchecked.
 */
export function reorder<T>(items: readonly T[], from: number, to: number): T[] {
  const reordered = [...items]
  const [item] = reordered.splice(from, 1)
  reordered.splice(to, 0, item!)
  return reordered
}

/** Ids without a view are not shown, but count in the stored list. */
export const getStoredIndex = (
  shownIndex: number,
  shownViews: readonly Pick<FilteredView, 'id'>[],
  storedIds: readonly string[],
): number => storedIds.indexOf(shownViews[shownIndex]!.id)

const useViewIds = (): string[] => globalState(({ persistent }) => persistent.home?.views ?? NO_IDS)

export function useFilteredViewsInHome(): FilteredView[] {
  const ids = useViewIds()
  const views = useFilteredViews()
  // The order comes from the ids. An id whose view isn't found is left out, so places here can
  // differ from the stored ones; getStoredIndex translates them.
  return useMemo(() => ids.map((id) => views[id]).filter(notEmpty), [ids, views])
}

export function useFilteredViewsNotInHome(): FilteredView[] {
  const ids = useViewIds()
  const views = useFilteredViewsArray()
  // Keeps the order of the saved views, as there is no Home order for these.
  return useMemo(() => views.filter(({ id }) => !ids.includes(id)), [ids, views])
}
