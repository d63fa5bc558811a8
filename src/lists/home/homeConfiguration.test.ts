/*
 * Checks the stored order of views on Home through real state updates, including which calls send
 * an event, and then the pure functions that turn a place on screen into a stored one.
 */
import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  addViewToHome,
  getStoredIndex,
  removeViewFromHome,
  reorder,
  reorderViewInHome,
} from '#/lists/home/homeConfiguration'
import { globalState } from '#/store/state/globalState'

const BY_TAP = { userInteraction: 'tap' }
/**
 * Undefined until a first view has been added.
 */
const getViews = () => globalState.getState().persistent.home?.views

let library: TestLibrary
// A new library per test, so that stored views and sent events don't carry over.
beforeEach(async () => {
  library = await startTestLibrary()
})

test('views are put on Home, changed in order and taken off, each a change of its own', async () => {
  // With nothing stored, both calls return quietly and send no event.
  await reorderViewInHome({ id: 'a', newIndex: 0 }, BY_TAP)
  await removeViewFromHome({ id: 'a', ...BY_TAP })
  expect(library.sentEvents).toEqual([])

  await addViewToHome({ id: 'a', index: 'append' }, BY_TAP)
  await addViewToHome({ id: 'b', index: 0 }, BY_TAP)
  // Already there, so it neither moves to the front nor sends an event.
  await addViewToHome({ id: 'a', index: 0 }, BY_TAP)
  expect(getViews()).toEqual(['b', 'a'])

  await reorderViewInHome({ id: 'b', newIndex: 1 }, BY_TAP)
  expect(getViews()).toEqual(['a', 'b'])
  // Unlike the first call, this one throws, because a list exists now and lacks the id.
  await expect(reorderViewInHome({ id: 'c', newIndex: 0 }, BY_TAP)).rejects.toThrow(
    "That view isn't in home",
  )
  await removeViewFromHome({ id: 'a', ...BY_TAP })
  expect(getViews()).toEqual(['b'])
  // The third is the reordering, which goes by the same name as a removal.
  expect(library.sentEvents.map(({ name }) => name)).toEqual([
    'view-added-to-home',
    'view-added-to-home',
    'view-removed-from-home',
    'view-removed-from-home',
  ])
})

test('a row lands where it was dropped, also when an id without a view stands between', () => {
  const stored = ['a', 'gone', 'b', 'c']
  const shown = [{ id: 'a' }, { id: 'b' }, { id: 'c' }]
  const drop = (id: string, shownIndex: number) =>
    reorder(stored, stored.indexOf(id), getStoredIndex(shownIndex, shown, stored))
  // Shown place 1 belongs to 'b', stored at 2. Without 'a' the list is gone, b, c, and 'a' goes in
  // at 2.
  expect(drop('a', 1)).toEqual(['gone', 'b', 'a', 'c'])
  expect(drop('c', 0)).toEqual(['c', 'a', 'gone', 'b'])
})
