/**
 * How fast the app is, each row measured in turns with its yardstick: the figures are medians.
 *
 *   npm run bench                    all rows
 *   npm run bench -- start memory    some of: library, opening, start, tabs, scrolling, memory, picture, digest, listening, pdf, video
 *
 * APP_FOLDER names a build of the browser app that is ready, to be measured in place of a new one.
 * OLDER_APP_FOLDER names one that openings, starts and changes of tab are compared with: the goals are
 * set against commit 16aa5cd.
 * Rows that end in an error are reported as failed, and so is the run once all others are measured.
 */
import { resolve } from 'node:path'
import { getChromium } from '../scripts/chromium.mjs'
import { fail, installPackages, root } from '../scripts/workspace.mjs'
import { bundleApp, bundleProgram } from './bundle.mjs'
import { prepareWebApp } from './webApp.mjs'

const BROWSER_ROWS = ['opening', 'start', 'scrolling', 'memory', 'picture', 'listening', 'digest']
const OLDER_BUILD_ROWS = ['opening', 'start', 'tabs']
const ROWS = ['library', ...BROWSER_ROWS, 'tabs', 'video', 'pdf']

const named = process.argv.slice(2)
if (named.some((row) => !ROWS.includes(row))) fail(`The rows are: ${ROWS.join(', ')}.`)
const isChosen = (row) => named.length === 0 || named.includes(row)
const needsBrowser = ROWS.some((row) => row !== 'library' && isChosen(row))

const folder = `${root}/.build/bench`

if (!needsBrowser) await installPackages()
const appFolder = needsBrowser ? await prepareWebApp(`${folder}/web`) : undefined
if (needsBrowser) process.env.CHROMIUM_PATH = await getChromium()

function show({ what, yardstick, reached, compared, ratio, limit, isShort, remark }) {
  const verdict = [isShort ? 'short' : 'reached', remark].filter(Boolean).join(': ')
  console.log(`| ${[what, reached, yardstick, compared, ratio, limit, verdict].join(' | ')} |`)
}

async function attempt(rows, work) {
  try {
    await work()
  } catch (error) {
    process.exitCode = 1
    console.log(`| ${rows} | | | | | | failed: ${String(error).split('\n')[0]} |`)
    console.error(error)
  }
}
const report = { show, attempt }
// What a failed row still waited for fails as well, once its page is closed.
process.on('unhandledRejection', (error) => {
  process.exitCode = 1
  console.error(error)
})

console.log('\n| what | reached | yardstick | its figure | ratio | to reach | verdict |')
console.log('|---|---|---|---|---|---|---|')

if (isChosen('library')) {
  await bundleApp(
    'trials/bench/library.ts',
    `${folder}/library.mjs`,
    { '#/platform/sqlite': 'trials/bench/device/sqlite.ts' },
    true,
  )
  // The lists of these rows are drawn by React, which wants a page and its release form.
  const { Window } = await import('happy-dom')
  const window = new Window()
  process.env.NODE_ENV = 'production'
  Object.assign(globalThis, { window, document: window.document })
  const { runLibraryRows } = await import(`${folder}/library.mjs`)
  await attempt('library', () => runLibraryRows(report))
  delete globalThis.window
  delete globalThis.document
}

if (needsBrowser) {
  await bundleProgram('trials/bench/browser.ts', `${folder}/browser.mjs`)
  const { runBrowserRows, runOlderBuildRows, runPdfRows, runVideoRows } = await import(
    `${folder}/browser.mjs`
  )
  if (BROWSER_ROWS.some(isChosen)) {
    await attempt('browser', () => runBrowserRows(appFolder, isChosen, report))
  }
  const olderApp = process.env.OLDER_APP_FOLDER
  if (OLDER_BUILD_ROWS.some(isChosen) && olderApp) {
    await attempt('against the older build', () =>
      runOlderBuildRows([appFolder, resolve(olderApp)], isChosen, report),
    )
  } else if (OLDER_BUILD_ROWS.some(isChosen)) {
    console.log('| Against an older build | | | | | | not measured: OLDER_APP_FOLDER names none |')
  }
  if (isChosen('pdf')) await attempt('pdf', () => runPdfRows(appFolder, report))
  if (isChosen('video')) {
    await attempt('video', async () => (await runVideoRows(appFolder)).forEach(show))
  }
}
process.exit()
