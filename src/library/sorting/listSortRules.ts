import type { SortRule, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'

/** How a list is sorted: kept on the device, and for a saved view also in the view. */
export async function updateFilteredOrRegularSortRule({
  updatedSortRule,
  viewId,
  listId,
}: {
  updatedSortRule: SortRule
  viewId?: string
  listId?: string
}): Promise<void> {
  if (listId) {
    await createOrUpdateListSortRule(listId, updatedSortRule)
  }
  if (viewId) {
    await updateFilteredViewSortRule({
      id: viewId,
      updatedSortRule,
      options: { userInteraction: 'click' },
    })
  }
}

export async function createOrUpdateListSortRule(
  listId: string,
  sortRule: SortRule,
): Promise<void> {
  await updateState(
    ({ client: { listSortRules } }) => {
      listSortRules[listId] = replaceRule(listSortRules[listId], sortRule)
    },
    {
      eventName: 'create-or-update-list-sort-rule',
      userInteraction: null,
      shouldCreateUserEvent: false,
    },
  )
}

export async function updateFilteredViewSortRule({
  id,
  updatedSortRule,
  options,
}: {
  id: string
  updatedSortRule: SortRule
  options: StateUpdateOptionsWithoutEventName
}): Promise<void> {
  await updateState(
    ({ persistent }) => {
      const view = persistent.filteredViews?.[id]
      if (view) {
        view.sortRules = replaceRule(view.sortRules, updatedSortRule)
      }
    },
    { ...options, eventName: 'sort-rule-updated' },
  )
}

/** A rule with an unknown id takes the first place: views with one query share their list's rules. */
function replaceRule(rules: SortRule[] | undefined, rule: SortRule): SortRule[] {
  if (!rules?.length) {
    return [rule]
  }
  const position = Math.max(
    rules.findIndex(({ id }) => id === rule.id),
    0,
  )
  return rules.map((it, index) => (index === position ? rule : it))
}
