/*
 * Walks the phone through a discovery of documents while the server spoils chosen answers, then
 * through saving one of the finds, which fails first and succeeds on the second tap. The three
 * faults are ordered after the app has opened and before the discovery starts, so that they meet
 * its requests. The last steps leave the discovery and check that the phone has collected no
 * errors on the way.
 */
import { expect, test } from 'vitest'
import { serveApp } from '../app'
import { openAsPhone } from '../openAsPhone'

test('discovery gets over lost pages and a failed save, and runs nothing of a summary', async () => {
  const server = await serveApp()
  const { controls } = server
  controls.isInUse = true
  const phone = await openAsPhone(server)
  controls.orderFault({ path: '/marlowick_documents?page=1', status: 500 })
  controls.orderFault({ path: '/marlowick_documents?page=3', body: 'no JSON' })
  controls.orderFault({ path: '/ombrel/api/add/', status: 500 })
  await phone.tap('Add document')
  await phone.tap('Discover new documents')
  await phone.tap('Try again')
  const item = (name: string | RegExp) => phone.page.getByRole('article', { name })
  const summary = (name: string | RegExp) => item(name).getByTitle('Summary').contentFrame()
  const marked = phone.page.getByTitle('Summary').first().contentFrame().locator('span').first()
  expect(await marked.evaluate((it) => getComputedStyle(it).backgroundColor)).toBe(
    'rgba(247, 220, 31, 0.15)',
  )
  const firstSummary = phone.page.getByTitle('Summary').first()
  await expect
    .poll(async () => (await firstSummary.boundingBox())?.height, { timeout: 40_000 })
    .toBeGreaterThan(170)

  await phone.sees('Add PDF to Ombrel')
  await phone.sees('Add tweet to Ombrel')
  await phone.tap('Try again')
  await phone.tap('Add EPUB to Ombrel')
  await phone.glimpses(/Failed to save document/)
  const hostile = summary('A Summary That Tries Things')
  await hostile.getByText('Nothing but this sentence may show.').waitFor()
  // count() doesn't wait, so the wait for the sentence has to come first: in a frame that is still
  // empty, zero would prove nothing.
  expect(
    await hostile
      .locator('body :is(script, style, meta, iframe, embed, [onerror], [href])')
      .count(),
  ).toBe(0)

  await phone.tap('Add EPUB to Ombrel')
  await phone.glimpses('Link saved to Inbox')
  await phone.tap('Open')
  await phone.seesNo('Latest Marlowick')
  await phone.cannotReach('Library actions')
  expect(phone.errors).toEqual([])
})
