/*
 * Changes saved views in a test library and reads them back from the global state. Each test
 * starts with one stored view, "News", whose id is kept in a shared variable. Undo is tried by
 * pressing the button of the latest toast, which has to bring back the earlier order or the
 * separate views.
 */
import { beforeEach, expect, test } from 'vitest'
import { saveFilteredView } from '#/documents/filteredViews'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  getFilterViewAbbreviationName,
  mergeFilteredViews,
  updateFilteredViewsOrder,
  updatePartialFilteredView,
} from '#/other-clients/views'
import { sortViews } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'

const tap = { userInteraction: 'tap' }
/**
 * A function, so that each call reads the state as it is by then.
 */
const views = () => globalState.getState().persistent.filteredViews!

let library: TestLibrary
let id: string
beforeEach(async () => {
  library = await startTestLibrary()
  const view = { name: 'News', query: 'tag:news' }
  id = await saveFilteredView(view, '', { ...tap, showToast: false })
})

test('saved views change in part, each change on top of the one before', async () => {
  const folderView = { id: 'folder-view', name: 'F', query: '', rssFolderId: 'folder' }
  library.setPersistentState({ filteredViews: { ...views(), 'folder-view': folderView } })
  updatePartialFilteredView({ id, name: 'New' }, tap)
  // Spreads the stored view under the icon, so the name "New" survives only if the call before has
  // already reached the state.
  updatePartialFilteredView({ id, icon: '*' }, tap)
  updatePartialFilteredView({ id: 'folder-view', query: '' }, tap)
  // An unknown id must not create a view.
  updatePartialFilteredView({ id: 'missing', name: 'X' }, tap)
  expect(views()).toEqual({
    [id]: expect.objectContaining({ name: 'New', icon: '*', query: 'tag:news' }),
    'folder-view': folderView,
  })
})

test('saved views get a new order, which one undo takes back', async () => {
  const other = await saveFilteredView({ name: 'Old', query: 'tag:old', order: 1 }, '', tap)
  // Gives the other view 0, the missing one 1 and the first view 2.
  const places = [other, 'missing', id].map((it, order) => ({ id: it, order }))
  const idsInOrder = () =>
    Object.values(views())
      .sort(sortViews)
      .map((view) => view.id)
  // Passed in reverse to show that the order numbers count and not the places in the array.
  await updateFilteredViewsOrder(places.toReversed(), tap)
  expect(idsInOrder()).toEqual([other, id])
  // Moves just one view, from 0 to 3 and so behind the one at 2; the undo puts it back in front.
  await updateFilteredViewsOrder([{ id: other, order: 3 }], { ...tap, showToast: true })
  expect([idsInOrder(), library.toasts.at(-1)]).toEqual([
    [id, other],
    'Filtered view order updated',
  ])
  await library.pressToastButton()
  expect(idsInOrder()).toEqual([other, id])
})

test('saved views merge into one, which undo parts again', async () => {
  const other = await saveFilteredView({ name: 'Old', query: 'tag:old' }, '', tap)
  // The unknown id in the middle leaves no gap in the joined query.
  await mergeFilteredViews({ viewIds: [id, 'missing', other], viewName: 'Both', options: tap })
  expect(Object.values(views())).toMatchObject([{ name: 'Both', query: '(tag:news) OR (tag:old)' }])
  await library.pressToastButton()
  expect(Object.keys(views()).sort()).toEqual([id, other].sort())
})

// One word gives its first two letters as written, several words give capital initials, and a name
// with an emoji gives nothing.
test.each([
  ['Reading', 'Re'],
  ['my list', 'ML'],
  ['x', 'X'],
  ['To read 📚 soon', ''],
  ['2024 plans', '2P'],
  ['', 'NN'],
])('the letters of "%s" are "%s"', (name, letters) => {
  expect(getFilterViewAbbreviationName(name)).toBe(letters)
})
