/*
 * Plays out two devices that change the sidebar or the Home rows at the same time. Short strings
 * become states; the difference between two of them is fitted to a third, the server's, and
 * applied there. The result is compared with a state built from a string in the same way, so
 * folders, feeds and queries must all agree.
 */
import { applyPatch, deepClone, type Operation } from 'fast-json-patch'
import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { diffPersistentState } from '#/store/state/persistentDiff'
import { findListChange, fitToState } from '#/syncing/lists/listChanges'

/** "X:ab Y: c" is the folder X with the feeds a and b, the empty folder Y, and the pinned feed c. */
function makeState(sidebar: string, homeRows = ''): PersistentState {
  // A pinned feed has no colon, so its `feeds` is undefined, while an empty folder gets an empty
  // string. The checks for undefined below tell the two apart.
  const entries = sidebar.split(' ').flatMap((entry) => (entry ? [entry.split(':')] : []))
  // The id follows from the feed, so two devices that pin the same feed make equal items.
  const makeItem = (rssSourceId: string) => ({ id: `item ${rssSourceId}`, rssSourceId })
  const makeView = (id: string, feeds = '') => {
    // Feeds "ab" give `feed:true AND rssSource:"a" OR rssSource:"b"`. This has to match what
    // `fitToState` writes for a folder, or the comparison of whole states fails.
    const terms = [...feeds].map((feed) => `rssSource:"${feed}"`).join(' OR ')
    return [id, { id, name: id, query: terms && `feed:true AND ${terms}` }]
  }
  return {
    filteredViews: Object.fromEntries(
      entries.flatMap(([id, feeds]) => (feeds === undefined ? [] : [makeView(id!, feeds)])),
    ),
    rssFeeds: Object.fromEntries([...'abc'].map((id) => [id, { url: id }])),
    rssFoldersAndItems: entries.map(([id, feeds]) =>
      feeds === undefined
        ? makeItem(id!)
        : { id, filteredViewId: id, childrenRssItems: [...feeds].map(makeItem) },
    ),
    home: { views: [...homeRows] },
  } as PersistentState
}

/** What the server holds after the change; sent a second time it must change nothing. */
function send(before: PersistentState, after: PersistentState, server: PersistentState) {
  const forward = diffPersistentState(before, after)
  const change = findListChange({ forward, reverse: [], states: { before, after } })
  const patch = fitToState(forward, change, server) as Operation[]
  // Validation is on, so an operation that doesn't fit throws. The clone keeps `server` as it was.
  const result = applyPatch(deepClone(server), patch, true).newDocument
  expect(fitToState([], change, result)).toEqual([])
  return result
}

// The columns are the list before, after, on the server, and expected. For one folder, a becomes
// ab here while the server has ac: c stays, b goes behind it, and the query is made anew for a, c
// and b. In the first case the server lacks view X, so neither the folder nor its query comes
// back.
test.each([
  ['a feed goes into a folder that is gone', 'X:a c', 'X:ab c', 'c', 'c'],
  ['a feed goes into a folder that has moved', 'X:', 'X:a', 'Y: X:', 'Y: X:a'],
  ['each makes a folder', 'c', 'c X:', 'c Y:', 'c Y: X:'],
  ['each deletes a folder', 'X: Y:a Z:b', 'X: Z:b', 'Y:a Z:b', 'Z:b'],
  ['each adds a feed to one folder', 'X:a', 'X:ab', 'X:ac', 'X:acb'],
  ['each takes a feed out of one folder', 'X:abc', 'X:bc', 'X:ac', 'X:c'],
  ['both pin the same feed', '', 'a', 'a', 'a'],
])('%s', (_, before, after, server, expected) => {
  expect(send(makeState(before), makeState(after), makeState(server))).toEqual(makeState(expected))
})

// In the last case the server has lost B and gained D. C moves ahead of A as it did here, B stays
// out and D is kept.
test.each([
  ['a row is removed', 'ABC', 'AC', 'BC', 'C'],
  ['a row is put in between', 'AB', 'ACB', 'DAB', 'DACB'],
  ['rows change places', 'ABC', 'CAB', 'ADC', 'CDA'],
])('on Home %s', (_, before, after, server, expected) => {
  const result = send(makeState('', before), makeState('', after), makeState('', server))
  expect(result.home.views.join('')).toBe(expected)
})

test('a view takes along the Home row that another device gave it', () => {
  // The change itself touches no Home row. Row X goes because X was among the views before and is
  // no longer there.
  expect(send(makeState('X:'), makeState(''), makeState('X:', 'X'))).toEqual(makeState(''))
})

test('a folder that has changed since keeps the query that goes with it', () => {
  const [before, after] = [makeState('X:a'), makeState('X:ab')]
  const forward = diffPersistentState(before, after)
  const change = findListChange({ forward, reverse: [], states: { before, after } })
  // Fitted to a folder that still holds only a, while the server's already holds a and c, so the
  // test of the sidebar in this patch fails there.
  const patch = fitToState(forward, change, before) as Operation[]
  const server = makeState('X:ac')
  // The server leaves off at a test that fails.
  const applied = patch.slice(
    0,
    patch.findIndex(({ op }) => op === 'test'),
  )
  // If the query came ahead of the tests, it would be written although the list is refused, and
  // would name a and b for a folder that holds a and c.
  expect(applyPatch(deepClone(server), applied).newDocument).toEqual(server)
})
