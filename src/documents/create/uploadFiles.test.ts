import { beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest'
import { getRefusal } from '#/documents/create/uploadFile'
import { uploadFiles } from '#/documents/create/uploadFiles'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { shownAlerts } from '#/platform/alerts/index.node'
import type { PickedFile } from '#/platform/filePicker/types'

// Runs before the imports, so the address is already set when the modules load.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

test.each([
  ['book.pdf', 'application/pdf', 600_000_000, 'book.pdf is too big. Max file size: 500MB'],
  ['book.pdf', 'application/pdf', 0, 'book.pdf is too big. Max file size: 500MB'],
  ['a.png', 'application/octet-stream', 1, 'a.png is not a PDF, EPUB or an CSV file.'],
  ['A.OPML', 'application/octet-stream', 1, undefined],
  ['book.pdf', 'application/pdf', 500_000_000, undefined],
])('%s of type %s with %i bytes', (name, mimeType, size, refusal) => {
  expect(getRefusal({ name, mimeType, size })).toBe(refusal)
})

describe('uploading', () => {
  const file = (name: string, mimeType = 'application/pdf'): PickedFile => ({
    name,
    mimeType,
    size: 3,
    uri: 'data:,abc',
    release: async () => {},
  })

  const requests: string[] = []
  let library: TestLibrary
  beforeEach(async () => {
    library = await startTestLibrary()
    requests.length = 0
    vi.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      const url = String(input)
      // Reading the picked file also goes through `fetch`; it is answered but left out of
      // `requests`, which holds only what goes over the network.
      if (url.startsWith('data:')) {
        return new Response('abc')
      }
      const body =
        init?.body instanceof Blob
          ? `${init.body.type} ${await init.body.text()}`
          : (init?.body ?? '')
      requests.push(`${init?.method ?? 'GET'} ${url} ${body}`.trim())
      // One body serves all requests: the signing step reads `url` and `file_id` from it. Only
      // that step carries the file name in its address, so a name starting with `bad` is refused
      // there, before anything is stored.
      return Response.json(
        { url: 'http://storage.test/1', file_id: 'f' },
        { status: url.includes('file_name=bad') ? 403 : 200 },
      )
    })
  })

  test('puts the file into the storage and tells the server of it', async () => {
    await uploadFiles([file('a&b.opml', 'text/xml')])
    // The `&` in the name has to be encoded in the address, where it would otherwise start a new
    // parameter; in the JSON body it stays as it is.
    expect(requests).toEqual([
      'GET http://server.test/ombrel/api/sign_s3?file_name=a%26b.opml&type=text%2Fxml',
      'PUT http://storage.test/1 text/xml abc',
      'POST http://server.test/ombrel/upload_files/ {"content_type":"text/xml","ombrel_file_id":"f","file_name":"a&b.opml"}',
    ])
    expect(library.toasts).toEqual([
      'Uploading a&b.opml...',
      'Upload successful! More than 10 feeds may take a bit longer',
    ])
  })

  test.each([
    ['a tunnel', 60_000, 'Upload successful'],
    ['an hour', 3_600_000, 'Oops! Failed to upload file b.pdf'],
  ])(
    'asks for the same document again while the answer is lost: %s',
    async (_, goneForMs, said) => {
      // The clock is faked as well as the timers, since both the code's five-minute limit and
      // `backAt` are compared with `Date.now()`.
      vi.useFakeTimers()
      onTestFinished(() => void vi.useRealTimers())
      const answer = vi.mocked(fetch).getMockImplementation()!
      const backAt = Date.now() + goneForMs
      vi.mocked(fetch).mockImplementation(async (input, init) => {
        // The request is recorded before its answer is lost, as if the server had received it.
        // Asking goes on every 3 s: after a minute an answer gets through, while an hour outlasts
        // the five minutes.
        const response = await answer(input, init)
        if (init?.method === 'POST' && Date.now() < backAt) {
          throw new TypeError('Failed to fetch')
        }
        return response
      })
      const uploading = uploadFiles([file('b.pdf')])
      await vi.advanceTimersByTimeAsync(600_000)
      await uploading
      expect(library.toasts.slice(1)).toEqual([said])
      // Signing, storing and registering make three different lines. Every repeated registration
      // equals the first, with the same file id, so the set doesn't grow.
      expect(new Set(requests).size).toBe(3)
    },
  )

  test('goes on with all files once a broken connection is back', async () => {
    vi.useFakeTimers()
    onTestFinished(() => void vi.useRealTimers())
    const answer = vi.mocked(fetch).getMockImplementation()!
    let backAt = 0
    vi.mocked(fetch).mockImplementation(async (input, init) => {
      // The first attempt to store breaks the connection for 5 s, and only that one, as `backAt`
      // is no longer 0 afterwards. The file then starts over with signing, which fails at 0 s and
      // 3 s and succeeds at 6 s.
      if (init?.method === 'PUT' && backAt === 0) {
        backAt = Date.now() + 5000
      }
      // The file itself lies on the device and stays readable without a connection.
      if (Date.now() < backAt && !String(input).startsWith('data:')) {
        throw new TypeError('Failed to fetch')
      }
      return answer(input, init)
    })
    const uploading = uploadFiles([file('a.pdf'), file('b.pdf'), file('c.pdf')])
    await vi.advanceTimersByTimeAsync(60_000)
    await uploading
    expect(library.toasts.filter((it) => it === 'Upload successful')).toHaveLength(3)
  })

  test('hands an exported list to its importer', async () => {
    await uploadFiles([file('links.csv', 'text/csv')])
    // The importer gets just these three fields, without the `release` function of the picked
    // file.
    expect(library.backgroundCalls[0]).toEqual([
      'uploadInstapaperCSV',
      { name: 'links.csv', mimeType: 'text/csv', uri: 'data:,abc' },
    ])
    expect(library.toasts).toEqual(['Uploading links.csv...', 'Upload successful'])
  })

  test('names what a list holds and the library has not taken', async () => {
    const answer = vi.mocked(fetch).getMockImplementation()!
    vi.mocked(fetch).mockImplementation(async (input, init) =>
      String(input).endsWith('/ombrel/upload_files/')
        ? Response.json({ left_out: ['Columns: cover', 'Pages that you have deleted: 2'] })
        : answer(input, init),
    )
    // With this type the list is not handed to the importer but stored like any other file, so
    // what was left out comes with the answer to the registration.
    await uploadFiles([file('links.csv', 'application/octet-stream')])
    expect(library.toasts.at(-1)).toBe('Upload successful')
    expect(shownAlerts.at(-1)).toMatchObject({
      title: 'Left out of links.csv',
      message: 'Columns: cover\nPages that you have deleted: 2',
    })
  })

  test('whatever is refused keeps no other back, and is named when all is done', async () => {
    await uploadFiles([file('bad.pdf'), file('b.pdf')])
    expect(requests).toContain('PUT http://storage.test/1 application/pdf abc')
    // The failure comes last although `bad.pdf` was tried first, because failures are told only
    // after the whole batch.
    expect(library.toasts.slice(-2)).toEqual([
      'Upload successful',
      'Oops! Failed to upload file bad.pdf',
    ])

    // A failure from before the batch, as `uploadFile` passes on for a refused file. Alone, it is
    // told in a toast with its own reason.
    const picture = { uri: 'a', name: 'a.png', reason: 'a.png is not a PDF, EPUB or an CSV file.' }
    await uploadFiles([file('b.pdf')], [picture])
    expect(library.toasts.at(-1)).toBe(picture.reason)
    await uploadFiles([file('bad.pdf')], [picture])
    // Two failures share one alert, the earlier one first. Where there is no reason, the bare file
    // name stands in its line.
    expect(shownAlerts.at(-1)).toMatchObject({
      title: 'Oops! Failed to upload 2 files',
      message: `${picture.reason}\nbad.pdf`,
    })
  })
})
