/** How fast the app is, each row beside what it can't be faster than. */
import { exportApp, sameOrigin } from '../scripts/buildApp.mjs'
import { buildParts } from '../scripts/buildParts.mjs'
import { getChromium } from '../scripts/chromium.mjs'
import { fail, installPackages, root } from '../scripts/workspace.mjs'
import { bundleApp, bundleProgram } from './bundle.mjs'

await installPackages()
const folder = `${root}/dist/bench`

if (!process.env.X_NODE) {
  await bundleProgram('trials/bench/browser.ts', `${folder}/browser.mjs`)
  process.env.CHROMIUM_PATH = await getChromium()
  const { runBrowserRows } = await import(`${folder}/browser.mjs`)
  await runBrowserRows(`${root}/dist/web`, (result) => console.log(result))
  process.exit(0)
}
await bundleApp(
  'trials/bench/library.ts',
  `${folder}/library.mjs`,
  { '#/platform/sqlite': 'trials/bench/device/sqlite.ts' },
  true,
)

process.env.NODE_ENV = 'production'
const { Window } = await import('happy-dom')
const window = new Window()
Object.assign(globalThis, { window, document: window.document })

const { runLibraryRows } = await import(`${folder}/library.mjs`)
await runLibraryRows((result) => console.log(result))
process.exit(0)
