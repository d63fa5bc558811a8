/*
 * Checks that the picture of a highlighted area is posted as a PNG file to the path for a new or
 * an existing one, and that a failed request ends in a toast and `undefined`, not in an error.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { convertHtmlToText } from '#/documents/highlights/convertHtmlToText'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { upsertPDFHighlightImage } from '#/other-clients/highlights'

// Hoisted code runs before the imports, so the address is set by the time a module could read it.
vi.hoisted(() => {
  process.env.EXPO_PUBLIC_SERVER_BASE_URL = 'http://server.test'
})

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  convertHtmlToText.register(async (html) => `converted ${html}`)
})

test.each([
  [false, 'upload_highlight_image/', 'Oops! Failed to save highlight'],
  [true, 'update_highlight_image/h', 'Oops! Failed to update highlight'],
])('the picture of a highlighted area is sent; there is one: %s', async (isUpdate, path, toast) => {
  const picture = { highlightId: 'h', base64Img: 'data:image/png;base64,YWJj', isUpdate }
  const fetch = vi.spyOn(globalThis, 'fetch').mockResolvedValueOnce(Response.json({ id: 'f' }))
  expect(await upsertPDFHighlightImage(picture)).toEqual({ id: 'f' })
  const [url, init] = fetch.mock.calls[0]!
  expect(url).toBe(`http://server.test/ombrel/api/${path}`)
  const file = (init!.body as FormData).get('highlight_image') as File
  expect([file.name, file.type, await file.text()]).toEqual(['h.png', 'image/png', 'abc'])

  // The same call now fails. Exactly one toast in the list also shows that the successful call
  // made none.
  fetch.mockRejectedValueOnce(new Error('offline'))
  expect(await upsertPDFHighlightImage(picture)).toBeUndefined()
  expect(library.toasts).toEqual([toast])
})
