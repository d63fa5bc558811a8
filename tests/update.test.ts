/*
 * Checks that the app still opens texts after its files were replaced or couldn't be loaded. The
 * updates are made on a copy of the build, by renaming its scripts while a server hands them out.
 * Requests for the page assets are aborted or let through by routes on the browser page. A restart
 * counts as done once the page has fired its load event.
 */
import { randomBytes } from 'node:crypto'
import { cp, mkdtemp, readdir, readFile, rename, rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { expect, onTestFinished, test } from 'vitest'
import { appFolder, serveApp } from './app'
import { Finger } from './finger'
import { openAsPhone, Phone } from './openAsPhone'
import { openText } from './reading/byFinger'
import { tapHighlight } from './reading/tapHighlight'

const TEXT = 'A Queue Is a Promise'

/** The update is the same app as another build: its files have other names. */
async function serveUpdatedApp() {
  const folder = await mkdtemp(join(tmpdir(), 'ombrel-app-'))
  // Each test renames files in a copy of its own, so the common build stays as it is.
  onTestFinished(() => rm(folder, { recursive: true, force: true }))
  await cp(appFolder, folder, { recursive: true })
  const update = async () => {
    // 16 bytes make 32 hex digits, the length that the patterns below look for, so a second update
    // finds the names that the first one gave.
    const name = `-${randomBytes(16).toString('hex')}.js`
    const scripts = join(folder, '_expo/static/js/web')
    const files = (await readdir(scripts)).map((it) => join(scripts, it))
    // References inside the files change along with the file names, or the scripts wouldn't find
    // each other. index.html has no such name and is renamed to itself.
    for (const file of [join(folder, 'index.html'), ...files]) {
      const code = await readFile(file, 'utf8')
      await writeFile(file, code.replace(/-\w{32}\.js/g, name))
      await rename(file, file.replace(/-\w{32}\.js$/, name))
    }
  }
  return { server: await serveApp({ appFolder: folder }), update }
}

/** As it passes by every request that a test may answer. */
const passByCache = (page: Page) => page.route(/pageAssets-/, (route) => route.continue())

async function restartBy(page: Page, act: () => Promise<unknown>): Promise<void> {
  // Listening starts before the act, as the page may have loaded by the time the act resolves.
  const restart = page.waitForEvent('load')
  await act()
  await restart
}

test('a tab that has waited while the app was updated opens texts', async () => {
  const { server, update } = await serveUpdatedApp()
  const first = await openAsPhone(server)
  await first.sees(TEXT)
  const page = await first.page.context().newPage()
  const second = new Phone(page, await Finger.on(page))
  await passByCache(page)
  await page.goto(server.address)
  await second.sees(/Ombrel is open in another tab/)
  await update()
  // The second tab was loaded before the update. Closing the first one makes it load again, now
  // with the new names.
  await restartBy(page, () => first.page.close())
  await openText(second, TEXT)
})

test('where an update took what an open app still needs, a restart brings it', async () => {
  const { server, update } = await serveUpdatedApp()
  const phone = await openAsPhone(server, {
    prepare: (page) => page.route(/pageAssets-/, (route) => route.abort()),
  })
  await phone.tap(TEXT)
  await phone.sees("Ombrel couldn't be loaded completely.")
  // Goes before passByCache: both routes have the same pattern, so unrouting afterwards would
  // remove the new one too.
  await phone.page.unroute(/pageAssets-/)
  await passByCache(phone.page)
  await update()
  await restartBy(phone.page, () => phone.tap('Try again'))
  await openText(phone, TEXT)

  const shareHighlight = async () => {
    await tapHighlight(phone)
    await phone.tap('More actions')
    await phone.tap('Share as image')
  }
  // This time the app is running when its files are renamed, and sharing an image leads to the
  // offer to restart.
  await update()
  await shareHighlight()
  await restartBy(phone.page, () => phone.tap('Restart'))
  await openText(phone, TEXT)
  await shareHighlight()
  await phone.sees('Classic')
})

test('the programs beside the bundle have addresses that change with them', async () => {
  const { address } = await serveApp()
  const page = await (await fetch(address)).text()
  // The mark includes its question mark, so it can be put right behind an address.
  const [, mark] = /partsMark = '(\?\w{16})'/.exec(page) ?? []
  const worker = await fetch(`${address}/sqlite/worker.js${mark}`)
  expect(worker.headers.get('cache-control')).toContain('immutable')
  // The worker asks for the wasm file under the same mark, so a new mark gives both a new address,
  // whatever is cached as immutable.
  expect(await worker.text()).toContain(`sqlite3.wasm${mark}`)
})

test('who lost the connection at the start opens texts without one later', async () => {
  let isRefused = false
  const phone = await openAsPhone(await serveApp(), {
    prepare: (page) =>
      page.route(/pageAssets-/, async (route) => {
        await route.abort()
        isRefused = true
      }),
  })
  await expect.poll(() => isRefused).toBe(true)
  const { page } = phone
  // Waits for the response from before the route is lifted, so that it can't be missed. The
  // connection is cut only after the whole body has arrived.
  const loading = page.waitForResponse(/pageAssets-/)
  await page.unroute(/pageAssets-/)
  await passByCache(page)
  await (await loading).finished()
  await page.context().setOffline(true)
  await openText(phone, TEXT)
})
