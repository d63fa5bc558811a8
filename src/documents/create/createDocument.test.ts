/*
 * Saves addresses against a test library and checks what comes of it: stored documents, queued
 * jobs, sent events and the links noted as unsaved. Two tables for the plain URL functions come
 * first. Each test starts a library of its own, and the helper for jobs reads them from the global
 * state at the moment it is called.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import {
  getDocumentCategoryFromUrl,
  getUrlWithCaptionsLanguage,
  saveNewDocument,
  saveNewYouTubeDocumentWithCaptionsLanguage,
} from '#/documents/create/createDocument'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { delay } from '#/foundations/delay'
import { backgroundGate } from '#/foundations/portalGate'
import { globalState } from '#/store/state/globalState'
import { queueUpdateFromForeground as storeQueue } from '#/store/syncingCalls'
import { listUnsavedLinks } from '#/store/unsavedLinks'

// The tweet pattern wants a slash or a dot before the domain, so netflix.com, which ends in x.com,
// stays an article. A YouTube address counts as a video only if it leads to one, which a channel
// doesn't.
test.each([
  ['https://example.com/a/paper.pdf', 'pdf'],
  ['https://twitter.com/someone/status/123', 'tweet'],
  ['https://x.com/someone/status/123?s=20', 'tweet'],
  ['https://netflix.com/someone/status/123', 'article'],
  ['https://www.youtube.com/watch?v=1', 'video'],
  ['https://www.youtube.com/channel/1', 'article'],
])('%s is saved as %s', (url, category) => {
  expect(getDocumentCategoryFromUrl(url)).toBe(category)
})

// Without a question mark the first "&" becomes one, so "/1&t=2" turns into "/1?t=2" before the
// language is added. A language that is already there is replaced in its place, up to the next
// "&".
test.each([
  ['https://v.example/watch?v=1', 'https://v.example/watch?v=1&qv_yt_language=de'],
  ['https://v.example/watch', 'https://v.example/watch?qv_yt_language=de'],
  ['https://v.example/1&t=2', 'https://v.example/1?t=2&qv_yt_language=de'],
  [
    'https://v.example/watch?qv_yt_language=en&v=1',
    'https://v.example/watch?qv_yt_language=de&v=1',
  ],
])('captions of %s', (url, expected) => {
  expect(getUrlWithCaptionsLanguage(url, 'de')).toBe(expected)
})

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
})

describe('saving an address', () => {
  const url = 'https://example.com/article'
  const tap = { userInteraction: 'tap' }
  const jobs = () => Object.values(globalState.getState().persistent.jobs ?? {})

  test('stores what is known and asks for the rest, as one undo group', async () => {
    const { id, wasAlreadySaved } = await saveNewDocument({ url, html: '<p>' }, tap)
    expect(wasAlreadySaved).toBe(false)
    expect(await library.getDocument(id)).toMatchObject({ url, triage_status: 'new' })
    expect(jobs()).toMatchObject([
      { status: 'queued', type: 'parse-new-document', arguments: { docId: id } },
    ])
    expect(library.sentEvents.map(({ name }) => name)).toEqual([
      'save-new-article',
      'queue-server-job',
    ])
    // The options of the tap carry no correlation id, and the document is written with a copy of
    // them. The job therefore takes the id from the user event which that write returns.
    expect(library.sentEvents[0]?.correlationId).toBe(library.sentEvents[1]?.correlationId)
    expect(listUnsavedLinks()).toEqual([])
  })

  test('is noted until the server has been asked for the text', async () => {
    const stopQueueing = new Error('The app ends')
    storeQueue.register(() => Promise.reject(stopQueueing))
    // The link is noted before the document is written and forgotten only after the job is queued,
    // so a failure in between leaves the note.
    await expect(saveNewDocument({ url }, tap)).rejects.toBe(stopQueueing)
    expect(listUnsavedLinks()).toMatchObject([{ url }])

    // A save that queues no job neither notes nor forgets a link, so the list still holds just the
    // first.
    await saveNewDocument({ url: `${url}?2`, shouldQueueJob: false }, tap)
    expect(listUnsavedLinks()).toMatchObject([{ url }])
  })

  test('twice, also at the same time, makes one document', async () => {
    // An email with the same address doesn't count as the saved page: the search covers only
    // articles, PDFs, tweets and videos.
    await library.addDocuments({ id: 'email', category: 'email', url })
    // Both calls have the same key in savesInFlight, so the second waits for the first and then
    // finds its document.
    const saves = await Promise.all([saveNewDocument({ url }, tap), saveNewDocument({ url }, tap)])
    expect(saves.map(({ wasAlreadySaved }) => wasAlreadySaved)).toEqual([false, true])
    expect(new Set(saves.map(({ id }) => id)).size).toBe(1)
    expect(jobs()).toHaveLength(1)
  })

  // The second column is saved first, then the first one is added. Tracking parameters and a plain
  // fragment don't make another page, but a different query value or a fragment like "#id=1" does.
  test.each([
    ['?utm_source=letter', '', true],
    ['', '?utm_source=letter#notes', true],
    ['?a=1', '?a=2', false],
    ['#id=1', '#id=2', false],
  ])('%s when %s is there: the same page? %s', async (added, present, isSame) => {
    const { id } = await saveNewDocument({ url: url + present }, tap)
    const again = await saveNewDocument({ url: url + added }, tap)
    expect(again.wasAlreadySaved).toBe(isSame)
    expect(again.id === id).toBe(isSame)
  })

  // The two addresses have different hosts; the match comes from saved_link, which is searched
  // beside the url.
  test('by the link that has led to a saved page makes no second document', async () => {
    const source_specific_data = { saved_link: 'https://links.example/abc' }
    await library.addDocuments({ id: 'found', category: 'article', url, source_specific_data })
    const again = await saveNewDocument({ url: source_specific_data.saved_link }, tap)
    expect(again).toEqual({ id: 'found', wasAlreadySaved: true })
  })

  test.each([
    ['fail', 1],
    ['success', 0],
  ])('again has it read again if that was a %s', async (status, jobCount) => {
    const loadDocumentContentByIds = vi.fn(async () => ({ 7: { id: '7', status } }))
    backgroundGate.serve({ loadDocumentContentByIds })
    await library.addDocuments({ id: 'known', category: 'article', url, parsed_doc_id: 7 })
    expect(await saveNewDocument({ url }, tap)).toEqual({ id: 'known', wasAlreadySaved: true })
    await vi.waitFor(() => expect(loadDocumentContentByIds).toHaveBeenCalled())
    // The save doesn't wait for the check of the old text. The pause lets a job be queued after
    // the answer, and would also reveal one that shouldn't be there after a success.
    await delay(10)
    expect(jobs().map((job) => job.arguments)).toMatchObject(
      Array(jobCount).fill({ docId: 'known' }),
    )
  })

  // The hosts differ, so the search goes by the video id, which both addresses contain.
  test('of a video by its short address finds the one that is there', async () => {
    const { id } = await saveNewDocument(
      { url: 'https://www.youtube.com/watch?v=abcdefghi_1' },
      tap,
    )
    const again = await saveNewDocument({ url: 'https://youtu.be/abcdefghi_1?si=x' }, tap)
    expect(again).toEqual({ id, wasAlreadySaved: true })
  })

  test('of a video again, with other captions, makes a document of its own', async () => {
    const video = 'https://www.youtube.com/watch?v=1'
    const first = await saveNewDocument({ url: video }, tap)
    const german = await saveNewYouTubeDocumentWithCaptionsLanguage(video, 'de')
    expect(german).not.toEqual(first)
    const again = await saveNewYouTubeDocumentWithCaptionsLanguage(video, 'de')
    expect(again).toEqual({ id: german.id, wasAlreadySaved: true })
    // One job for each of the two documents. The third save finds the German one, which has no
    // parsed_doc_id yet, so nothing is read again.
    expect(jobs()).toHaveLength(2)
  })

  // Looking for a saved page already needs a valid URL, so this fails before a link is noted or a
  // document written.
  test('that is none stores nothing', async () => {
    await expect(saveNewDocument({ url: 'no address' }, tap)).rejects.toThrow()
    expect(library.sentEvents).toEqual([])
  })
})
