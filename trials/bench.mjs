/**
 * How fast the app is, each row measured in turns with its yardstick: the figures are medians.
 *
 *   npm run bench
 */
import { exportApp, sameOrigin } from '../scripts/buildApp.mjs'
import { buildParts } from '../scripts/buildParts.mjs'
import { getChromium } from '../scripts/chromium.mjs'
import { fail, installPackages, root } from '../scripts/workspace.mjs'
import { bundleApp, bundleProgram } from './bundle.mjs'

const folder = `${root}/dist/bench`

await installPackages()
console.log('Building the app ...')
await buildParts()
const { isOk, output } = await exportApp('web', { isQuiet: true, env: sameOrigin })
if (!isOk) fail(`${output}\nThe app could not be built.`)
await bundleApp(
  'trials/bench/library.ts',
  `${folder}/library.mjs`,
  { '#/platform/sqlite': 'trials/bench/device/sqlite.ts' },
  true,
)
await bundleProgram('trials/bench/browser.ts', `${folder}/browser.mjs`)
process.env.CHROMIUM_PATH = await getChromium()

function show({ what, yardstick, reached, compared, ratio, limit, isShort, remark }) {
  const verdict = [isShort && 'short', remark].filter(Boolean).join(': ')
  console.log(`| ${[what, reached, yardstick, compared, ratio, limit, verdict].join(' | ')} |`)
}

console.log('\n| what | reached | yardstick | its figure | ratio | to reach | |')
console.log('|---|---|---|---|---|---|---|')

// The lists of the first rows are drawn by React, which wants a page and its release form.
const { Window } = await import('happy-dom')
const window = new Window()
process.env.NODE_ENV = 'production'
Object.assign(globalThis, { window, document: window.document })
const { runLibraryRows } = await import(`${folder}/library.mjs`)
await runLibraryRows(show)
delete globalThis.window
delete globalThis.document

const { runBrowserRows } = await import(`${folder}/browser.mjs`)
await runBrowserRows(`${root}/dist/web`, show)
process.exit(0)
