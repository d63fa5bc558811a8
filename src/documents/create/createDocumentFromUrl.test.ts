import { expect, onTestFinished, test, vi } from 'vitest'
import { createDocumentFromUrl } from '#/documents/create/createDocumentFromUrl'
import { startTestLibrary } from '#/documents/testLibrary'

vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

test.each<[string, () => Promise<Response>]>([
  ['no answer comes', () => new Promise(() => {})],
  [
    'the answer breaks off without an end',
    async () => new Response(new ReadableStream({ pull: () => new Promise(() => {}) })),
  ],
])('a link is told to be lost when %s', async (_name, answer) => {
  const { toasts, backgroundCalls } = await startTestLibrary()
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => {
    backgroundCalls.push(['save'])
    return answer()
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const saving = createDocumentFromUrl({ url: 'https://example.com/' })
  await vi.advanceTimersByTimeAsync(60_000)
  expect(toasts).toEqual(['Oops! Failed to save document (code: unknown)'])
  expect(await saving).toBeUndefined()
  expect(backgroundCalls).toEqual([
    // A deletion of this page that still waits would take the new document along.
    ['pushAllQueuedUpdates', 10_000],
    ['save'],
    // The server may have saved it all the same.
    ['pollLatestState', 10],
  ])
})
