/*
 * Holds the server's port, and tries a port by listening on it for a moment, with a message
 * through `fail` when that can't be done.
 */
import { once } from 'node:events'
import { createServer } from 'node:net'
import { fail } from './workspace.mjs'

export const port = Number(process.env.PORT ?? 4100)

/** Tells at once, not after a minute of building. */
export async function checkPort(needed = port) {
  if (!Number.isInteger(needed) || needed < 1 || needed > 65535) {
    fail(`PORT must be a number from 1 to 65535, not "${process.env.PORT}".`)
  }
  const probe = createServer().listen(needed, '127.0.0.1')
  try {
    // `once` also rejects on an "error" event, so a refused port lands below.
    await once(probe, 'listening')
  } catch (error) {
    fail(
      error.code === 'EADDRINUSE'
        ? `Port ${needed} is in use. Stop what listens there, or set PORT to another one.`
        : `Port ${needed} can't be opened: ${error.message}`,
    )
  }
  await new Promise((resolve) => probe.close(resolve))
}
