/*
 * Runs the bulk operations against a test library with a real database and checks documents, sent
 * events, toasts and alerts. The timers are fake while the database works on real time, so a test
 * starts a run, moves it on with nextBatch and waits for the outcome. The first group drives the
 * runner directly through noteAll, with small batches to stop, undo or disturb between; the tests
 * after it go through the exported operations. Undoing is tried as a user would do it, by pressing
 * the button of the last toast.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import {
  deleteAllDocumentsInList,
  markDocumentsAsOpenOrUnopen,
  newMoveAllDocsToNewStatus,
  removeFeeds,
  safeDeleteDocuments,
} from '#/documents/bulk/bulkActions'
import {
  type BulkDocumentAction,
  doBulkActionOnDocs,
  tellUnfinishedRun,
} from '#/documents/bulk/bulkRunner'
import { deleteDocumentsById } from '#/documents/remove/remove'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { updateDocuments } from '#/documents/updateDocument'
import { DocumentLocation, SortKey, SortOrder } from '#/foundations/documents/documentEnums'
import { shownAlerts } from '#/platform/alerts/index.node'
import { partingNote } from '#/platform/partingNote'
import { getListId } from '#/store/lists/sortRules'
import { globalState } from '#/store/state/globalState'

const ALL = { selector: {} }
const tap = { userInteraction: 'tap' }
const range = (count: number) => Array.from({ length: count }, (_, index) => `doc-${index}`)

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
  // The array is shared by the whole module, so it is emptied in place; alerts of an earlier test
  // would otherwise be found by the next.
  shownAlerts.length = 0
  // Faking is limited to these two, because nextBatch needs a real setImmediate to let the
  // database answer.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
})
afterEach(async () => {
  // A run that a test has left unfinished gets time to go on before the real timers return.
  await nextBatch()
  await nextBatch()
  vi.useRealTimers()
})

/** The database works on real time, so its answers have to be waited for. */
const nextBatch = async () => {
  await vi.advanceTimersByTimeAsync(1000)
  await new Promise((resolve) => setImmediate(resolve))
}
const countNoted = () => database.collections.documents.count({ selector: { notes: 'x' } })

const addNotes: BulkDocumentAction['applyBulkActionToBatch'] = (ids, options) =>
  updateDocuments(
    ids,
    (doc) => {
      doc.notes = 'x'
    },
    options,
  )

const noteAll = (options: Partial<BulkDocumentAction> = {}) =>
  doBulkActionOnDocs({
    docQuery: ALL,
    batchSize: 2,
    options: { eventName: 'test-bulk', ...tap },
    applyBulkActionToBatch: addNotes,
    // The count in these toasts grows by the batch size, not by the documents found. Five
    // documents in batches of 2 give 2/5, 4/5 and 6/5, and one batch of 10 gives 10/5.
    createToastOptions: ({ eventId, updatedDocsCount, totalDocsToUpdateCount }) => ({
      content: `${updatedDocsCount}/${totalDocsToUpdateCount}`,
      undoableUserEventId: eventId,
    }),
    ...options,
  })

describe('a run', () => {
  beforeEach(() => library.addDocuments(...range(5).map((id) => ({ id }))))

  test('goes batch by batch, as one undo group, and refuses a second run meanwhile', async () => {
    const afterFinish = vi.fn()
    await noteAll({ afterFinish })
    // noteAll resolves after the first batch, so two of five are noted and the run is still going
    // when the deletion is tried.
    expect(await countNoted()).toBe(2)
    await deleteAllDocumentsInList({ docQuery: ALL, options: tap })
    await vi.waitFor(async () => {
      await nextBatch()
      expect(afterFinish).toHaveBeenCalled()
    })
    expect(await countNoted()).toBe(5)
    expect(library.toasts).toEqual([
      '2/5',
      'Please, wait for the previous bulk action to finish',
      '4/5',
      '6/5',
    ])
    // afterFinish is called once, with the ids of the events of all batches in the order in which
    // they were sent. The refused deletion has sent none.
    expect(afterFinish.mock.calls).toEqual([[library.sentEvents.map(({ id }) => id)]])
    expect(new Set(library.sentEvents.map(({ correlationId }) => correlationId)).size).toBe(1)
  })

  test('leaves alone what somebody takes out of the list meanwhile', async () => {
    const setAuthor = (ids: string[], author: string) =>
      updateDocuments(ids, (doc) => void Object.assign(doc, { author }), { eventName: 'test' })
    await setAuthor(range(5), 'Ann')
    const afterFinish = vi.fn()
    await noteAll({ docQuery: { selector: { author: 'Ann' } }, afterFinish })
    // The first batch has noted doc-0 and doc-1. Of the rest doc-2 alone still matches the query
    // when its turn comes, which makes three.
    await setAuthor(['doc-3', 'doc-4'], 'Ben')
    await vi.waitFor(async () => {
      await nextBatch()
      expect(afterFinish).toHaveBeenCalled()
    })
    expect(await countNoted()).toBe(3)
  })

  test('stops when it is undone', async () => {
    // Two documents are noted when the button is pressed. The two rounds after it would note the
    // others if the run went on.
    await noteAll()
    await library.pressToastButton()
    await nextBatch()
    await nextBatch()
    expect(await countNoted()).toBe(0)
  })

  test('is undone as a whole, too, when somebody else has dealt with its last documents', async () => {
    await noteAll({ batchSize: 3 })
    // The second batch finds nothing to update and so makes no change of its own. Its toast still
    // has to offer an undo that reaches the first batch, or the three notes would stay.
    await deleteDocumentsById(['doc-3', 'doc-4'], { eventName: 'test' })
    await nextBatch()
    await vi.waitFor(() => expect(library.toasts).toEqual(['3/5', '6/5']))
    await library.pressToastButton()
    expect(await countNoted()).toBe(0)
  })

  test('also takes back the batch that is being written when it is undone', async () => {
    const addNotesLater = vi.fn(async (...args: Parameters<typeof addNotes>) => {
      // The mock has recorded the current call by now, so this is true during the second batch,
      // before its notes are written. The undo therefore comes first and the batch's own event
      // after it, which needs a second undo.
      if (addNotesLater.mock.calls.length === 2) {
        await library.pressToastButton()
      }
      return addNotes(...args)
    })
    await noteAll({ applyBulkActionToBatch: addNotesLater })
    await vi.waitFor(async () => {
      await nextBatch()
      expect(library.sentEvents.map(({ name }) => name)).toEqual([
        'test-bulk',
        'undo-action',
        'test-bulk',
        'undo-action',
      ])
    })
    expect(await countNoted()).toBe(0)
    expect(library.toasts).toEqual(['2/5'])
  })

  test('ends with a failed batch, which is told, and leaves the way free for the next', async () => {
    // The failure ends in a toast and not in a rejection, as this await shows. If the failed run
    // kept its claim, the next noteAll would be refused and nothing noted.
    await noteAll({ applyBulkActionToBatch: () => Promise.reject(new Error('disk full')) })
    expect(library.toasts).toEqual(['Oops! Not all documents could be updated'])
    await noteAll({ batchSize: 10 })
    expect(await countNoted()).toBe(5)
  })

  test('that the app has ended is told at the next start, once, but not one that came to its end', async () => {
    const note = partingNote('bulkRun')
    await noteAll()
    // What the note holds in the middle of the run is kept, to be written back below as if the app
    // had ended there. The finished run has left nothing to tell, so the toasts stay at the three
    // of its batches.
    const left = note.read()
    await vi.waitFor(async () => {
      await nextBatch()
      expect(library.toasts).toContain('6/5')
    })
    tellUnfinishedRun()
    expect(library.toasts).toHaveLength(3)

    note.write(left)
    tellUnfinishedRun()
    tellUnfinishedRun()
    expect(library.toasts.slice(3)).toEqual([
      'The app was closed before all documents were updated',
    ])
  })

  test('without documents leaves the way free too', async () => {
    // No document has the note 'y', so this run ends without a toast, and the one toast expected
    // comes from the second run.
    await noteAll({ docQuery: { selector: { notes: 'y' } } })
    await noteAll({ batchSize: 10 })
    expect(library.toasts).toEqual(['10/5'])
  })
})

test('documents are marked seen and unseen', async () => {
  // The document seen long ago keeps both of these times and gets just a new lastOpenedAt. The new
  // one gets the same time in all three fields.
  const longAgo = { firstOpenedAt: 1_000_000_000_000, lastSeenStatusUpdateAt: 1_000_000_000_000 }
  await library.addDocuments({ id: 'doc', ...longAgo }, { id: 'new' })
  await markDocumentsAsOpenOrUnopen({ docQuery: ALL, markAsOpen: true, options: tap })
  const seen = await library.getDocument('new')
  expect(seen).toMatchObject({
    firstOpenedAt: seen?.lastOpenedAt,
    lastSeenStatusUpdateAt: seen?.lastOpenedAt,
  })
  // Or it would come into the list of what is unseen.
  expect(await library.getDocument('doc')).toMatchObject({
    ...longAgo,
    lastOpenedAt: seen?.lastOpenedAt,
  })
  await markDocumentsAsOpenOrUnopen({ docQuery: ALL, markAsOpen: false, options: tap })
  // The field has to be gone, not merely emptied.
  expect(await library.getDocument('doc')).not.toHaveProperty('firstOpenedAt')
  expect(library.toasts).toEqual(['2 Documents marked as seen', '2 Documents marked as unseen'])
})

test('the documents of a list are deleted with their annotations, and come back with them', async () => {
  await library.addDocuments(
    { id: 'doc', children: ['mark'] },
    {
      id: 'mark',
      category: 'highlight',
      parent: 'doc',
      triage_status: undefined,
      children: ['note'],
    },
    { id: 'note', category: 'note', parent: 'mark', triage_status: undefined },
  )
  // The query matches the document alone. Its highlight and the note below that go as its
  // children, so the toast counts 1 while the undo brings back three.
  await deleteAllDocumentsInList({ docQuery: { selector: { id: 'doc' } }, options: tap })
  expect(await database.collections.documents.findIds(ALL)).toEqual([])
  expect(library.toasts.at(-1)).toBe('1 Documents deleted')
  await library.pressToastButton()
  expect(await database.collections.documents.findIds(ALL)).toHaveLength(3)
})

test('only a location can be moved to', async () => {
  await library.addDocuments({ id: 'doc' })
  // The cast gets an unknown location past the type check, so it is the check at run time that is
  // tested here.
  await newMoveAllDocsToNewStatus({ docQuery: ALL, newStatus: 'shelf' as 'later', options: tap })
  expect(library.sentEvents).toEqual([])
})

test.each([
  ['latest', SortOrder.Desc, 'last_status_update_desc'],
  ['oldest', SortOrder.Asc, 'last_status_update'],
])(
  'documents that are moved together keep their order in a list with the %s on top',
  async (...row) => {
    const [, order, field] = row
    const listId = getListId({ filterByDocumentLocation: DocumentLocation.Later })
    const listSortRules = { [listId]: [{ id: '1', key: SortKey.LastStatusUpdate, order }] }
    globalState.setState({ client: { ...globalState.getState().client, listSortRules } })
    const sort = (name: string) => [{ [`localOnly.indexFields.${name}`]: 'asc' as const }]
    // saved_at is the index, 0 to 2, so the query gives b, c, a. That order is not alphabetical,
    // so it can't come about through the ids.
    await library.addDocuments(...['b', 'c', 'a'].map((id, saved_at) => ({ id, saved_at })))
    const docQuery = { selector: {}, sort: sort('saved_at') }
    await newMoveAllDocsToNewStatus({ docQuery, newStatus: DocumentLocation.Later, options: tap })
    expect(
      await database.collections.documents.findIds({ selector: {}, sort: sort(field) }),
    ).toEqual(['b', 'c', 'a'])
  },
)

describe('removing a feed', () => {
  // 'unsaved' is deleted and 'noted' goes to the Archive because of its note. 'saved' stays where
  // it is and merely leaves the feed. 'other' names no source feed, so the queries for the feed
  // pass it by.
  const ofFeed = { source_specific_data: { rss_feed: 'feed' } }
  beforeEach(async () => {
    library.setPersistentState({
      rssFeeds: { feed: { name: 'Feed', url: 'https://feed.example' } },
      rssFoldersAndItems: [{ id: 'pin', rssSourceId: 'feed', showCountBadge: false }],
    })
    await library.addDocuments(
      { id: 'unsaved', triage_status: 'feed', ...ofFeed },
      { id: 'noted', triage_status: 'feed', notes: 'To keep', ...ofFeed },
      { id: 'saved', triage_status: 'later', shows_in_feed: true, ...ofFeed },
      { id: 'other', triage_status: 'feed' },
    )
  })

  test('takes its unsaved items along; one undo brings everything back', async () => {
    await removeFeeds(['feed'], tap)
    expect(globalState.getState().persistent).toMatchObject({
      rssFeeds: {},
      rssFoldersAndItems: [],
    })
    expect(await library.getDocument('unsaved')).toBeNull()
    expect(await library.getDocument('saved')).toMatchObject({ shows_in_feed: false })
    expect(await library.getDocument('noted')).toMatchObject({ triage_status: 'archive' })
    expect(library.toasts.at(-1)).toBe('RSS removed from feed')

    // The button belongs to the removal of the feed from the state. The deletion and the updates
    // come back with it because they share its correlation id.
    await library.pressToastButton()
    expect(globalState.getState().persistent).toMatchObject({
      rssFeeds: { feed: { name: 'Feed' } },
      rssFoldersAndItems: [{ id: 'pin' }],
    })
    expect(await library.getDocument('unsaved')).not.toBeNull()
    expect(await library.getDocument('saved')).toMatchObject({ shows_in_feed: true })
    expect(await library.getDocument('noted')).toMatchObject({ triage_status: 'feed' })
  })

  test('waits for another run, or its items would stay', async () => {
    await noteAll()
    // The claim fails while noteAll is between batches, and removeFeeds returns before it touches
    // the state, so the feed is still there.
    await removeFeeds(['feed'], tap)
    expect(library.toasts.at(-1)).toBe('Please, wait for the previous bulk action to finish')
    expect(globalState.getState().persistent.rssFeeds).toHaveProperty('feed')
  })
})

test('annotated documents are deleted only after a second question', async () => {
  await library.addDocuments({ id: 'plain' }, { id: 'noted', notes: 'x' })
  // Waits for the title first, since the second question appears after a look into the database.
  // The buttons don't give back a promise, so the outcome has to be waited for as well.
  const press = async (title: string, text: string) => {
    await vi.waitFor(() => expect(shownAlerts.at(-1)?.title).toBe(title))
    shownAlerts.at(-1)!.buttons.find((button) => button.text === text)!.onPress!()
  }
  await safeDeleteDocuments(ALL, { eventName: 'delete-all-documents-above', ...tap })
  await press('Delete 2 documents?', 'Delete')
  await press('Some documents have annotations', 'Skip annotated documents')
  // The annotated document is taken out of the query before the run starts, so it isn't counted
  // either.
  await vi.waitFor(() => expect(library.toasts).toEqual(['1 Documents deleted']))
  expect(await library.getDocument('plain')).toBeNull()
  expect(await library.getDocument('noted')).not.toBeNull()
})
