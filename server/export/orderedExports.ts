import { Readable } from 'node:stream'
import { decodeTime, isValid } from 'ulid'
import type { Library } from '../library/library'
import { type Mail, mailsTo } from '../mail/sendMail'
import type { ServerContext } from '../serverContext'
import { type ExportPath, makeExport } from './makeExport'

const LIFETIME = 7 * 86_400_000

interface KeptExport {
  accountId: string
}

const keptExports = (server: ServerContext) => server.store.table<KeptExport>('keptExports')

/** Files of this owner outlive what the account's library held. */
const ownerOf = (accountId: string) => `exports-${accountId}`

/** An order's id tells its time. */
export const hasEnded = (order: string): boolean =>
  !isValid(order) || Date.now() - decodeTime(order) > LIFETIME

/**
 * An export is made when its link is opened. Before a library is emptied, those that were ordered
 * are made, or their links would lead to nothing. Gives the ids of their mails.
 */
export async function keepOrderedExports(
  server: ServerContext,
  library: Library,
): Promise<string[]> {
  const { accountId } = library
  const mailIds: string[] = []
  for (const [mailId, mail] of mailsTo(server, accountId)) {
    const ordered = findOrder(mail)
    if (!ordered) {
      continue
    }
    const { order, path } = ordered
    if (!keptExports(server).has(order)) {
      const bytes = Readable.toWeb(Readable.from(makeExport(server, library, path)))
      const body = bytes as ReadableStream<Uint8Array>
      await server.files.writeStream(ownerOf(accountId), order, body, Number.POSITIVE_INFINITY)
      server.store.write([['keptExports', order, { accountId } satisfies KeptExport]])
    }
    mailIds.push(mailId)
  }
  return mailIds
}

function findOrder({ link }: Mail): { order: string; path: ExportPath } | undefined {
  const url = link ? new URL(link) : undefined
  const order = url?.searchParams.get('order')
  return url && order && !hasEnded(order) ? { order, path: url.pathname as ExportPath } : undefined
}

export const readKeptExport = (
  server: ServerContext,
  accountId: string,
  order: string,
): Readable | undefined =>
  keptExports(server).get(order)?.accountId === accountId
    ? server.files.readStream(ownerOf(accountId), order)
    : undefined

/** Those whose links have ended, or all of one account. */
export async function removeKeptExports(server: ServerContext, ofAccount?: string): Promise<void> {
  for (const [order, { accountId }] of [...keptExports(server)]) {
    if (accountId === ofAccount || hasEnded(order)) {
      await server.files.remove(ownerOf(accountId), order)
      server.store.write([['keptExports', order]])
    }
  }
}
