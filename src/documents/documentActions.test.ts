import { beforeEach, expect, test, vi } from 'vitest'
import {
  appendToDocumentNote,
  markDocumentAsOpened,
  safeDelete,
  toggleDocumentOpened,
} from '#/documents/documentActions'
import { reparsePDFToHTML, setPDFZoomLevel } from '#/documents/reading/pdfView'
import {
  toggleDocumentFinished,
  toggleVideoOriginalTranscript,
} from '#/documents/reading/viewFlags'
import { iterateThroughDocumentsInBatches } from '#/documents/stateGetters'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { globalState } from '#/store/state/globalState'

const tap = { userInteraction: 'tap' }
const queuedJobs = () =>
  Object.values(globalState.getState().persistent.jobs ?? {}).map(({ type }) => type)

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

test('seen is what was opened once; opening it again keeps the first time', async () => {
  await library.addDocuments({ id: 'doc', firstOpenedAt: 1_000_000_000_000 })
  await markDocumentAsOpened('doc')
  expect(await library.getDocument('doc')).toMatchObject({ firstOpenedAt: 1_000_000_000_000 })
  await toggleDocumentOpened('doc')
  const doc = await library.getDocument('doc')
  expect(doc).not.toHaveProperty('firstOpenedAt')
  expect(doc).not.toHaveProperty('lastOpenedAt')
  await toggleDocumentOpened('missing')
})

test('a text is added to a note under a line, and starts one as it is', async () => {
  await library.addDocuments({ id: 'doc' })
  await appendToDocumentNote('doc', 'a \n', tap)
  expect((await library.getDocument('doc'))?.notes).toBe('a \n')
  await appendToDocumentNote('doc', ' b', tap)
  expect((await library.getDocument('doc'))?.notes).toBe('a\n\n---\n\nb')
})

test('a document with highlights is not deleted without a question', async () => {
  await library.addDocuments({ id: 'plain' }, { id: 'read', children: ['h'] })
  await safeDelete('plain', tap)
  await safeDelete('read', tap)
  expect(await library.getDocument('plain')).toBeNull()
  expect(await library.getDocument('read')).not.toBeNull()
  expect(globalState.getState().isDeleteDocumentDialogOpen).toBe(true)
})

test("a PDF's choices lie side by side", async () => {
  await library.addDocuments({
    id: 'doc',
    category: 'pdf',
    source_specific_data: { rss_feed: 'f' },
  })
  await setPDFZoomLevel('doc', 0.05, tap)
  await reparsePDFToHTML('doc', 'pending', tap)
  expect((await library.getDocument('doc'))?.source_specific_data).toEqual({
    rss_feed: 'f',
    pdf: { zoom: 0.1, pdf_to_html_parsing_status: 'pending' },
  })
  expect(queuedJobs()).toEqual(['reparse-pdf-document'])
  await vi.waitFor(() => expect(library.backgroundCalls).toEqual([['pollLatestState', 40]]))
})

test('the better transcript of a video is asked for once', async () => {
  await library.addDocuments({ id: 'doc', category: 'video' })
  for (const isShown of [true, false, true]) {
    await toggleVideoOriginalTranscript('doc', tap)
    expect((await library.getDocument('doc'))?.source_specific_data?.video).toEqual({
      show_enhanced_youtube_transcript: isShown,
      enhanced_youtube_transcript_status: 'pending',
    })
  }
  expect(queuedJobs()).toEqual(['enhance-youtube-transcript'])
})

test('only a book can be finished, and taken up again', async () => {
  await library.addDocuments({ id: 'book', category: 'epub' }, { id: 'doc' })
  await toggleDocumentFinished('book')
  expect((await library.getDocument('book'))?.source_specific_data?.epub).toHaveProperty(
    'finished_at',
  )
  await toggleDocumentFinished('book')
  expect((await library.getDocument('book'))?.source_specific_data?.epub).toEqual({})
  await expect(toggleDocumentFinished('doc')).rejects.toThrow('Document is not an EPUB')
})

test('a walk through the library visits each document once, in batches', async () => {
  const ids = Array.from({ length: 12 }, (_, index) => `doc-${String(index).padStart(2, '0')}`)
  await library.addDocuments(...ids.map((id) => ({ id })), { id: 'fed', triage_status: 'feed' })
  const batches: string[][] = []
  await iterateThroughDocumentsInBatches(
    { 'localOnly.indexFields.triage_status_is_feed': false },
    (batch) => void batches.push(batch.map(({ id }) => id)),
    { batchSize: 5 },
  )
  expect(batches.map(({ length }) => length)).toEqual([5, 5, 2])
  expect(batches.flat()).toEqual(ids)
})
