import { Hono } from 'hono'
import { getProfileId } from '../accounts/accounts'
import { completePosts } from '../feeds/completePosts'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { applyUserEvents, type UserEvent } from './applyUserEvents'
import type { Document, State } from './documentTypes'
import { EventOutcome, type Library } from './library'

/** The state that apps keep in step: they pull it in pages and push what their users do. */
export function stateCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.get('/ombrel/api/state/', requireSession(server), (c) => {
    // Taken before the documents are read: a change made meanwhile comes with the next pull.
    const timeOfLastFetch = server.clock.now()
    const changedAfter = c.req.query('filter[updated_at][gt]')
    const { documents, nextStartId } = pageOfDocuments(c.var.library, {
      changedAfter: changedAfter === undefined ? undefined : Number(changedAfter),
      startId: c.req.query('pagination_start_id') ?? '',
      size: server.pageSize,
    })
    return c.json({
      // Apps can't do without these two.
      rssFoldersAndItems: [],
      isChunkingEnabled: true,
      ...(c.var.library.state as Partial<State>),
      documents,
      meta: {
        pagination_next_start_id: nextStartId,
        time_of_last_fetch: timeOfLastFetch,
        profile_id: getProfileId(c.var.account),
        is_reading_posts: c.var.library.readingRounds > 0,
      },
    })
  })

  calls.post('/ombrel/api/state/update/', requireSession(server), async (c) => {
    const body = await c.req.json<{ events?: unknown }>().catch(() => undefined)
    if (!Array.isArray(body?.events)) {
      return c.json({ reason: 'The body holds no list of events.' }, 400)
    }
    const { account, library } = c.var
    server.accounts.noteLanguages(account, c.req.header('accept-language'))
    const events = body.events as UserEvent[]
    // An app that never heard the answer can't tell else whether another device has deleted since what it made.
    const appliedBefore = events
      .map((event) => event?.id)
      .filter((id) => library.events.get(id) === EventOutcome.Applied)
    const idsToRead = applyUserEvents(library, events)
    server.jobs.inBackground(() => completePosts(server, library, idsToRead))
    const isReadingPosts = idsToRead.some((id) => library.awaitingArticles.has(id))
    await server.jobs.startQueued(account.id)
    return c.json({ appliedBefore, isReadingPosts })
  })

  return calls
}

/**
 * A first pull gets what is there; one that asks for changes is told of deletions too.
 */
function pageOfDocuments(
  library: Library,
  { changedAfter, startId, size }: { changedAfter?: number; startId: string; size: number },
): { documents: Record<string, Document>; nextStartId?: string } {
  const documents: Record<string, Document> = {}
  let count = 0
  for (const id of library.documentIdsInOrder()) {
    const { value, updatedAt } = library.documents.get(id)!
    const isWanted =
      changedAfter === undefined ? value.deleted_at === undefined : updatedAt > changedAfter
    if (id < startId || !isWanted) {
      continue
    }
    if (count === size) {
      return { documents, nextStartId: id }
    }
    documents[id] = value
    count += 1
  }
  return { documents }
}
