/*
 * Checks which status and toasts each kind of server answer leads to, and what request is sent.
 * Two of the cases have bodies that are not JSON, one of them with status 500, and both must end
 * as 'error'.
 */
import { expect, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import { sendToKindle } from '#/library/document-actions/sendToKindle'

// Hoisted above the imports, so the server address is in place even for modules that read it while
// loading.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

test.each([
  ['success', Response.json({ status: 'success' }), ['Sent to Kindle successfully']],
  ['already_sent', Response.json({ status: 'already_sent' }), []],
  ['error', new Response('', { status: 500 }), ['Failed to send to Kindle']],
  ['error', new Response('no JSON'), ['Failed to send to Kindle']],
])('a document that is sent: %s', async (status, answer, toasts) => {
  const library = await startTestLibrary()
  const fetch = vi.spyOn(globalThis, 'fetch').mockResolvedValue(answer)
  expect(await sendToKindle('a/b', true)).toBe(status)
  expect(library.toasts).toEqual(toasts)
  const [address, request] = fetch.mock.calls[0]!
  // The id "a/b" has to arrive as "a%2Fb"; an unescaped slash would split it into two path
  // segments.
  expect([address, request!.body]).toEqual([
    'http://server.test/ombrel/api/send_to_kindle/a%2Fb',
    '{"force":true}',
  ])
})
