/*
 * Passes a state with a single member through the normaliser and compares that member alone with
 * what should be left of it. Each row gives the member's name, what is sent and what is kept.
 */
import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { normalisePersistentState } from '#/syncing/normalisePersistentState'

const view = { id: 'v', name: 'View', query: '' }
const pinned = { id: 'p', rssSourceId: 'f' }
const folder = { id: 'x', filteredViewId: 'v', childrenRssItems: [] }

// Of these views, `a` lacks id, name and query, `b` lacks only the query, and `c` is no object at
// all.
test.each<[string, unknown, unknown]>([
  [
    'filteredViews',
    { v: view, a: { splitBy: 'seen' }, b: { id: 'b', name: 'B' }, c: null },
    { v: view },
  ],
  ['filteredViews', { v: { ...view, sortRules: {} } }, { v: { ...view, sortRules: [] } }],
  [
    'rssFeeds',
    { f: { url: 'u' }, a: { description: 'd' }, b: { url: 'u', name: {} } },
    { f: { url: 'u' } },
  ],
  ['rssFoldersAndItems', {}, []],
  [
    'rssFoldersAndItems',
    [null, { id: 'a' }, { ...pinned, childrenRssItems: { 2: pinned } }],
    [pinned],
  ],
  ['rssFoldersAndItems', [{ ...folder, childrenRssItems: {} }], [folder]],
  ['rssFoldersAndItems', [{ ...folder, childrenRssItems: [null, folder] }], [folder]],
  ['home', { views: { 0: 'v' } }, { views: [] }],
  ['home', { views: [null, 'v'] }, { views: ['v'] }],
])('%s: %j', (name, sent, kept) => {
  // The other members are absent, yet `rssFoldersAndItems` comes back as an empty list, so the
  // whole state would not compare equal.
  const state = { [name]: sent } as unknown as PersistentState
  expect(normalisePersistentState(state)[name as keyof PersistentState]).toEqual(kept)
})
