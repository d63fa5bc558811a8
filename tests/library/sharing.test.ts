/*
 * Checks what sharing offers for documents whose own address is of no use to others, how the
 * public page lays out its text, and that a slow sending is not repeated. Where a test needs a
 * special document, it is prepared through `TestClient` or `server.controls` before a page opens,
 * so the first load can already show it.
 */
import { expect, test } from 'vitest'
import { TestClient } from '../../server/testClient'
import { serveApp } from '../app'
import { openBrowser } from '../chromium'
import { openAsPhone } from '../openAsPhone'

test('an uploaded file, whose address opens for its owner alone, is shared by its public page', async () => {
  const server = await serveApp()
  const client = new TestClient(server)
  const file = await (await fetch(`${server.address}/samples/report.pdf`)).bytes()
  await client.upload('Report.pdf', file)
  const { documents } = await client.pull()
  const { title } = Object.values(documents).find(({ source }) => source === 'Ombrel upload')!
  const phone = await openAsPhone(server, { permissions: ['clipboard-read', 'clipboard-write'] })
  const row = phone.page.getByRole('article', { name: title! }).first()
  await phone.tap(row.getByRole('button').last())
  await phone.tap('Share document')
  // This entry shows that the menu is open; without it, the absence of the next one would prove
  // nothing.
  await phone.sees('Share with annotations')
  await phone.seesNo('Share original URL')
  await phone.tap('Back')
  await phone.tap('Share document')
  await phone.tap('Share link to public version')
  await phone.glimpses('Copied')
  const address = await phone.page.evaluate(() => navigator.clipboard.readText())
  // A plain fetch carries no sign-in from the phone, so status 200 means that the page opens for
  // others. The link may be copied before the server has the change, hence the poll.
  await expect.poll(async () => (await fetch(address)).status).toBe(200)

  // Without a connection, switching the link off and on has to wait until it can be sent, and the
  // messages say so in both directions.
  await phone.page.context().setOffline(true)
  await phone.tap(row.getByRole('button').last())
  await phone.tap('Share document')
  await phone.tap('Disable link to public version')
  await phone.tap('Disable public link')
  await phone.glimpses('The link still works until this is sent')
  await phone.tap(row.getByRole('button').last())
  await phone.tap('Share document')
  await phone.tap('Share link to public version')
  await phone.glimpses('The link will work once this is sent')
})

test('a post that has no page but its feed is shared by its public page, and has no original to view', async () => {
  const server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  const { id, title } = Object.values(documents).find((it) =>
    it.title?.startsWith('Getting Started'),
  )!
  // The address is the feed's own with a fragment for the post, so there is no page of the post to
  // offer.
  const url = 'https://notices.example/feed.xml#post-38d2c1f0a9b8e7d6'
  server.controls.changeDocument(server.account.email, id, { url })
  const phone = await openAsPhone(server)
  await phone.longPress(phone.page.getByRole('article', { name: title! }))
  await phone.sees('Share document')
  await phone.seesNo('View original')
  await phone.tap('Share document')
  await phone.sees('Share with annotations')
  await phone.seesNo('Share original URL')
})

test('the public page sets each text from the side on which its script begins', async () => {
  const server = await serveApp()
  const { documents } = await new TestClient(server).pull()
  const { id } = Object.values(documents).find(({ title }) => title === 'مقهى الكتب المستعملة')!
  const passage = { category: 'highlight', parent: id, content: 'العم سليم', saved_at: 1 } as const
  server.controls.changeDocument(server.account.email, 'passage', passage)
  server.controls.changeDocument(server.account.email, id, { sharedAt: 1, children: ['passage'] })
  const page = await (await openBrowser()).newPage()
  await page.goto(`${server.address}/ombrel/shared/${id}`)

  const sides = await page.locator('h1, h2, blockquote').evaluateAll((elements) =>
    elements.map((element) => {
      const text = document.createRange()
      // The range measures the text itself, whereas the element's box can be wider. In a quote the
      // paragraph inside is taken, since a range around the whole paragraph would include its box.
      // With a box from 0 to 300 and text from 180 to 300, the gaps are 180 and 0, hence 'right'.
      text.selectNodeContents(element.querySelector('p') ?? element)
      const [line, box] = [text.getBoundingClientRect(), element.getBoundingClientRect()]
      return line.left - box.left > box.right - line.right ? 'right' : 'left'
    }),
  )
  expect(sides).toEqual(['right', 'right', 'right', 'left', 'right'])
})

test('a document is sent to an e-reader once, however often it is tapped meanwhile', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const path = '/ombrel/api/send_to_kindle/'
  let requestCount = 0
  phone.page.on('request', (request) => {
    requestCount += Number(request.url().includes(path))
  })
  // Keeps the first sending open for 8 seconds, so that the second tap falls within it; the count
  // at the end must still be 1.
  server.controls.orderFault({ path, delayMs: 8000 })
  const row = phone.page.getByRole('article').first()
  await phone.tap(row.getByRole('button').last())
  await phone.tap('Send to Kindle')
  await phone.glimpses('Loading')
  await phone.back()
  await phone.tap(row.getByRole('button').last())
  await phone.tap('Send to Kindle')
  await phone.glimpses('Sent to Kindle successfully')
  await phone.seesNo('Send to Kindle')
  expect(requestCount).toBe(1)
})
