import type { SortRule, StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { DEFAULT_SORT_RULE_ID } from '#/store/lists/sortRules'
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
      const rules = listSortRules[listId]
      // A list that still has the default takes any rule in its place.
      const isDefault = rules?.[0]?.id === DEFAULT_SORT_RULE_ID
      listSortRules[listId] = replaceRule(rules, sortRule, isDefault ? 0 : -1)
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

function replaceRule(
  rules: SortRule[] | undefined,
  rule: SortRule,
  indexIfMissing = -1,
): SortRule[] {
  if (!rules?.length) {
    return [rule]
  }
  const index = rules.findIndex(({ id }) => id === rule.id)
  const position = index === -1 ? indexIfMissing : index
  if (position === -1) {
    throw new Error('sort rule to update not found')
  }
  return rules.map((it, index) => (index === position ? rule : it))
}
