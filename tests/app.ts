import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { type RunningServer, type ServerOptions, startServer } from '../server/startServer'

export { signIn } from './signIn'

export const appFolder =
  process.env['APP_FOLDER'] ?? fileURLToPath(new URL('../.build/test/web', import.meta.url))
const started: { server: RunningServer; dataFolder: string }[] = []

export async function closeServers(): Promise<void> {
  for (const { server, dataFolder } of started.splice(0)) {
    await server.close()
    await rm(dataFolder, { recursive: true, force: true })
  }
}

/** The built app and a server of its own, on any free port; closed after the tests of the file. */
export async function serveApp(options: Partial<ServerOptions> = {}): Promise<RunningServer> {
  const dataFolder = await mkdtemp(join(tmpdir(), 'ombrel-server-'))
  const server = await startServer({ dataFolder, port: 0, appFolder, ...options })
  started.push({ server, dataFolder })
  return server
}
