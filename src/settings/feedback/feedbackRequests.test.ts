/*
 * Checks what the feedback requests send and which toasts they leave, with `fetch` replaced in
 * each test. One library with a single document serves all tests, so its toasts pile up and the
 * tests look at the last ones.
 */
import { afterEach, beforeAll, expect, test, vi } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { createLinearIssue, markFeedAsPartial } from '#/settings/feedback/feedbackRequests'

vi.mock('#/foundations/network/serverBaseUrl', () => ({
  getServerBaseUrl: () => 'https://server.example',
}))

let library: TestLibrary
beforeAll(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc', url: 'https://a.example/x' })
})
// Without this, the `fetch` of one test would still be there in the next.
afterEach(() => void vi.unstubAllGlobals())

test('a parsing report names its document, and holds no real line break', async () => {
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => new Response('{}'))
  vi.stubGlobal('fetch', fetch)
  expect(await createLinearIssue('doc', 'One\r\nTwo')).toBe(true)
  // `String.raw` keeps the backslash and the `n` as two characters, which must still be there
  // after the JSON is parsed.
  expect(JSON.parse(String(fetch.mock.calls[0]![1].body))).toEqual({
    title: 'Parsing glitch: doc',
    description: String.raw`One\nTwo\n\nDocument url: https://a.example/x\nDocument in admin: https://corvalen.example/admin/ombrel/document/doc`,
  })
})

test('a feed that gives only the beginnings is reported by its document', async () => {
  // Handed out one per call: the first report succeeds, the second gets the 503.
  const answers = [new Response('{}'), new Response('', { status: 503 })]
  const fetch = vi.fn(async (_url: string, _init: RequestInit) => answers.shift())
  vi.stubGlobal('fetch', fetch)
  expect([await markFeedAsPartial('doc'), await markFeedAsPartial('doc')]).toEqual([true, false])
  expect(fetch.mock.calls[0]![0]).toBe('https://server.example/ombrel/api/report_partial_feed')
  expect(fetch.mock.calls[0]![1].body).toBe('{"docId":"doc"}')
  expect(library.toasts.slice(-2)).toEqual([
    'Partial feed content reported',
    'Oops! Failed to report partial feed (code: 503)',
  ])
})

// A `TypeError` carries no status, hence "unknown". The document "gone" is missed before any
// request is made.
test.each([
  ['doc', 'Oops! Failed to report parsing error (code: unknown)'],
  ['gone', 'Document not found!'],
])('without a connection, a report on "%s" says: %s', async (docId, toast) => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('Failed to fetch')))
  expect(await createLinearIssue(docId, 'Text')).toBe(false)
  expect(library.toasts.at(-1)).toBe(toast)
})
