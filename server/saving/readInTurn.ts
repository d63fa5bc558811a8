import { setTimeout as wait } from 'node:timers/promises'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { PassingError } from './fetchFromWeb'

export interface Turn {
  documentId: string
  contentId?: string
  tries: number
  dueAt: number
}

type Read = (turn: Turn) => Promise<PassingError | undefined>

/**
 * One by one, first those that are opened: a list may name a thousand pages of one site. Those that can't be had just
 * now are tried again, and hold up none of the others.
 *
 * @param read Gives the reason to try again later.
 */
export async function readInTurn(
  server: ServerContext,
  library: Library,
  ids: string[],
  read: Read,
): Promise<void> {
  // Apps ask for news as long as this goes on.
  library.readingRounds += 1
  try {
    await readAll(server, library, ids, read)
  } finally {
    library.readingRounds -= 1
  }
}

async function readAll(
  server: ServerContext,
  library: Library,
  ids: string[],
  read: Read,
): Promise<void> {
  let turns = ids.map((documentId): Turn => ({ documentId, tries: 0, dueAt: 0 }))
  const hostOf = ({ documentId }: Turn) => library.anyDocument(documentId)?.url?.split('/')[2]
  /** Somebody waits for it. */
  const isOpen = ({ documentId, dueAt }: Turn) =>
    dueAt <= performance.now() && Boolean(library.anyDocument(documentId)?.lastOpenedAt)
  /** Sites that have given a page since they last refused one. */
  const giving = new Set<string | undefined>()
  let overloaded: string | undefined
  const takeNext = () => turns.splice(Math.max(turns.findIndex(isOpen), 0), 1)[0]
  for (let turn = takeNext(); turn; turn = takeNext()) {
    const pause = turn.dueAt - performance.now()
    if (pause > 0) {
      await wait(pause, undefined, { ref: false })
    }
    const host = hostOf(turn)
    const failure = await read(turn)
    const isOfSite = failure?.isOfSite || (failure?.isOverloaded && overloaded === host)
    overloaded = failure?.isOverloaded ? host : undefined
    if (failure) {
      const now = performance.now()
      turn.dueAt = now + Math.max(server.retryPauses[turn.tries]!, failure.pauseMs)
      // One that came at the wrong moment only is not given up.
      turn.tries += isOfSite && giving.delete(host) ? 0 : 1
      for (const other of isOfSite ? turns : []) {
        if (hostOf(other) === host) {
          other.dueAt = Math.max(other.dueAt, now + (failure.pauseMs || server.retryPauses[0]!))
        }
      }
      turns = [...turns, turn].sort((a, b) => a.dueAt - b.dueAt)
    } else {
      giving.add(host)
    }
  }
}

export const isWorthAnotherTry = (
  { retryPauses }: ServerContext,
  { tries }: Turn,
  error: unknown,
): error is PassingError => error instanceof PassingError && tries < retryPauses.length

/** The connection may be away for long, as on a journey or amid a list of a thousand links. */
export function readMuchLater(
  server: ServerContext,
  [pause, ...otherPauses]: number[],
  read: (otherPauses: number[]) => Promise<void>,
): void {
  if (pause !== undefined) {
    setTimeout(() => void server.jobs.inBackground(() => read(otherPauses)), pause).unref()
  }
}
