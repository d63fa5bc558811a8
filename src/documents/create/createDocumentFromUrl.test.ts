import { expect, onTestFinished, test, vi } from 'vitest'
import { createDocumentFromUrl, resumeSavingLinks } from '#/documents/create/createDocumentFromUrl'
import { startTestLibrary } from '#/documents/testLibrary'
import { forgetAllLinks, listUnsavedLinks } from '#/store/unsavedLinks'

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
  // Noted among the background calls, so that the expected list also proves the order: queued
  // updates are pushed before the link is sent.
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => {
    backgroundCalls.push(['save'])
    return answer()
  })
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  const saving = createDocumentFromUrl({ url: 'https://example.com/' })
  await vi.advanceTimersByTimeAsync(40_000)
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

test('links that had no connection are saved once there is one, a refused one waits', async () => {
  const { toasts } = await startTestLibrary()
  forgetAllLinks()
  let answer = async () => Response.json({}, { status: 400 })
  // Calls whatever `answer` holds at that moment, so assigning a new function changes the server's
  // behaviour for later tries.
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => answer())
  const add = (name: string) => createDocumentFromUrl({ url: `https://example.com/${name}` })
  await add('refused')
  answer = async () => {
    throw new TypeError('Failed to fetch')
  }
  await add('one')
  await add('two')
  resumeSavingLinks()
  await expect.poll(() => listUnsavedLinks().every(({ hasFailed }) => hasFailed)).toBe(true)
  // One toast for each first try; the links resumed above already had a known failure, and a
  // repeated one is not told again.
  expect(toasts).toHaveLength(3)

  answer = async () => Response.json({ id: 'saved' })
  resumeSavingLinks()
  await expect
    .poll(() => listUnsavedLinks().map(({ url }) => url))
    .toEqual(['https://example.com/refused'])
  expect(toasts.slice(3)).toEqual(['Document saved.', 'Document saved.'])
})

test.each([
  ['gave no answer', undefined, true],
  ['was starting', 503, true],
  ['refused it', 403, false],
])('a link is tried again by itself when the server %s: %s', async (_, status, isSaved) => {
  const { toasts } = await startTestLibrary()
  forgetAllLinks()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => void vi.useRealTimers())
  let answer = async () => {
    if (!status) {
      throw new TypeError('Failed to fetch')
    }
    return Response.json({}, { status })
  }
  vi.spyOn(globalThis, 'fetch').mockImplementation(() => answer())
  await createDocumentFromUrl({ url: 'https://example.com/' })
  // The first try fails at once and the next follows after 15 s, which fails too. The one after
  // that is due at about 30 s, within the second 20 s below, when the answer is a good one. A
  // refusal sets no timer.
  await vi.advanceTimersByTimeAsync(20_000)
  // It waits where links are added, also while it is tried again.
  expect(listUnsavedLinks()).toMatchObject([{ hasFailed: true }])
  answer = async () => Response.json({ id: 'saved' })
  await vi.advanceTimersByTimeAsync(20_000)
  expect(listUnsavedLinks()).toHaveLength(isSaved ? 0 : 1)
  // The first toast told of the failure; the failed second try added none.
  expect(toasts.slice(1)).toEqual(isSaved ? ['Document saved.'] : [])
})
