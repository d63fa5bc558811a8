/*
 * Checks moves of single documents and switches of the whole configuration against a test library
 * that is started anew for each test. The usual path is to add documents, call the function, then
 * look at the stored documents, the toasts and the sent events. Undo is tested by pressing the
 * button of the toast. Which list of locations is set decides whether the shortlist is a location
 * or a tag.
 */
import { beforeEach, describe, expect, test } from 'vitest'
import { MIN_TIMESTAMP } from '#/database/schemas/schemaFields'
import {
  addToShortlist,
  runDocumentLocationsUpdateActions,
  updateDocumentLocation,
  updateDocumentLocationsSetting,
} from '#/documents/locations'
import { recoverDocument } from '#/documents/remove/recoverDocument'
import { deleteDocumentById } from '#/documents/remove/remove'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { DocumentLocation } from '#/foundations/documents/documentEnums'
import { globalState } from '#/store/state/globalState'
import { recoverDocumentEventName } from '#/syncing/steeringEvents'

const { Archive, Feed, Later, New, Shortlist } = DocumentLocation
/**
 * What a fresh library has: tests that set no locations run with this list.
 */
const TRIAGE = [Feed, New, Later, Archive]
/**
 * Lacks the inbox and has the shortlist, so a switch from TRIAGE to it needs two steps: one
 * empties New, the other fills Shortlist.
 */
const SHORTLIST = [Feed, Later, Shortlist, Archive]
const CLASSIC = [Feed, Later, Archive]

/**
 * updateDocumentLocation shows its toasts only when there is an interaction, so the tests that
 * expect one pass this.
 */
const tap = { userInteraction: 'tap' }
const shortlistTag = {
  shortlist: { name: 'shortlist', created: MIN_TIMESTAMP, type: 'manual' as const },
}

let library: TestLibrary
/**
 * Changes the setting alone and moves no documents. A document can thus be left in a location that
 * the list no longer has.
 */
const setLocations = (documentLocations: string[]) =>
  library.setPersistentState({ settings: { defaultPage: 'library', documentLocations } })

beforeEach(async () => {
  library = await startTestLibrary()
})

describe('moving a document', () => {
  test('out of the feed, and back with the toast', async () => {
    await library.addDocuments({ id: 'doc', triage_status: Feed })
    await updateDocumentLocation('doc', Later, tap)
    expect(await library.getDocument('doc')).toMatchObject({
      triage_status: Later,
      saved_from_feed_at: expect.any(Number),
    })
    expect(library.toasts).toEqual(['Moved to Later'])
    expect(library.sentEvents[0]?.name).toBe('document-triage-status-updated')

    // Undo has to take back all that the move wrote: the status, its time and the mark of having
    // left the feed. It also focuses the document.
    await library.pressToastButton()
    const doc = await library.getDocument('doc')
    expect(doc).toMatchObject({ triage_status: Feed, last_status_update: 1 })
    expect(doc).not.toHaveProperty('saved_from_feed_at')
    expect(globalState.getState().focusedDocumentId).toBe('doc')
  })

  test('to where it is writes nothing, unless the time of the move is to be renewed', async () => {
    await library.addDocuments({ id: 'doc' })
    await updateDocumentLocation('doc', New, tap)
    expect([library.toasts, library.sentEvents]).toEqual([['Already in Inbox'], []])

    // The flag gets past the early return for an unchanged location. The status is written with
    // the same value, so only the time shows up as a change.
    await updateDocumentLocation('doc', New, { dontShowToastIfSameDocumentLocation: true })
    expect(library.changesSentTo('documents')).toEqual([
      'replace /documents/doc/last_status_update',
    ])
  })

  // A missing document is told of in a toast before the error is thrown. A location that isn't
  // enabled is refused before the document is even looked up, hence no toast.
  test.each([
    ['missing', Later, "Document doesn't exist in database", 1],
    ['doc', Shortlist, "Can't move document to shortlist because it's not an enabled location", 0],
  ])('%s to %s is refused', async (id, location, message, toastCount) => {
    await library.addDocuments({ id: 'doc' })
    await expect(updateDocumentLocation(id, location, tap)).rejects.toThrow(message)
    expect(library.toasts).toHaveLength(toastCount)
  })
})

describe('the shortlist', () => {
  test('is a tag where there is no such location; one undo takes back tag and move', async () => {
    await library.addDocuments({ id: 'doc' })
    await addToShortlist({ id: 'doc' }, tap)
    expect(await library.getDocument('doc')).toMatchObject({
      triage_status: Later,
      tags: { shortlist: {} },
    })
    // The move to Later is made with dontShowToast, so the two writes show one toast between them.
    expect(library.toasts).toEqual(['Added to Shortlist'])

    // The button names the event of the tag, and the move has the same correlation id, so both are
    // undone.
    await library.pressToastButton()
    const doc = await library.getDocument('doc')
    expect(doc?.triage_status).toBe(New)
    expect(doc?.tags ?? {}).toEqual({})
  })

  test('is a location where there is one', async () => {
    setLocations(SHORTLIST)
    await library.addDocuments({ id: 'doc', triage_status: Later })
    await addToShortlist({ id: 'doc' }, tap)
    const doc = await library.getDocument('doc')
    expect([doc?.triage_status, doc?.tags]).toEqual([Shortlist, undefined])
  })
})

describe('switching the configuration', () => {
  const locationsOf = async (...ids: string[]) =>
    Promise.all(ids.map(async (id) => (await library.getDocument(id))?.triage_status))

  test('to a shortlist location moves what is tagged, also out of the inbox', async () => {
    library.setPersistentState({
      filteredViews: { shortlist: { id: 'shortlist', name: 'Shortlist', query: 'tag:shortlist' } },
    })
    // The first step brings both inbox documents to Later. The second takes what is tagged there,
    // by then inbox-tagged and later-tagged. The archived one is in neither query and stays.
    await library.addDocuments(
      { id: 'inbox' },
      { id: 'inbox-tagged', tags: shortlistTag },
      { id: 'later-tagged', triage_status: Later, tags: shortlistTag },
      { id: 'archive-tagged', triage_status: Archive, tags: shortlistTag },
    )
    const change = { newDocumentLocations: SHORTLIST, options: tap }
    // The dry run counts 2 and 1, although the real run moves two documents to the shortlist:
    // nothing has moved yet, so the second query finds only later-tagged.
    expect(await runDocumentLocationsUpdateActions({ ...change, isDryRun: true })).toMatchObject([
      { kind: 'move-from-document-location-to-document-location', count: 2 },
      { kind: 'move-to-shortlist-location-and-remove-tag', count: 1 },
    ])
    expect(library.sentEvents).toEqual([])

    await runDocumentLocationsUpdateActions({ ...change, isDryRun: false })
    expect(await locationsOf('inbox', 'inbox-tagged', 'later-tagged', 'archive-tagged')).toEqual([
      Later,
      Shortlist,
      Shortlist,
      Archive,
    ])
    // Moved twice, yet the time of its last move is unchanged, as both steps keep the place in the
    // sort order.
    expect(await library.getDocument('inbox-tagged')).toMatchObject({
      tags: {},
      last_status_update: 1,
    })
    const { persistent } = globalState.getState()
    expect(persistent.settings.documentLocations).toEqual(SHORTLIST)
    expect(persistent.filteredViews?.shortlist?.query).toBe('in:shortlist')
  })

  test('away from the shortlist location keeps the shortlist as a tag', async () => {
    setLocations(SHORTLIST)
    await library.addDocuments({ id: 'doc', triage_status: Shortlist })
    // The inbox is in neither list, so leaving the shortlist is the only step.
    await runDocumentLocationsUpdateActions({
      isDryRun: false,
      newDocumentLocations: CLASSIC,
      options: tap,
    })
    expect(await library.getDocument('doc')).toMatchObject({
      triage_status: Later,
      tags: { shortlist: { name: 'shortlist' } },
    })
  })

  // Each row sets a list that lacks the former location. Only the shortlist leaves a trace, its
  // tag; a document from the inbox comes back without one.
  test.each([
    ['the inbox', CLASSIC, New, {}],
    ['the shortlist', TRIAGE, Shortlist, shortlistTag],
  ])(
    'a document that was deleted in %s comes back to Later when that is gone',
    async (_, locations, formerLocation, tags) => {
      await library.addDocuments({ id: 'doc', triage_status: formerLocation, tags: {} })
      // Deleted before the locations change, so the document still has its old location when it is
      // recovered.
      await deleteDocumentById('doc', { eventName: 'test-deletion' })
      setLocations(locations)
      await recoverDocument('doc', () => {})
      const { triage_status, tags: newTags } = (await library.getDocument('doc'))!
      expect([triage_status, Object.keys(newTags!)]).toEqual([Later, Object.keys(tags)])
      // The server brings back a restored document as it last had it.
      expect(library.sentEvents.map(({ name }) => name)).toEqual(
        expect.arrayContaining([recoverDocumentEventName, expect.stringMatching(/^move-from-/)]),
      )
    },
  )

  test('refuses any other list', () => {
    // The list is checked before anything asynchronous starts, so the error is thrown directly and
    // needs a wrapping function, not a rejected promise. The setting is still as it was.
    expect(() => updateDocumentLocationsSetting([Later, Archive], tap)).toThrow(
      'Invalid configuration',
    )
    expect(globalState.getState().persistent.settings.documentLocations).toEqual(TRIAGE)
  })
})
