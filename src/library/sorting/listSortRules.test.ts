/*
 * Checks where a chosen sort rule ends up: in the rules of the list, in those of the saved view,
 * or in both, and whether an event is sent for it. Each test writes its starting rules into the
 * one shared library, sorts by title and compares what the state then holds.
 */
import { beforeAll, beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { SortKey, SortOrder } from '#/foundations/documents/documentEnums'
import type { FilteredView, SortRule } from '#/foundations/stateTypes'
import { updateFilteredOrRegularSortRule } from '#/library/sorting/listSortRules'
import { globalState } from '#/store/state/globalState'

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
})

const rule = (id: string, key: SortKey = SortKey.SavedAt): SortRule => ({
  id,
  key,
  order: SortOrder.Desc,
})
/**
 * Has id 5, so it replaces a rule in place only where a rule with that id is already held.
 */
const byTitle = rule('5', SortKey.Title)

/**
 * Both places are overwritten on each call, so rules from an earlier test do not linger. Without
 * `ofList` the inbox has no entry at all.
 */
function setRules({ ofList, ofView }: { ofList?: SortRule[]; ofView?: SortRule[] }) {
  const { client } = globalState.getState()
  globalState.setState({
    client: { ...client, listSortRules: ofList ? { inbox: ofList } : {} },
  })
  const view = { id: 'view', name: 'View', query: 'in:inbox', sortRules: ofView } as FilteredView
  library.setPersistentState({ filteredViews: { view } })
}
const getRules = () => {
  const { client, persistent } = globalState.getState()
  return {
    ofList: client.listSortRules['inbox'],
    ofView: persistent.filteredViews?.['view']?.sortRules,
  }
}
const sortByTitle = (target: { listId?: string; viewId?: string }) =>
  updateFilteredOrRegularSortRule({ updatedSortRule: byTitle, ...target })

beforeEach(() => {
  // The library is shared by all tests, so its events are emptied before each one; the exact
  // comparisons below rely on it.
  library.sentEvents.length = 0
})

// In the second case id 5 is found at position 1 and rule 4 stays. In the third it is not found,
// and the rule at position 0 gives way.
test.each([
  { name: 'a list without rules', before: undefined, after: [byTitle] },
  { name: 'the rule of the same id', before: [rule('4'), rule('5')], after: [rule('4'), byTitle] },
  { name: 'a default', before: [rule('1')], after: [byTitle] },
])('sorting a list sets $name, on this device only', async ({ before, after }) => {
  setRules({ ofList: before })
  await sortByTitle({ listId: 'inbox' })
  expect(getRules().ofList).toEqual(after)
  expect(library.sentEvents).toEqual([])
})

test('a saved view keeps the rule too, and syncs it', async () => {
  setRules({ ofView: [] })
  await sortByTitle({ listId: 'inbox', viewId: 'view' })
  expect(getRules()).toEqual({ ofList: [byTitle], ofView: [byTitle] })
  // One event although two places were updated: the list's own update is made without a user
  // event.
  expect(library.sentEvents.map(({ name }) => name)).toEqual(['sort-rule-updated'])
})

test('a view is sorted whose query was sorted under another view before', async () => {
  // The list holds id 4 and the view id 5. The new rule must replace the first although the ids
  // differ, or the list would go on being sorted by the old one.
  setRules({ ofList: [rule('4')], ofView: [rule('5')] })
  await sortByTitle({ listId: 'inbox', viewId: 'view' })
  expect(getRules()).toEqual({ ofList: [byTitle], ofView: [byTitle] })
})
