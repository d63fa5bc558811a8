import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import {
  type BrowserContext,
  type BrowserContextOptions,
  chromium,
  type Page,
} from 'playwright-core'

const launched: { context: BrowserContext; folder: string }[] = []

/** Where each test has phones of its own, after each: one that is left open still takes its share of the machine. */
export async function closeBrowsers(): Promise<void> {
  for (const { context, folder } of launched.splice(0)) {
    await context.close()
    await rm(folder, { recursive: true, force: true })
  }
}

/** A window prepares them at its start, for a bar that no test uses: half the work of starting it. */
const SPARE_PAGES = 'WebUIOmniboxPopup,WebUIOmniboxAimPopup,SpareRendererForSitePerProcess'

/**
 * A person's own browser, new and empty; closed after the tests of the file. It has a profile on
 * disk because the database of a private window is ten times slower.
 */
export async function openBrowser(device: BrowserContextOptions = {}): Promise<BrowserContext> {
  const folder = await mkdtemp(join(tmpdir(), 'ombrel-browser-'))
  const context = await chromium.launchPersistentContext(folder, {
    ...device,
    executablePath: process.env['CHROMIUM_PATH'] ?? '/usr/bin/chromium',
    args: [
      '--disable-background-networking',
      '--disable-component-update',
      '--disable-sync',
      `--disable-features=${SPARE_PAGES}`,
    ],
  })
  launched.push({ context, folder })
  return context
}

/** The browser never answers for a key whose frame has gone meanwhile, as that of a text which it closes. */
export async function pressEscape(page: Page): Promise<void> {
  let leave = () => {}
  const gone = new Promise<void>((done) => {
    leave = done
  })
  page.once('framedetached', leave)
  await Promise.race([page.keyboard.press('Escape'), gone])
  page.off('framedetached', leave)
  await page.keyboard.up('Escape')
}
