import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { getFilePath, loadDocument } from '#/foundations/documents/documentFiles'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { getFileInfo, writeFileAsText } from '#/platform/files'
import { wipeNodeDevice } from '#/platform/nodeDevice'

const fetchMock = vi.fn<typeof fetch>()

vi.mock('#/foundations/build/buildSettings', async (importOriginal) => {
  const { buildSettings } =
    await importOriginal<typeof import('#/foundations/build/buildSettings')>()
  return { buildSettings: { ...buildSettings, SERVER_BASE_URL: 'https://server.example' } }
})

beforeEach(() => {
  wipeNodeDevice()
  vi.stubGlobal('fetch', fetchMock.mockReset())
  vi.useFakeTimers()
})
afterEach(() => {
  vi.unstubAllGlobals()
  vi.useRealTimers()
})

test('a file is downloaded once, in the name of the user', async () => {
  await sessionIdStore.set('abc')
  fetchMock.mockResolvedValue(new Response('%PDF'))
  expect(await loadDocument(12, '.pdf')).toBe(true)
  expect(await loadDocument(12, '.pdf')).toBe(true)
  expect(fetchMock.mock.calls).toEqual([
    [
      'https://server.example/ombrel/document_raw_content/12',
      expect.objectContaining({ headers: { MOBILESESSION: 'abc' } }),
    ],
  ])
})

test('an empty file, left by a download that broke off, is fetched again', async () => {
  await writeFileAsText(getFilePath(12, '.pdf'), '')
  fetchMock.mockResolvedValue(new Response('%PDF'))
  expect(await loadDocument(12, '.pdf')).toBe(true)
  expect(await getFileInfo(getFilePath(12, '.pdf'))).toMatchObject({ size: 4 })
})

test('a refused answer and an empty one give no document', async () => {
  fetchMock.mockResolvedValueOnce(new Response('no such file', { status: 404 }))
  expect(await loadDocument(12, '.pdf')).toBe(false)
  expect(await getFileInfo(getFilePath(12, '.pdf'))).toMatchObject({ exists: false })

  fetchMock.mockResolvedValueOnce(new Response(''))
  const result = loadDocument(12, '.pdf')
  await vi.advanceTimersByTimeAsync(3000)
  expect(await result).toBe(false)
})

test.each(['../other', 'a/b', 'a\\b'])('the id %s leads to no file', async (id) => {
  await expect(loadDocument(id)).rejects.toThrow("can't name a file")
})
