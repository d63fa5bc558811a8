/*
 * Checks the rules for tabs and buttons as tables of cases, without rendering anything. The first
 * two tables run route names through `isRouteOffered` and `getTabsOfView`, with a library that has
 * no feed location. The third turns the flags of `getFeedButtons` into a list of names.
 */
import { expect, test } from 'vitest'
import type { DocumentLocation, SplitByKey } from '#/foundations/documents/documentEnums'
import { getFeedButtons, getTabsOfView, isRouteOffered } from '#/lists/tabs/tabBarRules'
import { FilteredViewScreen } from '#/store/lists/sortRules'

const SCREENS = Object.values(FilteredViewScreen)
/**
 * As 'feed' is not among them, a split by location must yield two tabs, for later and archive.
 */
const WITHOUT_INBOX: DocumentLocation[] = ['later', 'archive']

// The columns are the title, the routes to filter, the split, whether it is the feed, and the
// routes that remain. Without a split, names are compared with plain locations, so none of a
// view's screens pass.
test.each<[string, string[], SplitByKey | undefined, boolean, string[]]>([
  ['the library', ['later', 'archive'], undefined, false, ['later', 'archive']],
  ['the feed', ['unseen', 'seen'], undefined, true, ['unseen', 'seen']],
  ['a view without a split', SCREENS, undefined, false, []],
  [
    'a view split by location',
    SCREENS,
    'triage_status',
    false,
    ['splitByDocumentLocationLater', 'splitByDocumentLocationArchive'],
  ],
  [
    'a view split by seen',
    SCREENS,
    'seen',
    false,
    ['splitBySeenStatusUnseen', 'splitBySeenStatusSeen'],
  ],
])('%s has its own tabs', (_name, routes, keyToSplitBy, isFeedView, tabs) => {
  const isOffered = (routeName: string) =>
    isRouteOffered({ routeName, keyToSplitBy, isFeedView, documentLocations: WITHOUT_INBOX })
  expect(routes.filter(isOffered)).toEqual(tabs)
})

// No view at all gives every screen, while a view without a split gives just `splitByNothing`.
test.each<[string, { splitBy?: SplitByKey } | undefined, string[]]>([
  ['a query that nobody has saved', undefined, SCREENS],
  ['a view without a split', {}, ['splitByNothing']],
  [
    'a view split by location',
    { splitBy: 'triage_status' },
    ['splitByDocumentLocationLater', 'splitByDocumentLocationArchive'],
  ],
])('%s can show %j', (_name, view, tabs) => {
  expect(getTabsOfView(view, WITHOUT_INBOX)).toEqual(tabs)
})

// The last row has `isOfFeeds` on and still expects no buttons, because the list is neither the
// feed nor split by seen.
test.each<[string, boolean, SplitByKey | undefined, boolean, string[]]>([
  ['unseen', true, undefined, false, ['canMarkAsSeen', 'canOpenDigest']],
  ['seen', true, undefined, false, ['canDeleteSeen']],
  ['splitBySeenStatusUnseen', false, 'seen', false, ['canMarkAsSeen']],
  ['splitBySeenStatusUnseen', false, 'seen', true, ['canMarkAsSeen', 'canOpenDigest']],
  ['later', false, undefined, true, []],
])('%s (feed %s, split by %s, of feeds %s): %j', (routeName, isFeedView, key, isOfFeeds, names) => {
  const buttons = getFeedButtons({ routeName, isFeedView, keyToSplitBy: key, isOfFeeds })
  // Keeps the names of the flags that are on, in the order in which `getFeedButtons` returns them,
  // so the expected names must follow that order.
  expect(Object.entries(buttons).flatMap(([name, isOn]) => (isOn ? name : []))).toEqual(names)
})
