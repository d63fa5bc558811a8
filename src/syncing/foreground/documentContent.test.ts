/*
 * These tests follow a document's text from a stubbed server through the background's store into
 * the state that the foreground holds. Before each one, fetch is replaced, a client starts on a
 * new device, and three documents and a highlight are added. A test sets what the server has in
 * contents, asks for texts, and then reads the state or the list of requests. Several documents
 * may share one parsed id, and it is by this id that the server is asked.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import type { DocumentContentItem } from '#/syncing/background/items/contentStores'
import { makeDevice, startClient, type TestClient } from '#/syncing/testClient.node'

let client: TestClient
/**
 * By parsed id. An id that is not listed succeeds with a default text, so emptying the object
 * makes the server whole again.
 */
let contents: Record<string, Partial<DocumentContentItem> | 'missing' | 'fails'>
const requests: string[] = []

const makeDocument = (
  id: string,
  parsedDocId: number,
  fields: Partial<Document> = {},
): Document => ({
  id,
  category: 'article',
  saved_at: 1_700_000_000_000,
  parsed_doc_id: parsedDocId,
  ...fields,
})

beforeEach(async () => {
  requests.length = 0
  contents = {}
  // It has to be in place before the client starts, so that no request gets past it.
  vi.stubGlobal('fetch', async (url: string) => {
    // A request without a filter is the list of all contents, which here holds the ids 1 to 3.
    const ids = new URL(url).searchParams.get('filter[id]') ?? '1,2,3'
    requests.push(ids)
    // One failing id fails the whole request, including the others asked for with it.
    if (ids.split(',').some((id) => contents[id] === 'fails')) {
      throw new Error('socket closed')
    }
    const data = ids.split(',').flatMap((id) => {
      const content = contents[id] ?? {}
      return content === 'missing'
        ? []
        : [{ id, status: 'success', html: `<p>${id}</p>`, ...(content as object) }]
    })
    return Response.json({ data, meta: { page: {} } })
  })
  client = await startClient({
    address: 'http://127.0.0.1:1',
    device: makeDevice(),
    sessionId: 'x',
  })
  await client.documents.bulkInsert(
    [
      makeDocument('one', 1),
      makeDocument('same-as-one', 1),
      makeDocument('two', 2),
      makeDocument('highlight', 1, { category: 'highlight', parent: 'one', content: 'x' }),
    ],
    { eventName: 'documents-added' },
  )
  // Vitest runs a function that beforeEach returns after the test, which closes the client.
  return () => client.close()
})

const getStatus = (id: string) =>
  client.state.transientDocumentsData[id]?.contentRequestLoadingStatus
const getContent = (id: string) => client.state.transientDocumentsData[id]?.content
const waitForStatus = (id: string, status: string) =>
  vi.waitFor(() => expect(getStatus(id)).toBe(status))

// One text more than the limit is loaded after one and two. The unpinned one leaves, the pinned
// one stays, and the texts just asked for all remain although they exceed the limit.
test('old contents leave the memory, unless pinned, and come back from the device', async () => {
  const { MOST_HELD_CONTENTS, pinContent } = await import('#/syncing/foreground/heldContents')
  const others = Array.from({ length: MOST_HELD_CONTENTS + 1 }, (_, index) =>
    makeDocument(`other-${index}`, 100 + index),
  )
  await client.documents.bulkInsert(others, { eventName: 'documents-added' })
  // These lie beside the text in the same record, and have to outlast both its removal and its
  // return.
  const searchMatches = { content_match: 'a', title_match: null, author_match: null }
  await client.fetchDocumentContent(['one', 'two'])
  await client.updateState(
    (state) => void Object.assign(state.transientDocumentsData['one']!, { searchMatches }),
    { eventName: 'matches-shown', userInteraction: null },
  )
  pinContent('two')

  await client.fetchDocumentContent(others.map(({ id }) => id))
  await waitForStatus('other-0', 'loaded')
  expect(others.every(({ id }) => getContent(id))).toBe(true)
  expect([getContent('one'), getContent('two')]).toEqual([undefined, '<p>2</p>'])

  // Emptied here, so that the empty list at the end proves that the text came from the device.
  requests.length = 0
  await client.fetchDocumentContent(['one'])
  await waitForStatus('one', 'loaded')
  expect(client.state.transientDocumentsData['one']).toMatchObject({
    content: '<p>1</p>',
    searchMatches,
  })
  expect(requests).toEqual([])
})

test('contents are asked for once each, and shared', async () => {
  await client.fetchDocumentContent(['one', 'same-as-one', 'highlight', 'two'])
  // Three of the four documents have the parsed id 1, yet it is asked for once. The highlight gets
  // no loading status, as its text is its own.
  expect(requests).toEqual(['1,2'])
  expect([getContent('one'), getContent('same-as-one')]).toEqual(['<p>1</p>', '<p>1</p>'])
  expect(getStatus('highlight')).toBeUndefined()

  await new Promise((resolve) => setTimeout(resolve, 250))
  await client.fetchDocumentContent(['one', 'two'])
  expect(requests).toHaveLength(1)

  await new Promise((resolve) => setTimeout(resolve, 250))
  contents['2'] = { html: 'new' }
  // The second argument asks for a new version even though a text is already there.
  await client.fetchDocumentContent(['two'], true)
  expect(getContent('two')).toBe('new')
})

test('a new version is fetched also when others are asked for at the same time', async () => {
  await client.fetchDocumentContent(['one'])
  contents['1'] = { html: 'new' }
  // Neither call is awaited, so both are under way together, and the wish for a new version must
  // not get lost between them.
  client.fetchDocumentContent(['one'], true)
  client.fetchDocumentContent(['two'])
  await vi.waitFor(() => expect(getContent('two')).toBe('<p>2</p>'))
  expect(getContent('one')).toBe('new')
})

test('the content of a document that is deleted while it loads is not kept', async () => {
  // The earlier stub is kept, so that the new one can delete the document first and then answer as
  // usual.
  const answer = fetch
  vi.stubGlobal('fetch', async (url: string) => {
    await client.updateState((state) => void delete state.transientDocumentsData['two'], {
      eventName: 'document-deleted',
      userInteraction: null,
    })
    return answer(url)
  })
  await client.fetchDocumentContent(['two'])
  expect(requests).toEqual(['2'])
  expect(client.state.transientDocumentsData).toEqual({})
})

test('unfinished content is asked for until it is there', async () => {
  contents['1'] = { status: 'pending' }
  await client.fetchDocumentContent(['one'])
  // The answer carries html even while pending, but that must not be shown as the content.
  expect([getStatus('one'), getContent('one')]).toEqual(['loaded', undefined])
  contents = {}
  // No further request is made here: the client asks again by itself until the text is finished.
  await vi.waitFor(() => expect(getContent('one')).toBe('<p>1</p>'))
})

test.each([
  ['the server does not have', 'missing'],
  ['is lost on the way', 'fails'],
] as const)('content that %s can be asked for again', async (_name, problem) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  contents['1'] = problem
  await client.fetchDocumentContent(['one'])
  await waitForStatus('one', 'failed')
  contents = {}
  await new Promise((resolve) => setTimeout(resolve, 250))
  await client.fetchDocumentContent(['one'])
  expect(getContent('one')).toBe('<p>1</p>')

  // A newer version that can't be had leaves the old one readable.
  contents['1'] = problem
  await new Promise((resolve) => setTimeout(resolve, 250))
  await client.fetchDocumentContent(['one'], true)
  expect([getStatus('one'), getContent('one')]).toEqual(['loaded', '<p>1</p>'])
})

test('content that the server has parsed anew replaces the old one', async () => {
  await client.fetchDocumentContent(['one'])
  contents['1'] = { html: 'parsed anew' }
  const change = { op: 'add', path: '/documents/one/source_specific_data', value: {} } as const
  // The first operation adds the object that the second one writes into. The second one's
  // reparsed_at tells that there is a new text.
  const patch = [change, { ...change, path: `${change.path}/reparsed_at`, value: 1 }]
  await client.onBackgroundStateUpdates([{ patch, reverse: [], timestamp: 1 }])
  await vi.waitFor(() => expect(getContent('one')).toBe('parsed anew'))
})

test('a new version that an earlier run had asked for replaces the old one in memory', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  vi.spyOn(console, 'warn').mockImplementation(() => {})
  await client.fetchDocumentContent(['one', 'two'])
  contents['1'] = 'fails'
  // The background is asked directly, past the foreground, and fails. Its own next attempt then
  // has to replace the text that the foreground holds.
  await client.background.loadDocumentContentByIds(['1'], true)
  expect(getContent('one')).toBe('<p>1</p>')
  contents['1'] = { html: 'new' }
  await vi.waitFor(() => expect(getContent('one')).toBe('new'))
  expect(getContent('two')).toBe('<p>2</p>')
})

// The list brings no word tables. A text that has changed loses its old table, which would no
// longer fit it, while an unchanged text keeps its own.
test('the list of all contents renews texts in memory, and leaves the others their word tables', async () => {
  const tts = { voice: { word_boundaries_v3_chunked: {} } }
  contents = { 1: { tts }, 2: { tts } }
  await client.fetchDocumentContent(['one', 'two'])
  contents = { 1: { html: 'new' } }
  await client.background.loadDocumentContentInBackground()
  await vi.waitFor(() => expect(getContent('one')).toBe('new'))
  expect(client.state.transientDocumentsData['one']!.tts).toBeUndefined()
  expect(client.state.transientDocumentsData['two']).toMatchObject({ content: '<p>2</p>', tts })
})

// Four documents have content of their own, but 2 has failed and 3 belongs to the feed, which
// leaves the two that share the parsed id 1.
test('the contents of the library are indexed, those of feed items and failed ones are not', async () => {
  contents['2'] = { status: 'fail' }
  await client.documents.bulkInsert([makeDocument('feed-item', 3, { triage_status: 'feed' })], {
    eventName: 'documents-added',
  })
  await client.background.loadDocumentContentInBackground()
  await vi.waitFor(() => expect(client.indexedDocuments).toHaveLength(2))
  expect(client.indexedDocuments).toMatchObject([
    { id: 'one', html_content: '<p>1</p>' },
    { id: 'same-as-one', html_content: '<p>1</p>' },
  ])

  await client.background.clearAllDocumentContentStores()
  // After the stores are cleared the texts are indexed once more, so the count goes from two to
  // four.
  await vi.waitFor(() => expect(client.indexedDocuments).toHaveLength(4))
})
