/*
 * Gives the path of a Chromium, or throws when there is none to be had. CHROMIUM_PATH comes first
 * and must name a program, then the folders of PATH are searched. Failing both, root on a machine
 * with apt-get installs the package, and the same search runs once more.
 */
import { accessSync, constants, existsSync, statSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { run } from './workspace.mjs'

const NAMES = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

function isProgram(path) {
  try {
    accessSync(path, constants.X_OK)
    // Folders pass the check above too, as X_OK on them means that they may be entered.
    return statSync(path).isFile()
  } catch {
    return false
  }
}

function findChromium() {
  const chosen = process.env.CHROMIUM_PATH
  if (chosen) {
    if (!isProgram(chosen)) throw new Error(`CHROMIUM_PATH names no program: ${chosen}`)
    return chosen
  }
  const folders = (process.env.PATH ?? '').split(delimiter)
  return folders.flatMap((folder) => NAMES.map((name) => join(folder, name))).find(isProgram)
}

/** The path of a Chromium; it is installed when this machine lets us. */
export async function getChromium() {
  const found = findChromium()
  if (found) return found

  // Windows has no `getuid`, and without root apt-get could not install anything.
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium ...')
    const env = { DEBIAN_FRONTEND: 'noninteractive' }
    await run('apt-get', ['update', '-q'], { isQuiet: true, env })
    const { output } = await run('apt-get', ['install', '-y', '-q', 'chromium'], {
      isQuiet: true,
      env,
    })
    const installed = findChromium()
    if (installed) return installed
    console.error(output)
  }
  throw new Error(
    'The browser tests need Chromium, and there is none. Install it with the package manager of ' +
      'your system, or name one in CHROMIUM_PATH.',
  )
}
