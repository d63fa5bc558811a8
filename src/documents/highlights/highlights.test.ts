/*
 * Creates, annotates, merges, deletes and restores highlights in the database of a test library.
 * Before each test a new library gets the document 'doc', and the HTML converter is replaced by
 * one that puts 'converted ' before its input. Results are read back from the database as child
 * lists, joined note texts and tags, and from the toasts and events that the library collects. An
 * undo starts from the id of an event or from the button of a toast. Several tests wrap a database
 * or storage method to slow a read, slip in a write or let a write fail.
 */
import { setTimeout as sleep } from 'node:timers/promises'
import { beforeEach, describe, expect, test, vi } from 'vitest'
import { Cache } from '#/database/cache'
import { database } from '#/database/database'
import { onUserEventQueued } from '#/database/upperRoomCalls'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { removeDeletedPictures } from '#/documents/highlights/deletedPictures'
import {
  createHighlight,
  createHighlightNote,
  deleteHighlight,
  deleteHighlights,
  mergeHighlights,
  updateHighlightNote,
} from '#/documents/highlights/highlights'
import { deleteDocumentById } from '#/documents/remove/remove'
import { getDocument, getDocuments, getNoteFromHighlight } from '#/documents/stateGetters'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import type { Highlight } from '#/foundations/documents/documentTypes'
import { backgroundGate } from '#/foundations/portalGate'
import { focusedHighlightIdState, globalState } from '#/store/state/globalState'
import { undoDocumentAction } from '#/syncing/foreground/undo'

// Has to run before the imports. The address comes back in the DELETE requests of the picture
// test.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

const tap = { userInteraction: 'tap' }
const details = { parent: 'doc', content: 'Text', html: '<p>Text</p>', markdown: 'Text' }
/**
 * Only the small number differs between tags, and it decides which of two tags is the newer.
 */
const tag = (name: string, created: number) => ({ name, created: 1_000_000_000_000 + created })

let library: TestLibrary
beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  // The prefix shows whether Markdown was converted or taken as it was given.
  convertHtmlToText.register(async (html) => `converted ${html}`)
})

const getHighlight = async (id: string) => (await getDocument<Highlight>(id))!
const noteOf = async (id: string) => getNoteFromHighlight(await getHighlight(id))
/**
 * The fields override the shared details. A note is written only when one is passed, in a second
 * step after the highlight exists.
 */
const addHighlight = async (fields: Partial<Highlight> & { id: string }, note?: string) => {
  await createHighlight({ ...details, ...fields }, {})
  if (note !== undefined) {
    await createHighlightNote({ content: note, highlightId: fields.id, savedAt: Date.now() }, tap)
  }
}

test('no kill leaves a highlight or a note that its parent does not list', async () => {
  const { documents } = database.collections
  // The subscriber cannot wait, so it collects promises, and each check runs while the writes go
  // on.
  const unlisted: Promise<boolean>[] = []
  const findUnlisted = async () => {
    // Children are read before their parents, so a child that is added between the two reads
    // raises no false alarm.
    const children = await documents.find({ selector: { parent: { $exists: true } } })
    const parents = await getDocuments(children.map(({ parent }) => parent!))
    const listed = parents.flatMap((it) => it.children ?? [])
    return children.some(({ id }) => !listed.includes(id))
  }
  const watching = documents.$.subscribe(() => unlisted.push(findUnlisted()))
  await addHighlight({ id: 'a' }, 'Note')
  await updateHighlightNote(await getHighlight('a'), 'Note, written on', tap)
  watching.unsubscribe()
  // Without this, a watch that saw no write would pass the next line with an empty list.
  expect(unlisted.length).toBeGreaterThan(1)
  expect(await Promise.all(unlisted)).not.toContain(true)
})

test('an undo that comes at the first write of a merge takes back all of it', async () => {
  await addHighlight({ id: 'a' }, 'First')
  await addHighlight({ id: 'b' }, 'Second')
  const undoing = new Promise((resolve) =>
    onUserEventQueued.register(({ id }) => {
      // An empty listener takes over, so only the first event of the merge starts an undo. The
      // timeout lets the call that reported the event finish first.
      onUserEventQueued.register(() => {})
      setTimeout(() => resolve(undoDocumentAction(id, 'tap')))
    }),
  )
  // The action is slow to come to its deletions.
  const { documents } = database.collections
  // Kept from before the spy, so that the slowed version can still do the real reading.
  const { findByIds } = documents
  const slowly = vi.spyOn(documents, 'findByIds').mockImplementation(async (...args) => {
    await sleep(20)
    return findByIds(...args)
  })
  const merge = {
    otherHighlightIds: ['b'],
    remainingHighlightDetails: { id: 'a', html: 'Both' },
    sourceUrl: '',
  }
  // Waited for together, because the undo has to begin while the merge is still at work.
  await Promise.all([mergeHighlights(merge, tap), undoing])
  slowly.mockRestore()
  expect((await library.getDocument('doc'))?.children).toEqual(['a', 'b'])
  expect([await noteOf('a'), await noteOf('b')]).toEqual(['First', 'Second'])
})

describe('a new highlight', () => {
  test('joins its document and gets the focus', async () => {
    // The source 'page' is passed in, but the stored highlight is expected to name the app.
    const { highlightId } = await createHighlight({ ...details, source: 'page' }, {}, tap)
    expect((await library.getDocument('doc'))?.children).toEqual([highlightId])
    expect(await library.getDocument(highlightId)).toMatchObject({
      ...details,
      category: 'highlight',
      source: 'ombrel-mobile-app',
    })
    expect(focusedHighlightIdState.getState().focusedHighlightId).toBe(highlightId)
  })

  test.each([
    ['double-tap', true, false],
    ['selectionchange', false, true],
    ['tap', true, true],
  ])(
    'made by %s, document in pages: %s, has the focus: %s',
    async (gesture, isPaged, isFocused) => {
      // The page mode belongs to the open document, while the highlight's own parent stays 'doc'.
      // Of these cases only the double tap in a paged document leaves the new highlight without
      // focus.
      await library.addDocuments({ id: 'open', isPaginatedMode: isPaged })
      globalState.setState({ openDocumentId: 'open' })
      const { highlightId } = await createHighlight(details, {}, { userInteraction: gesture })
      expect(focusedHighlightIdState.getState().focusedHighlightId === highlightId).toBe(isFocused)
    },
  )
})

describe('notes', () => {
  beforeEach(() => addHighlight({ id: 'h' }, 'A'))

  test('are replaced and removed', async () => {
    // Spaces around a text are kept, but a text of nothing but spaces removes the note and its
    // entry in the highlight.
    await updateHighlightNote(await getHighlight('h'), ' B ', tap)
    expect(await noteOf('h')).toBe(' B ')
    await updateHighlightNote(await getHighlight('h'), ' ', tap)
    expect((await getHighlight('h')).children).toEqual([])
  })

  test('written on two devices at once are read as one, and replaced as one', async () => {
    // Together with the 'A' from the setup there are now three notes, and the repeated 'A' is read
    // only once.
    for (const content of ['B', 'A']) {
      await createHighlightNote({ content, highlightId: 'h', savedAt: Date.now() }, tap)
    }
    expect(await noteOf('h')).toBe('A\n\n---\n\nB')
    await updateHighlightNote(await getHighlight('h'), 'C', tap)
    expect(await noteOf('h')).toBe('C')
    // Not just the first note is replaced: all three make way for a single one.
    expect((await getHighlight('h')).children).toHaveLength(1)
  })

  test('an undone change brings the old text back', async () => {
    await updateHighlightNote(await getHighlight('h'), 'B', tap)
    await undoDocumentAction(library.sentEvents.at(-1)!.id, 'tap')
    expect(await noteOf('h')).toBe('A')
  })

  test('the same text writes nothing', async () => {
    const countBefore = library.sentEvents.length
    // An empty result means that there is nothing to undo, and no event is sent.
    expect(await updateHighlightNote(await getHighlight('h'), 'A', tap)).toEqual({})
    expect(library.sentEvents).toHaveLength(countBefore)
  })

  test('the old text comes back when the new one cannot be written', async () => {
    const highlight = await getHighlight('h')
    const { database } = await import('#/database/database')
    // The storage beneath the collection, so that the failure comes from the write itself and the
    // code above it runs as usual.
    const stored = database.instance!.documents!.storageInstance
    const { bulkWrite } = stored
    let hasFailed = false
    stored.bulkWrite = (rows, context) => {
      // Fails once only, so the write that brings the old text back gets through.
      if (!hasFailed && rows.some(({ document }) => document.content === 'B')) {
        hasFailed = true
        return Promise.reject(new Error('disk full'))
      }
      return bulkWrite.call(stored, rows, context)
    }
    await expect(updateHighlightNote(highlight, 'B', tap)).rejects.toThrow('disk full')
    stored.bulkWrite = bulkWrite
    expect(await noteOf('h')).toBe('A')
  })
})

describe('merging', () => {
  const merge = (otherHighlightIds: string[]) =>
    mergeHighlights(
      {
        otherHighlightIds,
        remainingHighlightDetails: { id: 'a', html: '<p>Both</p>', content: 'Both' },
        sourceUrl: '',
      },
      tap,
    )

  test('joins notes by their place and keeps the newer tags; one undo parts them again', async () => {
    // For x the newer 'X' (2 over 1) wins; for y both have 5, and the remaining highlight keeps
    // its own. The offsets 5 and 10 put 'first' before 'second', although 'b' is the one merged
    // in.
    await addHighlight({ id: 'a', offset: 10, tags: { x: tag('x', 1), y: tag('y', 5) } }, 'second')
    await addHighlight({ id: 'b', offset: 5, tags: { x: tag('X', 2), y: tag('Y', 5) } }, 'first')
    // An id that is not found is passed over, and the toast counts only the two highlights that
    // exist.
    await merge(['b', 'missing'])
    expect(await getHighlight('a')).toMatchObject({
      content: 'Both',
      markdown: 'converted <p>Both</p>',
      tags: { x: { name: 'X' }, y: { name: 'y' } },
    })
    expect(await noteOf('a')).toBe('first\n\n---\n\nsecond')
    expect((await library.getDocument('doc'))?.children).toEqual(['a'])
    expect(library.toasts.at(-1)).toBe('2 highlights merged')

    await library.pressToastButton()
    expect([await noteOf('a'), await noteOf('b')]).toEqual(['second', 'first'])
    expect((await library.getDocument('doc'))?.children).toEqual(['a', 'b'])
  })

  test('that only makes a highlight longer can be undone, too', async () => {
    await addHighlight({ id: 'a', location: '0/1:4,0/1:9' }, 'Note')
    const remainingHighlightDetails = { id: 'a', html: '<p>All</p>', location: '0/1:0,0/1:99' }
    const extend = () =>
      mergeHighlights({ otherHighlightIds: [], remainingHighlightDetails, sourceUrl: '' }, tap)
    // The second call asks for what is already stored, so no second toast may follow.
    await extend()
    await extend()
    expect(library.toasts).toEqual(['Highlight extended'])
    await library.pressToastButton()
    expect(await getHighlight('a')).toMatchObject({ ...details, location: '0/1:4,0/1:9' })
    expect(await noteOf('a')).toBe('Note')
  })

  test('joins notes in a book by their place there, also when the assistant merges', async () => {
    const source_specific_data = { locationSchema: { version: 2, migrated_from_unchunked: false } }
    // By offset, 1 before 5, 'late' would come first. The locations 0/9 and 0/2 say the opposite,
    // and they have to win here.
    await addHighlight(
      { id: 'a', offset: 1, location: '0/9:0,0/9:4', source_specific_data },
      'late',
    )
    await addHighlight(
      { id: 'b', offset: 5, location: '0/2:0,0/2:4', source_specific_data },
      'early',
    )
    await merge(['b'])
    expect(await noteOf('a')).toBe('early\n\n---\n\nlate')
  })

  test('keeps the Markdown that the page gave, in which code has its lines', async () => {
    await addHighlight({ id: 'a' })
    // If the HTML were converted again, the Markdown would begin with 'converted ' and the fence
    // around the code would be gone.
    const code = { html: 'one\ntwo', markdown: '```\none\ntwo\n```' }
    await mergeHighlights(
      { otherHighlightIds: [], remainingHighlightDetails: { id: 'a', ...code }, sourceUrl: '' },
      tap,
    )
    expect(await getHighlight('a')).toMatchObject(code)
  })

  test('leaves a tag that arrives while it is being written', async () => {
    await addHighlight({ id: 'a' }, 'Note')
    await addHighlight({ id: 'b' })
    const [noteId] = (await getHighlight('a')).children!
    const { documents } = database.collections
    const { findByIds } = documents
    const reading = vi.spyOn(documents, 'findByIds').mockImplementation(async (ids) => {
      // The merge's reading of the note is the cue for the other write. The spy is removed first,
      // so the tag is written only once, and the merge then goes on with a highlight that has
      // changed since.
      if (ids.includes(noteId!)) {
        reading.mockRestore()
        const tags = { late: tag('late', 1) }
        await documents.findOneAndIncrementalPatch('a', { tags }, { eventName: 'tagged' })
      }
      return findByIds(ids)
    })
    await merge(['b'])
    expect((await getHighlight('a')).tags).toHaveProperty('late')
  })

  test('needs the highlight that is to remain', async () => {
    // 'a' is not created, so the merge has to stop before it touches 'b' or its note.
    await addHighlight({ id: 'b' }, 'kept')
    await expect(merge(['b'])).rejects.toThrow("Can't find remaining document")
    expect(await noteOf('b')).toBe('kept')
  })
})

describe('deleted highlights', () => {
  test('go with their notes, and come back with them', async () => {
    await addHighlight({ id: 'a' }, 'Note')
    await addHighlight({ id: 'b' })
    await deleteHighlights(['a', 'missing', 'b'], tap)
    expect((await library.getDocument('doc'))?.children).toEqual([])
    // Deleting several shows no toast, unlike deleting a single one, whose toast button is pressed
    // in the next test.
    expect(library.toasts).toEqual([])
    // The last event covers both highlights and the note, so a single undo restores all of them.
    await undoDocumentAction(library.sentEvents.at(-1)!.id, 'click')
    expect((await library.getDocument('doc'))?.children).toEqual(['a', 'b'])
    expect(await noteOf('a')).toBe('Note')
  })

  test('lose their pictures once they can no longer come back', async () => {
    // The pictures are noted through the background gate, which is served here by the real cache
    // functions.
    backgroundGate.serve({
      getCacheItem: Cache.getItem,
      setCacheItem: Cache.setItem,
      getCacheKeys: Cache.keys,
      removeCacheItems: Cache.removeItems,
    })
    // A new answer for each call, since the body of a Response can be read only once.
    const fetch = vi.spyOn(globalThis, 'fetch').mockImplementation(async () => Response.json({}))
    const listRemoved = async () => {
      // Forgets the earlier calls, so that each list shows the requests of its own round.
      fetch.mockClear()
      await removeDeletedPictures()
      return fetch.mock.calls.map(([url, init]) => `${init?.method} ${url}`)
    }
    for (const id of ['a', 'b', 'c']) {
      const source_specific_data = { pdf_highlight: { ombrel_file_id: `picture-${id}` } }
      await addHighlight({ id, source_specific_data })
    }
    await deleteHighlights(['b', 'c'], tap)
    await deleteHighlight('a', tap)
    // The database still holds the deleted highlights, so no picture may go yet.
    expect(await listRemoved()).toEqual([])

    await library.pressToastButton()
    // With its document, which may still be restored.
    await deleteDocumentById('doc', { ...tap, eventName: 'test', shouldDeleteChildren: true })
    expect(await listRemoved()).toEqual([])
    // Brings back 'doc' and with it 'a', whose picture therefore stays. 'b' and 'c' remain
    // deleted.
    await undoDocumentAction(library.sentEvents.at(-1)!.id, 'click')
    // With an age of 0 the database drops its deleted documents at once, as it otherwise would
    // only after a month.
    await database.getInstance().collections['documents']!.cleanup(0)
    // The first request, for 'b', fails, so its entry stays in the cache and the next round asks
    // again. 'c' is done after the first round, and the third round finds nothing left.
    fetch.mockRejectedValueOnce(new Error('offline'))
    const address = 'DELETE http://server.test/ombrel/api/delete_ombrel_public_file'
    expect(await listRemoved()).toEqual([`${address}/picture-b`, `${address}/picture-c`])
    expect(await listRemoved()).toEqual([`${address}/picture-b`])
    expect(await listRemoved()).toEqual([])
  })
})
