import { createHash } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'
import { root, run } from './workspace.mjs'

/** The app then asks the very server that a browser loads it from. */
export const sameOrigin = {
  EXPO_PUBLIC_SERVER_BASE_URL: 'same-origin',
  EXPO_PUBLIC_PRODUCTION_SERVER_ORIGIN: 'same-origin',
}

/** Bundles the app for "web" or "android" into the folder. */
export async function exportApp(platform, folder, options, ...moreArguments) {
  const result = await run(
    `${root}/node_modules/.bin/expo`,
    ['export', '--platform', platform, '--output-dir', folder, ...moreArguments],
    options,
  )
  if (result.isOk && platform === 'web') markParts(folder)
  return result
}

const PARTS = ['sqlite/worker.js', 'sqlite/sqlite3.wasm', 'pdf/page.txt', 'pdf/engine.bin']

/**
 * The programs beside the bundle always have the same names. A browser would use old ones for days, so their
 * addresses bear a mark of what they hold.
 */
function markParts(folder) {
  const hash = createHash('sha256')
  for (const part of PARTS) hash.update(readFileSync(`${folder}/${part}`))
  const mark = `?${hash.digest('hex').slice(0, 16)}`
  const change = (file, text, marked) =>
    writeFileSync(file, readFileSync(file, 'utf8').replaceAll(text, marked))
  change(`${folder}/sqlite/worker.js`, 'sqlite3.wasm', `sqlite3.wasm${mark}`)
  change(`${folder}/index.html`, "partsMark = ''", `partsMark = '${mark}'`)
}
