/*
 * Takes a PDF and a video through one session on the phone. What is done in the web views is
 * checked in three places: on the page, on the server, which must receive the progress, and in the
 * file that is shared. The PDF's page is fetched again after its process was taken, because the
 * old one is closed by then.
 */
import { expect, test } from 'vitest'
import { idOf } from '../../server/sample-library/sampleShelf'
import { serveApp } from '../app'
import { startPhone } from './phone'
import { isWebView, type View } from './screen'

/**
 * Makes a target for one kind of web view, as PDFs and other documents have views with different
 * labels.
 */
const webView = (label: string) => (view: View) =>
  isWebView(view) && view.props['accessibilityLabel'] === label

test('a PDF is highlighted, turned by a volume key and shared; a video plays from a line', async () => {
  const server = await serveApp({ appFolder: undefined })
  const report = 'How Quiet Is a Library? A Year of Measurements'
  const video = 'How a Mechanical Clock Keeps Time'
  const [reportId, videoId] = [idOf(report), idOf('https://www.youtube.com/watch?v=clkTk0bench')]
  for (const id of [reportId, videoId]) {
    // To the top of the inbox.
    const now = Date.now()
    server.controls.changeDocument(server.account.email, id, {
      saved_at: now,
      last_status_update: now,
    })
  }
  const phone = await startPhone(server, { brand: 'Onyx' })
  const onServer = (id: string) => server.controls.readDocument(server.account.email, id)

  await phone.tap(report)
  const pages = await phone.webPage(webView('PDF'))
  await pages.locator('.textLayer').getByText('Nandakumar').dblclick()
  await phone.tap('Highlight')
  await pages.locator('[data-highlight-id]').waitFor()
  // Measured from the top of the visible area, so the number falls as the reader moves on. If it
  // was 800, it must drop below 400 after "down" and exceed 400 again after "up".
  const getTopOfPage = async (number: number) =>
    (await pages.locator(`.page[data-page-number="${number}"]`).boundingBox())!.y
  const secondTop = await getTopOfPage(2)
  phone.pressVolumeKey('down')
  await expect.poll(() => getTopOfPage(2)).toBeLessThan(secondTop / 2)
  // A depth of 0 counts as not found, so this waits for real progress.
  await phone.waitFor('the progress', () => onServer(reportId)?.readingPosition?.scrollDepth)
  phone.pressVolumeKey('up')
  await expect.poll(() => getTopOfPage(2)).toBeGreaterThan(secondTop / 2)

  // Listens before the process is taken, as the event could otherwise pass unheard.
  const isClosed = pages.waitForEvent('close')
  await phone.takeProcess(webView('PDF'))
  await isClosed
  await (await phone.webPage(webView('PDF'))).locator('[data-highlight-id]').waitFor()
  await phone.tap('Document actions')
  await phone.tap('Download with annotations')
  const { content } = await phone.waitFor('the copy', () => phone.device.shared[0])
  // Latin-1 gives one character for each byte, so binary data can be searched, and the flag `s`
  // lets the dots run across line breaks.
  expect(content.toString('latin1')).toMatch(/^%PDF.*\/Subtype \/Highlight.*%%EOF\s*$/s)
  phone.back()
  await phone.seesNo(isWebView)

  await phone.tap(video)
  const transcript = await phone.webPage(webView('Document'))
  transcript.setDefaultTimeout(60_000)
  await transcript.getByText('There is a weight').tap()
  // Waits until a line with another start is the current one, which takes a video that really runs
  // on.
  await transcript.locator('.youtube-current-teleprompter:not([data-qv-start="4.5"])').waitFor()
  phone.back()
  await phone.waitFor(
    'the progress',
    () => (onServer(videoId)?.readingPosition?.scrollDepth ?? 0) > 0.04,
  )
})
