/*
 * Drives the document actions against a library that is started anew before each test, and reads
 * the outcome from the stored documents, the toasts, the queued jobs and the calls to the
 * background. Toast buttons are pressed through the library, so that Undo and Open run their real
 * handlers. Several tests also hand in an id or a category that does not fit and expect the
 * promise to reject.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import {
  createHighlightDocumentObject,
  createNoteDocument,
} from '#/documents/highlights/highlights'
import { setPDFRotation, setPDFToHTMLParsingStatus } from '#/documents/reading/pdfView'
import { toggleVideoOriginalTranscript } from '#/documents/reading/viewFlags'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  appendToDocumentNote,
  bumpDocumentForUser,
  getDocumentWithTransientData,
  moveRandomDocsToInbox,
  overrideDocSummary,
  overrideDocTitle,
  patchDocuments,
  resetReadingProgress,
  safeDelete,
  saveLinkToOmbrel,
  setIsExtensionBarMinimizedForDocument,
  setVideoEnhancedTranscriptStatus,
  toggleDocumentFinished,
  upsertDocuments,
} from '#/other-clients/documentActions'
import {
  reparsePDFToHTML,
  setPDFSidebarContentType,
  setPDFZoomLevel,
} from '#/other-clients/pdfView'
import { globalState } from '#/store/state/globalState'

const tap = { userInteraction: 'tap' }

/**
 * State without any jobs gives an empty list, so a test can compare the types directly.
 */
const queuedJobs = () =>
  Object.values(globalState.getState().persistent.jobs ?? {}).map(({ type }) => type)

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
})

test('a text is added to a note under a line, and starts one as it is', async () => {
  await library.addDocuments({ id: 'doc' })
  // The first text is stored untouched, with its trailing space and line break, because there is
  // no note to join it to.
  await appendToDocumentNote('doc', 'a \n', tap)
  expect((await library.getDocument('doc'))?.notes).toBe('a \n')
  // Once there is a note, both sides are trimmed before they are joined: "a \n" and " b" become
  // "a" and "b" with the separator between them.
  await appendToDocumentNote('doc', ' b', tap)
  expect((await library.getDocument('doc'))?.notes).toBe('a\n\n---\n\nb')
})

test('a document with highlights is not deleted without a question', async () => {
  await library.addDocuments({ id: 'plain' }, { id: 'read', children: ['h'] })
  await safeDelete('plain', tap)
  // This call resolves like the one before it, although it only opens the dialog; the difference
  // shows in the database and in the state.
  await safeDelete('read', tap)
  expect(await library.getDocument('plain')).toBeNull()
  expect(await library.getDocument('read')).not.toBeNull()
  expect(globalState.getState().isDeleteDocumentDialogOpen).toBe(true)
})

test('a link is saved once, and its toast opens it', async () => {
  const opened: string[] = []
  const save = () =>
    saveLinkToOmbrel({
      url: 'https://a.example/b',
      newDocumentLocation: 'new',
      onButtonClick: (id) => opened.push(id),
    })
  const id = await save()
  // The second save of the same address must give back the first id instead of making another
  // document. The toast is shown again all the same, which is why two are expected below.
  expect(await save()).toBe(id)
  // Nothing has been loaded for this document yet, so its transient data is the initial set, with
  // the content still "unloaded".
  expect(await getDocumentWithTransientData(id)).toMatchObject({
    source: 'Ombrel add from import URL',
    triage_status: 'new',
    transientData: { contentRequestLoadingStatus: 'unloaded' },
  })
  expect(library.toasts).toEqual(['Link saved to Inbox', 'Link saved to Inbox'])
  await library.pressToastButton()
  expect(opened).toEqual([id])
  // Twenty is the argument that the save passes to the poll.
  expect(library.backgroundCalls).toContainEqual(['pollLatestState', 20])
})

describe('five random documents go to the inbox', () => {
  const countInbox = () =>
    database.collections.documents.count({ selector: { triage_status: 'new' } })
  // Seven documents are more than one move takes and fewer than two full moves would need, so the
  // second move has to make do with a remainder.
  beforeEach(() =>
    library.addDocuments(
      ...Array.from({ length: 7 }, (_, index) => ({
        id: `doc-${index}`,
        triage_status: 'archive' as const,
      })),
    ),
  )

  test('until there are none, and come back with Undo', async () => {
    await moveRandomDocsToInbox('archive', tap)
    expect([await countInbox(), library.toasts]).toEqual([5, ['Moved random documents to new']])
    // Two archived documents are left after the first move, so this one brings the inbox from 5 to
    // 7.
    await moveRandomDocsToInbox('archive', tap)
    expect(await countInbox()).toBe(7)
    // With the archive empty the update itself rejects, before a toast is made. The last toast is
    // therefore still the one of the second move.
    await expect(moveRandomDocsToInbox('archive', tap)).rejects.toThrow('no documents found')
    await library.pressToastButton()
    // Undo takes back only the event of that last toast, which moved two documents: 7 - 2 = 5.
    expect(await countInbox()).toBe(5)
  })

  test('but not where nobody would see them', async () => {
    // The archive is in the list and only "new" is absent, so it is the missing inbox alone that
    // stops the move. The call resolves quietly, without an error.
    const documentLocations = ['feed', 'later', 'shortlist', 'archive']
    library.setPersistentState({ settings: { defaultPage: 'library', documentLocations } })
    await moveRandomDocsToInbox('archive', tap)
    expect(await countInbox()).toBe(0)
  })
})

test('a document goes to the top of its list', async () => {
  // A status update of 9 lies far below any current time in milliseconds, so a bump is certain to
  // pass it.
  await library.addDocuments({ id: 'top', last_status_update: 9 }, { id: 'doc' })
  await bumpDocumentForUser('doc', tap)
  const sort = [{ last_status_update: 'desc' as const }]
  expect(await database.collections.documents.findIds({ selector: {}, sort })).toEqual([
    'doc',
    'top',
  ])
  // The rejected call must add no toast, which the single entry in the next check confirms.
  await expect(bumpDocumentForUser('missing', tap)).rejects.toThrow('no document found')
  expect(library.toasts).toEqual(['Bumped document to top'])
})

test("only a page's document has the bar of the browser extension", async () => {
  await library.addDocuments({ id: 'page' }, { id: 'book', category: 'epub' })
  await setIsExtensionBarMinimizedForDocument('page', true, tap)
  expect(await library.getDocument('page')).toMatchObject({ isExtensionBarMinimized: true })
  // The category is checked inside the update callback, so the refusal arrives as a rejected
  // promise.
  await expect(setIsExtensionBarMinimizedForDocument('book', true, tap)).rejects.toThrow(
    'Unsupported category',
  )
})

test("a PDF's choices lie side by side", async () => {
  // The feed entry stands for data that belongs to somebody else; each of the five writes below
  // has to leave it alone, along with what the others wrote.
  await library.addDocuments({
    id: 'doc',
    category: 'pdf',
    source_specific_data: { rss_feed: 'f' },
  })
  // A zoom of 0.05 is below what is accepted and is stored as 0.1.
  await setPDFZoomLevel('doc', 0.05, tap)
  await setPDFRotation('doc', 90, tap)
  await setPDFSidebarContentType('doc', 'TableOfContent', tap)
  await setPDFToHTMLParsingStatus('doc', 'fail', tap)
  // Replaces the "fail" written just before with "pending", and also queues the job that is
  // expected below.
  await reparsePDFToHTML('doc', 'pending', tap)
  expect((await library.getDocument('doc'))?.source_specific_data).toEqual({
    rss_feed: 'f',
    pdf: {
      zoom: 0.1,
      rotation: 90,
      sidebarContentType: 'TableOfContent',
      pdf_to_html_parsing_status: 'pending',
    },
  })
  expect(queuedJobs()).toEqual(['reparse-pdf-document'])
  // The poll may come later than the promise of the action, so the check is repeated until the
  // call is there.
  await vi.waitFor(() => expect(library.backgroundCalls).toEqual([['pollLatestState', 40]]))
})

test('the better transcript of a video is asked for once', async () => {
  await library.addDocuments({ id: 'doc', category: 'video' })
  // The flag starts unset, so three toggles give true, false, true. The status has to stay
  // "pending" throughout.
  for (const isShown of [true, false, true]) {
    await toggleVideoOriginalTranscript('doc', tap)
    expect((await library.getDocument('doc'))?.source_specific_data?.video).toEqual({
      show_enhanced_youtube_transcript: isShown,
      enhanced_youtube_transcript_status: 'pending',
    })
  }
  // Three toggles leave one job: the request goes out with the first and is not repeated when the
  // transcript is shown again.
  expect(queuedJobs()).toEqual(['enhance-youtube-transcript'])
  // Setting the status must not touch the flag, which the last toggle left at true.
  await setVideoEnhancedTranscriptStatus('doc', 'done', tap)
  expect((await library.getDocument('doc'))?.source_specific_data?.video).toEqual({
    show_enhanced_youtube_transcript: true,
    enhanced_youtube_transcript_status: 'done',
  })
})

test('only a book can be finished, and taken up again', async () => {
  await library.addDocuments({ id: 'book', category: 'epub' }, { id: 'doc' })
  await toggleDocumentFinished('book')
  expect((await library.getDocument('book'))?.source_specific_data?.epub).toHaveProperty(
    'finished_at',
  )
  // The same call undoes itself: a finished book loses its finishing time, and an empty epub entry
  // remains.
  await toggleDocumentFinished('book')
  expect((await library.getDocument('book'))?.source_specific_data?.epub).toEqual({})
  await expect(toggleDocumentFinished('doc')).rejects.toThrow('Document is not an EPUB')
})

test('a document is stored with what hangs on it, in whatever order they come', async () => {
  const [savedAt, text] = [Date.now(), { content: 'Text', html: 'Text', markdown: 'Text' }]
  // This note hangs on highlight "a", which itself hangs on the document, so three levels have to
  // be stored in the right order.
  const note = createNoteDocument({ content: 'Note', highlightId: 'a', savedAt })
  const highlights = ['a', 'b'].map((id) =>
    createHighlightDocumentObject({ id, parent: 'doc', ...text }),
  )
  const doc: Document = { id: 'doc', category: 'article', saved_at: savedAt, children: [] }
  // The order given here is the worst one, with children ahead of parents. The document starts
  // with no children, so the links checked below can only come from the storing itself.
  await upsertDocuments([note, ...highlights, doc], { eventName: 'test-upsert' })
  expect((await library.getDocument('doc'))?.children).toEqual(['a', 'b'])
  expect((await library.getDocument('a'))?.children).toEqual([note.id])
})

test('several documents get the same fields in one event, and none is a failure', async () => {
  await library.addDocuments({ id: 'a' }, { id: 'b' })
  const options = { eventName: 'test-write', userInteraction: 'tap' }
  // An unknown id among known ones is passed over; the call rejects only when not a single
  // document is found, as the last check shows.
  await patchDocuments(['a', 'missing', 'b'], { title: 'Patched' }, options)
  expect(await library.getDocument('a')).toMatchObject({ title: 'Patched' })
  expect(await library.getDocument('b')).toMatchObject({ title: 'Patched' })
  // Both documents share one event, so they are sent, and could be undone, together.
  expect(library.sentEvents).toHaveLength(1)
  await expect(patchDocuments(['x'], {}, options)).rejects.toThrow(
    'patchDocuments: no documents found (eventName: test-write)',
  )
})

test('a reset of the progress can be undone, and the page hears of it', async () => {
  await library.addDocuments({ id: 'doc', readingPosition: { scrollDepth: 0.6 } })
  const depth = async () => (await library.getDocument('doc'))?.readingPosition?.scrollDepth
  // The wait has to begin before the button is pressed, or the event could pass unheard.
  const hearing = appEventEmitter.waitFor('reading-position-update-undone')
  await resetReadingProgress('doc')
  expect(await depth()).toBe(0)
  await library.pressToastButton()
  expect(await depth()).toBe(0.6)
  // If the event is never emitted, this promise stays open and the test runs into its time limit.
  await hearing
})

test('a title and a summary are corrected one by one', async () => {
  await library.addDocuments({ id: 'doc', title: 'Found' })
  await overrideDocTitle('doc', 'Mine', tap)
  await overrideDocSummary('doc', 'Mine too', tap)
  // The title that was found stays as it is; the corrections lie beside it under overrides, and
  // the second one keeps the first.
  expect(await library.getDocument('doc')).toMatchObject({
    title: 'Found',
    overrides: { title: 'Mine', summary: 'Mine too' },
  })
  expect(library.toasts).toEqual(['Title updated', 'Summary updated'])
  await expect(overrideDocTitle('missing', 'Mine', tap)).rejects.toThrow('no document found')
})
