import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { run } from './workspace.mjs'

const BROWSERS = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
/** The same engine without a browser's own windows and menus. */
const ENGINE = 'chromium-headless-shell'

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    return statSync(path).isFile()
  } catch {
    return false
  }
}

function find(names) {
  const chosen = process.env.CHROMIUM_PATH
  if (chosen) {
    if (!isProgram(chosen)) throw new Error(`CHROMIUM_PATH names no program: ${chosen}`)
    return chosen
  }
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.flatMap((folder) => names.map((name) => join(folder, name))).find(isProgram)
}

async function install(name) {
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return undefined
  console.log(`Installing ${name} ...`)
  const options = { isQuiet: true, env: { DEBIAN_FRONTEND: 'noninteractive' } }
  await run('apt-get', ['update', '-q'], options)
  const { output } = await run('apt-get', ['install', '-y', '-q', name], options)
  const installed = find([name])
  if (!installed) console.error(output)
  return installed
}

/** The path of a Chromium; it is installed when this machine lets us. */
export async function getChromium() {
  const path = find(BROWSERS) ?? (await install(BROWSERS[0]))
  if (path) return path
  throw new Error(
    'The browser tests need Chromium, and there is none. Install it with the package manager of ' +
      'your system, or name one in CHROMIUM_PATH.',
  )
}

const findEngine = async () => find([ENGINE]) ?? (await install(ENGINE)) ?? (await getChromium())
let engine

/** For the tests, which start it a hundred times: a whole browser would cost them half as much again. */
export function getEngine() {
  // Steps side by side must not install it twice.
  engine ??= findEngine()
  return engine
}
