/*
 * Saves, changes and removes a view in a test library, and adds a shared view while fetch is
 * mocked. What a call did is read back from the persistent state, from the jobs queued in it and
 * from the toasts that the library collects. A new library starts before each test, and the first
 * group also saves a view with the query 'tag:news', whose id its tests go on with.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  addBundle,
  removeFilteredView,
  removeFilteredViews,
  saveFilteredView,
  updateFilteredViews,
} from '#/documents/filteredViews'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { globalState } from '#/store/state/globalState'

// Hoisted above the imports, so that the address is set before an imported module can read it.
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
    // The update carried 1, but created is not among the fields that an update may change.
    expect(views()[id]?.created).toBeGreaterThan(1)
    await updateFilteredViews([{ id, splitBy: undefined }], tap)
    expect(views()[id]).not.toHaveProperty('splitBy')
  })

  test('go when they are left without a query, unless a folder owns them', async () => {
    // The folder counts only as part of the update and is not stored, so the next call, which
    // names none, removes the view.
    await updateFilteredViews([{ id, query: '', rssFolderId: 'folder' }], tap)
    expect(views()).toHaveProperty(id)
    await updateFilteredViews([{ id, query: '' }], tap)
    expect(views()).toEqual({})
  })

  test('keep their public copy in step, only where it shows the change', async () => {
    await updateFilteredViews([{ id, sharedAsBundle: true }], tap)
    await updateFilteredViews([{ id, query: 'tag:new' }], tap)
    // Neither the sharing flag nor the query is among the fields that a bundle shows, so no job is
    // queued yet.
    expect(bundleJobs()).toEqual([])
    await updateFilteredViews([{ id, name: 'New' }], tap)
    await removeFilteredViews([id], tap)
    expect(bundleJobs()).toEqual([
      { filtered_view_id: id, enabled: true },
      { filtered_view_id: id, enabled: false },
    ])
  })

  test('tell what went', async () => {
    await updateFilteredViews([{ id, name: 'N' }], tap)
    // Written straight into the state, because an update would not take rssFolderId over.
    globalState.setState({
      persistent: {
        ...globalState.getState().persistent,
        filteredViews: { [id]: { ...views()[id]!, rssFolderId: 'folder' } },
      },
    })
    // Returns before the write is done, hence the waiting for its toast.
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
    // '..' is turned down before a request is made, so only 'gone' reached fetch. Without an
    // answer there is no status, and the toast says 'unknown'.
    expect(fetch).toHaveBeenCalledTimes(1)
    expect(library.toasts).toEqual([
      'Oops! Failed to add bundle (code: 404)',
      'Oops! Failed to add bundle (code: unknown)',
    ])
  })
})
