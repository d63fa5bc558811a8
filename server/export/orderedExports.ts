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
  const bytes = Readable.toWeb(Readable.from(makeExport(server, library, path)))
  const body = bytes as ReadableStream<Uint8Array>
  await removeExports(server)
  await server.files.writeStream(ownerOf(accountId), order, body, Number.POSITIVE_INFINITY)
  const ordered: OrderedExport = { accountId, orderedAt: Date.now() }
  server.store.write([['orderedExports', order, ordered]])
  return order
}

export const readExport = (
  server: ServerContext,
  accountId: string,
  order: string,
): Readable | undefined =>
  orderedExports(server).get(order)?.accountId === accountId
    ? server.files.readStream(ownerOf(accountId), order)
    : undefined

/** Those that were ordered long ago, and all of the account. */
export async function removeExports(server: ServerContext, ofAccount?: string): Promise<void> {
  for (const [order, { accountId, orderedAt }] of [...orderedExports(server)]) {
    if (accountId === ofAccount || Date.now() - orderedAt > LIFETIME) {
      await server.files.remove(ownerOf(accountId), order)
      server.store.write([['orderedExports', order]])
    }
  }
}
