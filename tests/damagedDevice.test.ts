/*
 * Damages the app's stored databases between two visits and checks that the app recovers. An
 * archived document is first kept from reaching the server, so that its change exists on the
 * device alone when the library is damaged; it must still be sent afterwards. The settings are
 * damaged last, and the library must open as before.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { serveApp } from './app'
import { openAsPhone } from './openAsPhone'

const PUSH = { method: 'POST', path: '/ombrel/api/state/update/' }

/** Overwrites a page of a database while the app is closed, through the app's own worker. */
const damage = (page: Page, name: string, pageNumber: string) =>
  page.evaluate(
    async ([name, pageNumber]) => {
      const worker = new Worker('/sqlite/worker.js', { type: 'module', name: 'databases' })
      // Fills the page with FF bytes of the same length: for 4 bytes, eight zeros become eight Fs,
      // which `unhex` turns into 4 bytes. The page number is put in as SQL, so a subquery will do.
      const sql = `UPDATE sqlite_dbpage SET data = unhex(replace(hex(zeroblob(length(data))), '00', 'FF')) WHERE pgno = ${pageNumber}`
      const requests = [
        { do: 'open', name },
        { do: 'run', name, sql, params: [] },
        { do: 'close', name },
      ]
      const answer = await new Promise<MessageEvent>((resolve) => {
        worker.onmessage = resolve
        worker.postMessage({ id: 1, requests })
      })
      worker.terminate()
      return answer.data
    },
    [name, pageNumber] as const,
  )

test('a damaged library is loaded anew with what was unsent, and damaged settings keep nobody out', async () => {
  const server = await serveApp()
  const phone = await openAsPhone(server)
  const { page } = phone
  const row = (title: string) => page.getByRole('article', { name: title })
  const reopenWithDamage = async (name: string, pageNumber: string) => {
    // The worker's script is on the app's origin, so its databases can be reached while the app
    // itself is not running.
    await page.goto(`${server.address}/sqlite/worker.js`)
    expect(await damage(page, name, pageNumber)).toMatchObject({ answers: [{}, {}, {}] })
    await page.goto(server.address)
  }
  await phone.sees(row('How Maps Learned'))
  server.controls.orderFault({ ...PUSH, status: 503, times: 'always' })
  await phone.longPress(row('How Maps Learned'))
  await phone.tap('Archive')
  // It closes once the change is stored.
  await phone.seesNo(page.getByRole('dialog'))
  await phone.seesNo(row('How Maps Learned'))

  await reopenWithDamage(
    'sqlite',
    "(SELECT rootpage FROM sqlite_schema WHERE name = 'documents-0')",
  )
  await phone.sees('Your library is damaged')
  server.controls.clearFaults()
  await Promise.all([page.waitForEvent('load'), phone.tap('Load again')])
  await phone.sees(row('A Queue Is a Promise'))
  await expect
    .poll(() => server.controls.acceptedEvents().map(({ name }) => name))
    .toContain('document-triage-status-updated')
  await phone.seesNo(row('How Maps Learned'))

  // Page 1 of an SQLite file holds its header and schema, so nothing else in it can be found.
  await reopenWithDamage('key-values', '1')
  await phone.sees(row('A Queue Is a Promise'))
  expect(phone.errors).toEqual([])
})
