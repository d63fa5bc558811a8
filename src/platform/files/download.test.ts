/*
 * Tests when a browser download gives up, with a faked clock, file system and `fetch`. A slow line
 * must be allowed to finish, while one that stays silent must end in an error, and a file begun by
 * then must be removed.
 */
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { documentsDirectory, downloadFile } from './index.web'

const removed: string[] = []
/**
 * Returns itself for any folder, so a path of any depth works; removals are noted by name.
 */
const directory: Record<string, unknown> = {
  getDirectoryHandle: async () => directory,
  getFileHandle: async () => ({ createWritable: async () => new WritableStream() }),
  removeEntry: async (name: string) => void removed.push(name),
}

beforeEach(() => {
  removed.length = 0
  vi.stubGlobal('navigator', { storage: { getDirectory: async () => directory } })
  // Timers alone are faked; promises and streams run as usual.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
})

/**
 * Settles by the signal alone: a download that never aborts would hang here.
 */
const untilAborted = (signal?: AbortSignal | null) =>
  new Promise<never>((_, reject) =>
    signal?.addEventListener('abort', () => reject(new Error('given up'))),
  )

/** A piece every 20 seconds, and then the end, or silence. */
function answerSlowly(signal?: AbortSignal | null, endsInSilence = false): Response {
  let pieces = 0
  return new Response(
    new ReadableStream({
      async pull(controller) {
        // Ten pieces at 20 seconds each make 200 seconds.
        if (pieces === 10) {
          return endsInSilence ? untilAborted(signal) : controller.close()
        }
        pieces += 1
        await new Promise((resolve) => setTimeout(resolve, 20_000))
        controller.enqueue(new Uint8Array(1))
      },
    }),
  )
}

test.each<[string, typeof fetch, unknown, string[]]>([
  ['a slow line brings all of it', async (_, init) => answerSlowly(init?.signal), 200, []],
  ['no answer comes', (_, init) => untilAborted(init?.signal), 'Error: given up', []],
  [
    'the line falls silent midway',
    async (_, init) => answerSlowly(init?.signal, true),
    'Error: given up',
    ['a.pdf'],
  ],
])('a download in a browser when %s', async (_name, answer, outcome, removedFiles) => {
  vi.stubGlobal('fetch', answer)
  const download = downloadFile('http://server.test/', `${documentsDirectory}a.pdf`).then(
    ({ status }) => status,
    String,
  )
  // Goes past the 200 seconds of pieces and leaves another 100 in which silence must be noticed.
  await vi.advanceTimersByTimeAsync(300_000)
  // A settled download comes first in the race; one that still hangs loses to the plain text, so
  // the test fails instead of waiting.
  expect(await Promise.race([download, 'still waiting'])).toBe(outcome)
  expect(removed).toEqual(removedFiles)
})
