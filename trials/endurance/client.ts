/** The program of one client: the app without its screens, on a device that is a folder. */
import { writeSync } from 'node:fs'
import { setFolder } from './device/folder'
import { KeptTexts } from './device/keptTexts'
import { fetchThroughNetwork } from './device/network'
import './device/sqlite'
import type { Order, Report } from './protocol'
import { Random } from './random'
import { virtualTime } from './virtualTime'

const REPORTS = 3

/** Its own from the first line: ids are drawn while the app loads, and no two starts may share them. */
const random = new Random(Number(process.argv[2]))

/** Written before the program goes on, so that a kill takes back nothing that was said. */
const report = (message: Report): void => {
  const bytes = Buffer.from(`${JSON.stringify(message)}\n`)
  for (let written = 0; written < bytes.length; ) {
    written += writeSync(REPORTS, bytes, written)
  }
}

function prepareDevice(): void {
  virtualTime.install()
  Math.random = () => random.fraction()
  crypto.getRandomValues = (target) => {
    const bytes = target as unknown as Uint8Array
    bytes.forEach((_, index) => {
      bytes[index] = random.below(256)
    })
    return target
  }
  const digest = crypto.subtle.digest.bind(crypto.subtle)
  crypto.subtle.digest = (...args) => virtualTime.during(digest(...args))
  Object.assign(globalThis, {
    fetch: fetchThroughNetwork,
    [Symbol.for('ombrel.nodeDevice')]: {
      databases: new Map(),
      texts: new KeptTexts(),
      files: new Map(),
      folders: new Set(),
    },
  })
}

prepareDevice()
const { App } = await import('./app')
const app = new App(report)

async function obey(order: Order): Promise<void> {
  if (order.do === 'start') {
    setFolder(order.folder)
    app.sessionId = order.sessionId
  } else if (order.do === 'live') {
    await app.live(order)
  } else {
    report({ tell: 'library', library: await app.readLibrary() })
  }
}

process.on('message', (order: Order) => {
  // A failure ends the process, and the run tells of it.
  void obey(order)
})
process.on('disconnect', () => process.exit())
report({ tell: 'ready' })
