// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, onTestFinished, test, vi } from 'vitest'
import { startTestLibrary } from '#/documents/testLibrary'
import type { Document } from '#/foundations/documents/documentTypes'
import { startTestPage } from '#/reading/page/testPage'
import { useSavePlayedFile } from '#/reading/progress/useSavePlayedFile'

// It draws on a canvas as soon as it is loaded.
vi.mock('lottie-web/build/player/lottie_light', () => ({ default: {} }))

test('a text that was left while its episode played is told the place again', async () => {
  const library = await startTestLibrary()
  await library.addDocuments({ id: 'doc' })
  // The throttle in the hook measures time with `Date` as well as timers, so both have to be faked
  // together.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  onTestFinished(() => void vi.useRealTimers())
  const setPlayedFile = vi.fn(async () => {})
  const page = startTestPage({ setPlayedFile })
  const url = 'https://a.example/1.mp3'
  const initialProps = await library.getDocument('doc')
  const { rerender } = renderHook((doc: Document | null) => useSavePlayedFile(doc, doc !== null), {
    initialProps,
  })
  // The first call of a throttle goes through at once, so 700 is in the library before the text is
  // left.
  await page.tell('file-played', { docId: 'doc', file: { url, seconds: 700 } })
  rerender(null)
  // Without a document the hook has no id to match, so this moment is ignored and 700 stays
  // stored.
  await page.tell('file-played', { docId: 'doc', file: { url, seconds: 700.3 } })
  await vi.advanceTimersByTimeAsync(10_000)
  // Leaving emptied the hook's list of its own places, so the stored 700 counts as news and is
  // pushed to the page.
  rerender(await library.getDocument('doc'))
  await vi.advanceTimersByTimeAsync(0)
  expect(setPlayedFile).toHaveBeenCalledWith({ url, seconds: expect.closeTo(700, 0) })
})
