/*
 * Starts the server with settings from the environment, prints where and how to sign in, and
 * closes it when a signal comes. If the start fails, the catch block answers a taken port or
 * folder with one line, prints anything else whole, and ends with code 1.
 */
import { resolve } from 'node:path'
import { FolderInUseError } from './records/lockFolder'
import { readArticle } from './saving/readArticle'
import { DEFAULT_PORT, startServer } from './startServer'
import { readLanguageModelSettings } from './whisperkind/languageModel'

const HOUR = 3_600_000
const RETRY_PAUSES = [5000, 15_000, 40_000, 60_000]
/**
 * Ten minutes, an hour, six hours and a day, in milliseconds.
 */
const LONG_PAUSES = [HOUR / 6, HOUR, 6 * HOUR, 24 * HOUR]

const port = Number(process.env['PORT'] ?? DEFAULT_PORT)

/**
 * Only the exact word true switches these on, and feedPause then stays undefined instead of being
 * an hour.
 */
const testControls = process.env['TEST_CONTROLS'] === 'true'

try {
  const server = await startServer({
    port,
    dataFolder: resolve(process.env['DATA_FOLDER'] ?? '.data'),
    appFolder: process.env['APP_FOLDER'] && resolve(process.env['APP_FOLDER']),
    testControls,
    feedPause: testControls ? undefined : HOUR,
    retryPauses: RETRY_PAUSES,
    longPauses: LONG_PAUSES,
    assistant: readLanguageModelSettings(process.env),
  })
  console.log(`Ombrel:   ${server.address}`)
  console.log(`Account:  ${server.account.email}`)
  console.log(`Password: ${server.account.password}`)
  console.log(`Mails:    ${server.address}/mails/`)
  // The first page that is saved would else wait until its thread has started.
  void readArticle('<p>', server.address).catch(() => {})
  let isClosing = false
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    // Ctrl-C comes twice: from the terminal, and passed on by npm.
    process.on(signal, () => {
      // The flag is set before the wait, so a second signal during closing does not call close
      // again.
      if (!isClosing) {
        isClosing = true
        void server.close().then(() => process.exit(0))
      }
    })
  }
} catch (error) {
  if ((error as NodeJS.ErrnoException).code === 'EADDRINUSE') {
    console.error(`Port ${port} is in use. Stop what listens there, or set PORT to another one.`)
  } else if (error instanceof FolderInUseError) {
    console.error(error.message)
  } else {
    console.error(error)
  }
  process.exit(1)
}
