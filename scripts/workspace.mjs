import { spawn } from 'node:child_process'
import { existsSync, statSync, utimesSync } from 'node:fs'
import { dirname } from 'node:path'
import { fileURLToPath } from 'node:url'

export const root = dirname(dirname(fileURLToPath(import.meta.url)))

/** The bundler must neither ask questions nor look for anything on the network. */
const quietBundler = { EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1', CI: '1' }

const running = new Set()

for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP']) {
  process.on(signal, () => {
    stopAll()
    // The local server, when it runs in this process, first writes down what it holds.
    if (process.listenerCount(signal) === 1) process.exit(130)
  })
}
process.on('exit', stopAll)

/** Children lead groups of their own, so that what they started ends with them. */
function stopAll() {
  for (const child of running) stop(child)
}

function stop(child) {
  running.delete(child)
  try {
    process.kill(-child.pid, 'SIGTERM')
  } catch {
    // It has ended already.
  }
}

/** `onEnd` is called when the child ends without having been stopped. */
export function start(command, args, { env = {}, stdio = 'inherit', onEnd } = {}) {
  const child = spawn(command, args, {
    cwd: root,
    env: { ...process.env, ...quietBundler, ...env },
    stdio,
    detached: true,
  })
  running.add(child)
  child.once('exit', () => {
    if (running.delete(child)) onEnd?.()
  })
  return child
}

/** Resolves to {isOk, output}; the output only when it is not shown at once. */
export function run(command, args, { isQuiet = false, ...options } = {}) {
  return new Promise((resolve) => {
    const child = start(command, args, {
      ...options,
      env: isQuiet ? { NO_COLOR: '1', ...options.env } : options.env,
      stdio: isQuiet ? ['ignore', 'pipe', 'pipe'] : ['ignore', 'inherit', 'inherit'],
    })
    let output = ''
    child.stdout?.on('data', (data) => {
      output += data
    })
    child.stderr?.on('data', (data) => {
      output += data
    })
    child.once('error', (error) => resolve({ isOk: false, output: error.message }))
    child.once('close', (code) => resolve({ isOk: code === 0, output }))
  })
}

export function fail(message) {
  console.error(message)
  process.exit(1)
}

export function checkNode() {
  const [major, minor] = process.versions.node.split('.').map(Number)
  if (major < 20 || (major === 20 && minor < 19)) {
    fail(`Ombrel needs Node 20.19 or newer; this is ${process.versions.node}.`)
  }
}

/** Installs the packages unless those in place are the ones that the lock file names. */
export async function installPackages() {
  checkNode()
  const installed = `${root}/node_modules/.package-lock.json`
  const isInstalled = existsSync(installed)
  if (isInstalled && statSync(installed).mtimeMs >= statSync(`${root}/package-lock.json`).mtimeMs) {
    return
  }
  console.log('Installing packages ...')
  const { isOk } = await run('npm', [
    isInstalled ? 'install' : 'ci',
    // The tools that build the app, which an environment of NODE_ENV=production would leave out.
    '--include=dev',
    '--prefer-offline',
    '--no-audit',
    '--no-fund',
    // A few packages ask for a newer Node than their code needs.
    '--loglevel=error',
  ])
  if (!isOk) fail('The packages could not be installed; npm says why above.')
  // npm leaves its list alone when nothing had to change.
  utimesSync(installed, new Date(), new Date())
}
