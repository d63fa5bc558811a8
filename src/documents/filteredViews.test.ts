import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  addBundle,
  removeFilteredView,
  removeFilteredViews,
  saveFilteredView,
  updateFilteredViews,
} from '#/documents/filteredViews'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import {
  mergeFilteredViews,
  updateFilteredViewsOrder,
  updatePartialFilteredView,
} from '#/other-clients/views'
import { sortViews } from '#/store/lists/libraryHooks'
import { globalState } from '#/store/state/globalState'

vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

const tap = { userInteraction: 'tap' }
const views = () => globalState.getState().persistent.filteredViews!
const bundleJobs = () =>
  Object.values(globalState.getState().persistent.jobs ?? {}).map((job) => job.arguments)

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

describe('saved views', () => {
  let id: string
  beforeEach(async () => {
    id = await saveFilteredView({ name: 'News', query: 'tag:news' }, '', {
      ...tap,
      showToast: false,
    })
  })

  test('take over the fields that an update carries, and lose an empty split', async () => {
    await updateFilteredViews([{ id, splitBy: 'seen', created: 1 }], tap)
    expect(views()[id]).toMatchObject({ name: 'News', splitBy: 'seen' })
    expect(views()[id]?.created).toBeGreaterThan(1)
    await updateFilteredViews([{ id, splitBy: undefined }], tap)
    expect(views()[id]).not.toHaveProperty('splitBy')
  })

  test('go when they are left without a query, unless a folder owns them', async () => {
    await updateFilteredViews([{ id, query: '', rssFolderId: 'folder' }], tap)
    expect(views()).toHaveProperty(id)
    await updateFilteredViews([{ id, query: '' }], tap)
    expect(views()).toEqual({})
  })

  test('keep their public copy in step, only where it shows the change', async () => {
    await updateFilteredViews([{ id, sharedAsBundle: true }], tap)
    await updateFilteredViews([{ id, query: 'tag:new' }], tap)
    expect(bundleJobs()).toEqual([])
    await updateFilteredViews([{ id, name: 'New' }], tap)
    await removeFilteredViews([id], tap)
    expect(bundleJobs()).toEqual([
      { filtered_view_id: id, enabled: true },
      { filtered_view_id: id, enabled: false },
    ])
  })

  test('change in part, each change on top of the one before', async () => {
    const folderView = { id: 'folder-view', name: 'F', query: '', rssFolderId: 'folder' }
    library.setPersistentState({ filteredViews: { ...views(), 'folder-view': folderView } })
    updatePartialFilteredView({ id, name: 'New' }, tap)
    updatePartialFilteredView({ id, icon: '*' }, tap)
    updatePartialFilteredView({ id: 'folder-view', query: '' }, tap)
    updatePartialFilteredView({ id: 'missing', name: 'X' }, tap)
    expect(views()).toEqual({
      [id]: expect.objectContaining({ name: 'New', icon: '*', query: 'tag:news' }),
      'folder-view': folderView,
    })
  })

  test('get a new order, which one undo takes back', async () => {
    const other = await saveFilteredView({ name: 'Old', query: 'tag:old', order: 1 }, '', tap)
    const places = [other, 'missing', id].map((it, order) => ({ id: it, order }))
    const idsInOrder = () =>
      Object.values(views())
        .sort(sortViews)
        .map((view) => view.id)
    await updateFilteredViewsOrder(places.toReversed(), tap)
    expect(idsInOrder()).toEqual([other, id])
    await updateFilteredViewsOrder([{ id: other, order: 3 }], { ...tap, showToast: true })
    expect([idsInOrder(), library.toasts.at(-1)]).toEqual([
      [id, other],
      'Filtered view order updated',
    ])
    await library.pressToastButton()
    expect(idsInOrder()).toEqual([other, id])
  })

  test('merge into one, which undo parts again', async () => {
    const other = await saveFilteredView({ name: 'Old', query: 'tag:old' }, '', tap)
    await mergeFilteredViews({ viewIds: [id, 'missing', other], viewName: 'Both', options: tap })
    expect(Object.values(views())).toMatchObject([
      { name: 'Both', query: '(tag:news) OR (tag:old)' },
    ])
    await library.pressToastButton()
    expect(Object.keys(views()).sort()).toEqual([id, other].sort())
  })

  test('tell what went', async () => {
    await updateFilteredViews([{ id, name: 'N' }], tap)
    globalState.setState({
      persistent: {
        ...globalState.getState().persistent,
        filteredViews: { [id]: { ...views()[id]!, rssFolderId: 'folder' } },
      },
    })
    removeFilteredView(id, tap)
    await vi.waitFor(() => expect(library.toasts).toEqual(['Folder deleted']))
  })
})

describe("somebody else's shared view", () => {
  const answer = (status: number, headers = {}) =>
    vi.spyOn(globalThis, 'fetch').mockResolvedValue(new Response('', { status, headers }))

  test('is added, whatever its id looks like', async () => {
    const fetch = answer(200, {
      'x-ombrel-filter-view-id': 'view',
      'x-ombrel-bundle-public-name': 'My%20view',
    })
    expect(await addBundle('../logout?x')).toEqual({ filterViewId: 'view', publicName: 'My view' })
    expect(fetch.mock.calls[0]?.[0]).toBe(
      'http://server.test/ombrel/add_bundle/..%2Flogout%3Fx?should_redirect=false',
    )
    expect(library.toasts).toEqual(['Bundle added.'])
  })

  test('that the server refuses is told with its status, an address above without asking', async () => {
    const fetch = answer(404)
    expect(await addBundle('gone')).toBeUndefined()
    expect(await addBundle('..')).toBeUndefined()
    expect(fetch).toHaveBeenCalledTimes(1)
    expect(library.toasts).toEqual([
      'Oops! Failed to add bundle (code: 404)',
      'Oops! Failed to add bundle (code: unknown)',
    ])
  })
})
