import { createHash } from 'node:crypto'
import { once } from 'node:events'
import { mkdirSync, realpathSync, rmSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export class FolderInUseError extends Error {}

/**
 * Two servers on one folder would overwrite each other's records. A socket holds the folder: unlike
 * a file, it lets go by itself when its process is killed.
 *
 * @returns Lets go of the folder.
 * @throws FolderInUseError
 */
export async function lockFolder(folder: string): Promise<() => void> {
  mkdirSync(folder, { recursive: true })
  const name = createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 24)
  // Not in the folder itself: a socket's path may only be some hundred characters long.
  const path = join(tmpdir(), `ombrel-${name}.sock`)
  if (await isAnswered(path)) {
    throw new FolderInUseError(
      `Another Ombrel server uses the data folder ${folder}. Stop it, or set DATA_FOLDER to another one.`,
    )
  }
  rmSync(path, { force: true })
  const lock = createServer((socket) => socket.destroy()).listen(path)
  await once(lock, 'listening')
  lock.unref()
  return () => lock.close()
}

async function isAnswered(path: string): Promise<boolean> {
  const socket = connect(path)
  try {
    await once(socket, 'connect')
    return true
  } catch {
    // Nobody is there: the last server was killed, or there was none.
    return false
  } finally {
    socket.destroy()
  }
}
