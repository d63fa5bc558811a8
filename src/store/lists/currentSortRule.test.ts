/*
 * Checks which sort rule a list ends up with and which view name its defaults are looked up by.
 * One state, with a single rule stored under `list`, serves all the cases.
 */
import { expect, test } from 'vitest'
import { getCurrentSortRule, getSortActiveViewName } from '#/store/lists/currentSortRule'
import { getDefaultGlobalState } from '#/store/state/defaultState'

const own = { id: 'own', key: 'title', order: 'asc' } as const
const state = getDefaultGlobalState()
state.client.listSortRules = { list: [{ id: 'stored', key: 'author', order: 'asc' }] }

test.each([
  ['its own rule, also in the digest', { sortRules: [own], isDigestView: true }, own],
  ['the rule stored for it', { listId: 'list' }, { id: 'stored' }],
  ["its location's rule", { filterByDocumentLocation: 'archive' }, { id: '3' }],
  [
    "the inbox's rule where its location has none",
    { filterByDocumentLocation: 'shortlist' },
    { id: '1' },
  ],
  ['the rule of a given key', { sortRulesKey: 'filterView' }, { id: '5', key: 'saved_at' }],
  ['in the digest, the time of saving', { isDigestView: true }, { id: '1', key: 'saved_at' }],
] as const)('a list sorts by %s', (_name, params, rule) => {
  // Only the fields named in a case are compared. The spread turns the read-only list into the
  // mutable one that the parameter asks for.
  expect(
    getCurrentSortRule({
      ...params,
      sortRules: 'sortRules' in params ? [...params.sortRules] : [],
      state,
    }),
  ).toMatchObject(rule)
})

// `feed` is skipped among the locations, so alone it leads to `later`. A feed view ignores the
// list and prefixes the active location.
test.each([
  [{ documentLocations: ['feed', 'new', 'later'] }, 'new'],
  [{ documentLocations: ['feed'] }, 'later'],
  [{ documentLocations: [], isFeedView: true, activeDocumentLocation: 'seen' }, 'feed-seen'],
])('%j is the view %s', (params, name) => {
  expect(getSortActiveViewName(params)).toBe(name)
})
