import { Readable } from 'node:stream'
import { ulid } from 'ulid'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { type ExportPath, makeExport } from './makeExport'

const LIFETIME = 7 * 86_400_000

interface OrderedExport {
  accountId: string
  orderedAt: number
}

const orderedExports = (server: ServerContext) =>
  server.store.table<OrderedExport>('orderedExports')

/** What a server that ended has left there is removed at the next start. */
export const RUNNING = 'running-exports'

/** Files of this owner outlive what the account's library held. */
const ownerOf = (accountId: string) => `exports-${accountId}`

/** Made at once: what is deleted before the link is opened was ordered, too. Gives the order's id. */
export async function orderExport(
  server: ServerContext,
  library: Library,
  path: ExportPath,
): Promise<string> {
  const { accountId } = library
  const order = ulid()
  // Somebody may order it and empty the library at once, long before the last file is written.
  const keeper = `${RUNNING}/${order}`
  await server.files.keepAll(accountId, keeper)
  const bytes = Readable.toWeb(Readable.from(makeExport(server, library, path, keeper)))
  const body = bytes as ReadableStream<Uint8Array>
  await removeExports(server)
  await server.files
    .writeStream(ownerOf(accountId), order, body, Number.POSITIVE_INFINITY)
    .finally(() => server.files.removeAll(keeper))
  const ordered: OrderedExport = { accountId, orderedAt: Date.now() }
  server.store.write([['orderedExports', order, ordered]])
  return order
}

/**
 * For its owner. People order one and then delete their account, to which nobody can sign in any more: then the link
 * is enough, which only their mail has.
 */
export function readExport(
  server: ServerContext,
  accountId: string | undefined,
  order: string,
): Readable | undefined {
  const ordered = orderedExports(server).get(order)
  return ordered &&
    Date.now() - ordered.orderedAt < LIFETIME &&
    (ordered.accountId === accountId || !server.accounts.all.has(ordered.accountId))
    ? server.files.readStream(ownerOf(ordered.accountId), order)
    : undefined
}

/** Those that were ordered long ago. */
export async function removeExports(server: ServerContext): Promise<void> {
  for (const [order, { accountId, orderedAt }] of [...orderedExports(server)]) {
    if (Date.now() - orderedAt > LIFETIME) {
      await server.files.remove(ownerOf(accountId), order)
      server.store.write([['orderedExports', order]])
    }
  }
}
