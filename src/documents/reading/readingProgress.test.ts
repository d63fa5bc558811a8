/*
 * Tests how reading progress is stored: reading and scroll positions, the spoken place, the
 * document being read, points and corrected metadata. The tests that need a library find a new one
 * holding the document doc at depth 0.6; they act through the exported functions and then look at
 * the stored document, the global state, the toasts or the sent events. Some press the toast's
 * button, which shows that a change is one write that can be undone as a whole.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { database } from '#/database/database'
import { overrideDocProps } from '#/documents/overrides'
import { setCurrentlyReading } from '#/documents/reading/currentlyReading'
import { addExperiencePoints, getExperiencePoints } from '#/documents/reading/experience'
import {
  updateDocumentTTSPosition,
  updateReadingPosition,
  updateScrollPosition,
} from '#/documents/reading/readingProgress'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { appEventEmitter } from '#/foundations/appEventEmitter'
import { getDocumentOverrideOrReal } from '#/foundations/documents/documentAccessors'
import type { Document } from '#/foundations/documents/documentTypes'
import { backgroundGate } from '#/foundations/portalGate'
import { audioPlayer } from '#/platform/audioPlayer'
import { toggleMobileDeveloperSetting } from '#/store/settings/settings'
import { globalState } from '#/store/state/globalState'
import type { ClientState } from '#/store/state/stateTree'
import { HEARD_ON_EVENT_NAME, READ_ON_EVENT_NAME } from '#/syncing/steeringEvents'

const tap = { userInteraction: 'tap' }
const tracking = { eventName: READ_ON_EVENT_NAME, userInteraction: 'scroll' }

let library: TestLibrary
// Several tests rely on the 0.6 without adding doc themselves, so another depth here changes their
// results.
beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', readingPosition: { scrollDepth: 0.6 } })
})
const depth = async () => (await library.getDocument('doc'))?.readingPosition?.scrollDepth

describe('the reading position', () => {
  test('only moves on, unless forced', async () => {
    // 0.4 lies behind the stored 0.6 and is ignored; the same depth is stored at the end, once it
    // is forced.
    await updateReadingPosition('doc', { scrollDepth: 0.4 }, tracking)
    expect(await depth()).toBe(0.6)
    await updateReadingPosition('doc', { scrollDepth: 1 }, { ...tracking, showToast: true })
    expect([await depth(), library.toasts]).toEqual([1, ['Marked as read']])
    await updateReadingPosition('doc', { scrollDepth: 0.4 }, { ...tracking, force: true })
    expect(await depth()).toBe(0.4)
  })
})

test('scrolling in the transcript of a video that was seen leaves the place where it is watched again', async () => {
  const url = 'https://www.youtube.com/watch?v=clkTk0bench'
  const getPlace = async () => (await library.getDocument('video'))?.currentScrollPosition
  await library.addDocuments({ id: 'video', url, readingPosition: { scrollDepth: 1 } })
  // Without a serializedPosition the depth is stored as the place in the video. The next write
  // brings one, and then only the serializedPosition is taken, while 0.4 stays.
  await updateScrollPosition('video', { scrollDepth: 0.4, serializedPosition: null }, tracking)
  await updateScrollPosition('video', { scrollDepth: 0.8, serializedPosition: '1:2' }, tracking)
  expect(await getPlace()).toEqual({ scrollDepth: 0.4, serializedPosition: '1:2' })
})

test('whoever reads on in a text that lay open has opened it again', async () => {
  const openedAt = Date.now() - 3_600_000
  const getOpening = async (id: string) => (await library.getDocument(id))?.lastOpenedAt
  const gone = vi.fn()
  appEventEmitter.on('document-gone-on-with', gone)
  await library.addDocuments({ id: 'open', lastOpenedAt: openedAt }, { id: 'unseen' })
  // Made a millisecond after the opening, this scroll belongs to the same sitting and must not
  // renew lastOpenedAt.
  await updateScrollPosition('open', { scrollDepth: 0.1 }, { ...tracking, madeAt: openedAt + 1 })
  expect(await getOpening('open')).toBe(openedAt)
  // The second scroll in open follows a renewed opening, so the event is emitted once; unseen has
  // no opening to renew and gets neither a time nor an event.
  for (const id of ['open', 'open', 'unseen']) {
    await updateScrollPosition(id, { scrollDepth: 0.2 }, tracking)
  }
  expect(await getOpening('open')).toBeGreaterThan(openedAt)
  expect(await getOpening('unseen')).toBeUndefined()
  expect(gone.mock.calls).toEqual([['open']])
})

test('the place of reading aloud is stored and cleared, never in notes', async () => {
  await library.addDocuments({ id: 'note', category: 'note', parent: 'h' })
  const aloud = { eventName: HEARD_ON_EVENT_NAME }
  // The depth of 0.7 handed over with the spoken place also moves the reading position on from
  // 0.6.
  await updateDocumentTTSPosition('doc', 'chunk', { paraIndex: 2 }, { scrollDepth: 0.7 }, aloud)
  await updateDocumentTTSPosition('note', 'chunk', { paraIndex: 2 }, null, aloud)
  expect(await library.getDocument('doc')).toMatchObject({
    ttsPosition: { paraIndex: 2 },
    source_specific_data: { current_chunk_id: 'chunk' },
    readingPosition: { scrollDepth: 0.7 },
  })
  expect(await library.getDocument('note')).not.toHaveProperty('ttsPosition')

  // Nulls clear the place, and ttsPosition has to vanish as a property, not stay behind with an
  // empty value.
  await updateDocumentTTSPosition('doc', null, null, null, aloud)
  const doc = await library.getDocument('doc')
  expect(doc).not.toHaveProperty('ttsPosition')
  expect(doc?.source_specific_data).toEqual({})
})

test('who reads on where another device has listened takes the heard place away', async () => {
  const listen = () =>
    updateDocumentTTSPosition('doc', 'chunk', { paraIndex: 2 }, null, { eventName: 'heard' })
  const read = async () => {
    await updateScrollPosition('doc', { scrollDepth: 0.9 }, tracking)
    return (await library.getDocument('doc'))?.ttsPosition
  }
  await listen()
  // While this device is playing the same document, reading on keeps the spoken place.
  globalState.setState({ tts: { playingDocId: 'doc', playingChunkId: 'chunk' } as never })
  expect(await read()).toBeDefined()
  for (const state of ['paused', 'ended'] as const) {
    await listen()
    // The tts state still names doc here, so it is the player's answer of paused or ended that
    // lets the place go. The mock holds for one call and is therefore set again in each round.
    vi.spyOn(audioPlayer, 'getState').mockResolvedValueOnce(state)
    expect(await read()).toBeUndefined()
  }

  await listen()
  // Without a tts state nothing is playing on this device, and the place goes as well.
  globalState.setState({ tts: null })
  expect(await read()).toBeUndefined()

  await listen()
  // Beginning anew clears the spoken place too, through forgetSpokenPlace.
  await overrideDocProps('doc', { docProgress: 0 }, tap)
  expect((await library.getDocument('doc'))?.ttsPosition).toBeUndefined()
})

test('a document that was deleted while it was read aloud has no place to store', async () => {
  const aloud = { eventName: HEARD_ON_EVENT_NAME }
  // A missing document has to yield a null result and not an error.
  const { queryResult } = await updateDocumentTTSPosition('deleted', null, null, null, aloud)
  expect(queryResult).toBeNull()
})

describe('the document being read', () => {
  const state = () => globalState.getState().persistent

  test('is kept with the list that it came from', async () => {
    // Set before the call, because setCurrentlyReading copies this query into the state as JSON
    // when it writes.
    globalState.setState({ focusedDocumentListQuery: { selector: { notes: 'x' } } })
    await library.addDocuments({ id: 'book', category: 'epub' })
    await setCurrentlyReading('book', tap)
    expect(state()).toMatchObject({
      currentlyReadingId: 'book',
      harrowinCurrentlyReadingId: 'book',
      currentlyReadingListQuery: '{"selector":{"notes":"x"}}',
    })
    await setCurrentlyReading('book', tap)
    // The repeated call cancels its own write, so just the first one sent an event.
    expect(library.sentEvents).toHaveLength(1)

    await setCurrentlyReading(null, tap)
    expect(state()).toMatchObject({ currentlyReadingId: null, currentlyReadingListQuery: null })
  })

  test('is none that is archived, missing or a highlight', async () => {
    await library.addDocuments(
      { id: 'archived', reading_status: 'archived' },
      { id: 'highlight', category: 'highlight', parent: 'doc' },
    )
    // The null at the end finds nothing to clear and cancels its write, so it sends nothing
    // either.
    for (const id of ['archived', 'missing', 'highlight', null]) {
      await setCurrentlyReading(id, tap)
    }
    expect(library.sentEvents).toEqual([])
  })
})

test.each([
  [3000, 0.2, 0.5, 900],
  [3000, 0, 1, 1500],
])('%i words read from %d to %d earn %i points', (wordCount, previousDepth, newDepth, points) => {
  // 3000 times 0.3 is 900 up to floating-point error, hence toBeCloseTo; in the second row 3000 is
  // capped at 1500.
  expect(getExperiencePoints({ wordCount, previousDepth, newDepth })).toBeCloseTo(points)
})

describe('points for what was newly read', () => {
  const points = () => globalState.getState().persistent.experience
  // doc stands for the document before the new position, so the previous depth comes from its
  // readingPosition, or is 0 without one.
  const read = (scrollDepth: number, doc: Partial<Document>) =>
    addExperiencePoints({ scrollDepth }, { id: 'doc', ...doc })
  // Meets both conditions of addExperiencePoints: the profile's flag, and the developer setting,
  // which has to start out on, since one toggle is enough to let points through.
  const takePart = () => {
    const { client } = globalState.getState()
    const profile = { harrowin_wip_features_enabled: true } as ClientState['profile']
    globalState.setState({ client: { ...client, profile } })
    return toggleMobileDeveloperSetting('disableXpTracking', tap)
  }

  test('add up, in whole numbers and from zero', async () => {
    // Neither condition is met yet, so reading to the end earns nothing.
    await read(1, { word_count: 100 })
    expect(points()).toBeUndefined()
    await takePart()
    library.setPersistentState({ experience: -20 })
    // 208 times 0.05 is 10.4; the stored -20 counts as 0 and the sum is rounded to 10. Going back
    // to 0.4 then adds nothing.
    await read(0.5, { word_count: 208, readingPosition: { scrollDepth: 0.45 } })
    expect(points()).toBe(10)
    await read(0.4, { word_count: 208, readingPosition: { scrollDepth: 0.45 } })
    expect(points()).toBe(10)
  })

  test("count the words of a book's chapters, once these are known", async () => {
    await takePart()
    backgroundGate.serve({
      loadAllTextChunksFromManifest: async () => ({ a: { word_count: 300 }, b: {} }),
    })
    const book = { source_specific_data: { epub: { is_chunked: true } }, word_count: 9 }
    // The chapters are not known yet, and the document's own word_count of 9 must not stand in for
    // them.
    await read(0.5, book)
    expect(points()).toBeUndefined()
    const transientData = { manifest: {}, spine: { 0: 'a', 1: 'b', 2: 'missing' } }
    globalState.setState({ transientDocumentsData: { doc: transientData as never } })
    // Chapter a has 300 words, b has no count and the third has no chunk, so half the book makes
    // 150 points.
    await read(0.5, book)
    expect(points()).toBe(150)
  })
})

describe('corrected metadata', () => {
  test('is one change; an empty summary counts, an empty title does not', async () => {
    // docProgress 100 becomes depth 1. The one undo below takes back the author, the summary and
    // the position together.
    await overrideDocProps('doc', { title: '', summary: '', author: 'Ada', docProgress: 100 }, tap)
    expect(await library.getDocument('doc')).toMatchObject({
      overrides: { summary: '', author: 'Ada' },
      readingPosition: { scrollDepth: 1 },
    })
    await library.pressToastButton()
    expect((await library.getDocument('doc'))?.overrides).toEqual({})
    expect(await depth()).toBe(0.6)
  })

  test('a document that is begun anew opens at its start, until that is undone', async () => {
    const left = {
      readingPosition: { scrollDepth: 0.6 },
      currentScrollPosition: { scrollDepth: 0.5 },
    }
    await library.addDocuments({ id: 'doc', ...left })
    await overrideDocProps('doc', { docProgress: 0 }, tap)
    expect(await library.getDocument('doc')).toMatchObject({
      readingPosition: { scrollDepth: 0 },
      currentScrollPosition: { scrollDepth: 0 },
    })
    // The undo has to bring back each position with its own value, 0.6 and 0.5, although both were
    // set to 0.
    await library.pressToastButton()
    expect(await library.getDocument('doc')).toMatchObject(left)
  })

  test('shows in place of what the server found, which stays', async () => {
    await library.addDocuments({ id: 'doc', title: 'Found', summary: 'Found', published_date: 1 })
    const cover = { coverImageUrl: 'http://a.example/b', publishedDate: 1_000_000_000_000 }
    await overrideDocProps('doc', { title: 'Mine', summary: 'Mine too', ...cover }, tap)
    const doc = await library.getDocument('doc')
    // The document's own fields keep the server's values; the corrections show only through
    // getDocumentOverrideOrReal.
    expect(doc).toMatchObject({ title: 'Found', summary: 'Found', published_date: 1 })
    expect(
      (['title', 'summary', 'image_url', 'published_date'] as const).map((key) =>
        getDocumentOverrideOrReal(doc, key),
      ),
    ).toEqual(['Mine', 'Mine too', cover.coverImageUrl, cover.publishedDate])
    expect(library.toasts).toEqual(['Metadata updated'])
    // The title index has to follow the correction, in lower case, so that Mine is found as mine.
    const byTitle = { selector: { 'localOnly.indexFields.title': 'mine' } }
    expect(await database.collections.documents.findIds(byTitle)).toEqual(['doc'])
  })

  test('one refused field keeps all of them out', async () => {
    await library.addDocuments({ id: 'h', category: 'highlight', parent: 'doc' })
    // The category is applied before the summary is refused, so this checks that the half-changed
    // document is dropped and that updateMetadata never gets to its toast.
    await expect(overrideDocProps('h', { category: 'article', summary: 'S' }, tap)).rejects.toThrow(
      'Document is not a DocumentWithSummary',
    )
    expect(await library.getDocument('h')).not.toHaveProperty('overrides')
    expect(library.toasts).toEqual([])
  })
})
