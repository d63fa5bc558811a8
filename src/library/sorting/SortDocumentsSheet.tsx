/*
 * Connects the list on screen to the general sort sheet. The first sort rule of the list, or the
 * first default rule, supplies the current key and direction, and a choice is merged into that
 * rule and saved for the list and, if there is one, its saved view. A failure to save is logged
 * and shown as a toast.
 */
import { SortKey, SortOrder } from '#/foundations/documents/documentEnums'
import { makeLogger } from '#/foundations/logger'
import { SubMenu } from '#/foundations/screenEnums'
import type { SortRule } from '#/foundations/stateTypes'
import { useListOnScreen } from '#/library/listOnScreen'
import { updateFilteredOrRegularSortRule } from '#/library/sorting/listSortRules'
import { SortSheet } from '#/library/sorting/SortSheet'
import { useSortRules } from '#/store/lists/libraryHooks'
import {
  DEFAULT_SORT_RULES,
  SortKeyDisplayName,
  SortOrderDisplayName,
} from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'
import { createToast } from '#/store/toasts'

const logger = makeLogger('SortDocumentsSheet')

/**
 * A key without a display name yields an empty array, which `flatMap` drops, so it is never
 * offered.
 */
const KEYS = Object.values(SortKey).flatMap((value) => {
  const label = SortKeyDisplayName[value]
  return label ? { value, label } : []
})

/** Sorts the list on screen. */
export function SortDocumentsSheet() {
  const { view } = useListOnScreen()
  const listId = globalState((state) => state.listOnScreen?.listId)
  const [rule = DEFAULT_SORT_RULES[0]!] = useSortRules({ filteredView: view, listId })
  const orderNames = SortOrderDisplayName[rule.key]
  // `changes` holds either a key or an order. The rest of the rule is kept, including its id, by
  // which the saved rule is found and replaced.
  const change = async (changes: Partial<SortRule>) => {
    try {
      await updateFilteredOrRegularSortRule({
        updatedSortRule: { ...rule, ...changes },
        viewId: view?.id,
        listId,
      })
    } catch (error) {
      logger.error('Could not sort the list', { error })
      createToast({ content: 'The list could not be sorted', category: 'error' })
    }
  }
  return (
    <SortSheet
      sheet={SubMenu.SortList}
      title="Sort documents"
      scrollAllowance={200}
      keys={KEYS}
      currentKey={rule.key}
      orders={
        orderNames
          ? Object.values(SortOrder).map((value) => ({ value, label: orderNames[value] }))
          : []
      }
      currentOrder={rule.order}
      onChange={(changes) => void change(changes)}
    />
  )
}
