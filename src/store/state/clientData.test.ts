/*
 * Starts the client settings from different saved states and checks what ends up in the state
 * tree, in the database and among the unsaved links. The first tests cover how defaults and saved
 * values are merged; the others check that data from older versions leaves the settings and
 * arrives in its new place. Each test begins with the default state and a stubbed event handler.
 */
import { beforeEach, expect, test } from 'vitest'
import { database } from '#/database/database'
import { setActiveSchemaMigration } from '#/database/upperRoomCalls'
import { initClientData, type SavedClientState } from '#/store/state/clientData'
import { getDefaultClientState } from '#/store/state/defaultState'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'
import { listUnsavedLinks } from '#/store/unsavedLinks'

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('a first start begins with the defaults, and books in the long form', async () => {
  await initClientData(null)
  const { client, clientStateLoaded } = globalState.getState()
  const defaults = getDefaultClientState({ documentLocations: ['new'] })
  // Copied from the result, so that the token can't decide the comparison.
  defaults.trashRevalidationToken = client.trashRevalidationToken
  // The defaults leave this list unset; initClientData fills it in when nothing was saved.
  defaults.ombrelSettings.mobile.longFormInterfaceOnByDefaultList = ['epub']
  expect(client).toEqual(defaults)
  expect(clientStateLoaded).toBe(true)
})

test('what was saved wins, lists whole; what is new since then is added', async () => {
  // Each value tests a rule of the merge: null and false are kept as choices, an empty list is not
  // refilled from the defaults, and an unknown key survives.
  const saved = {
    isHighContrastMode: false,
    mobileIsEinkModeEnabled: null,
    ombrelSettings: {
      mobile: {
        fontSize: 'M',
        paginationOnByDefaultList: [],
        longFormInterfaceOnByDefaultList: [],
      },
    },
    recentSearches: ['a'],
    ofSomeOtherVersion: 1,
  } as unknown as SavedClientState
  await initClientData(saved)
  expect(globalState.getState().client).toMatchObject({
    ...saved,
    theme: 'system',
    ombrelSettings: {
      mobile: {
        arePaginationAnimationsDisabled: false,
        fontSize: 'M',
        longFormInterfaceOnByDefaultList: [],
        paginationOnByDefaultList: [],
      },
    },
  })
})

test('tags that an old version kept here move to the tags of the account', async () => {
  // Registered before the database starts, so that a report of a migration finds a handler that
  // does nothing.
  setActiveSchemaMigration.register(() => {})
  await database.initialize()
  const created = 1_700_000_000_000
  // One tag to be trimmed, one with a name that is refused, and one without counts. The refused
  // one must not keep the others from being imported.
  await initClientData({
    allTags: {
      art: { name: ' Art\n', count: 3, docsCount: 2, highlightsCount: 1, created },
      bad: { name: 'b"ad', created },
      new: { name: 'new', created },
    },
  })
  expect(globalState.getState().client).not.toHaveProperty('allTags')
  // The key of the old record becomes the id, ' Art\n' is stored as 'Art', and the missing count
  // of the last tag becomes 0.
  expect(await database.collections.global_tags.findAll()).toEqual([
    {
      id: 'art',
      name: 'Art',
      totalCount: 3,
      firstClassDocumentsCount: 2,
      highlightsCount: 1,
      lastAssignedAt: created,
    },
    expect.objectContaining({ id: 'new', totalCount: 0 }),
  ])
})

test('links that an old version kept here move to what is noted for the account', async () => {
  const link = { url: 'https://example.com/', source: 'test', askedAt: 0, hasFailed: true }
  await initClientData({ unsavedLinks: [link] })
  // The links must be gone from the client as well; otherwise they would be saved with the
  // settings again.
  expect(globalState.getState().client).not.toHaveProperty('unsavedLinks')
  expect(listUnsavedLinks()).toEqual([link])
})
