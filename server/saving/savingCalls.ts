import { Hono } from 'hono'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { FetchError, findWebAddress } from './fetchFromWeb'
import { categoryOfAddress, hasFailed, parseDocument, renewPage } from './parseDocument'
import { findSavableAddress, findSavedPage, identifyPage, isPage } from './savedPages'
import { shorten } from './shorten'

/** Whoever got no answer soon asks once more. */
const REPEATED_WITHIN_MS = 600_000

/** The time of a link that an app asks for once more is known but for the way here. */
const ON_ITS_WAY_MS = 60_000

export function savingCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.post('/ombrel/api/add/', requireSession(server), async (c) => {
    const body = await c.req
      .json<{ url?: unknown; source?: unknown; waited_ms?: unknown }>()
      .catch(() => undefined)
    let url: string | undefined
    try {
      url = await findSavableAddress((await findWebAddress(String(body?.url ?? ''))).href)
    } catch (error) {
      if (error instanceof FetchError) {
        return c.json({ error: error.message }, 400)
      }
      throw error
    }
    if (!url) {
      return c.json({ error: 'This address is too long to be saved.' }, 400)
    }
    const { library } = c.var
    const waitedMs = Math.max(Number(body?.waited_ms) || 0, 0)
    const saved = findSavedPage(library, url)
    const deleted = waitedMs > 0 && !saved && findDeleted(library, url, waitedMs)
    if (deleted) {
      return c.json({ id: deleted.id })
    }
    if (saved) {
      const isSavedAnew = saveAgain(library, saved, waitedMs)
      // The app that made it may never have come to ask for its text.
      if (!saved.parsed_doc_id || hasFailed(library, saved)) {
        server.jobs.inBackground(() => parseDocument(server, library, saved.id))
      } else if (isSavedAnew && saved.category === 'article') {
        server.jobs.inBackground(() => renewPage(library, saved.id))
      }
      return c.json({ id: saved.id })
    }
    const document = newDocument({
      url,
      title: shorten(url, 350),
      category: categoryOfAddress(url),
      triage_status: firstLibraryLocation(library.state),
      source: String(body?.source ?? '').slice(0, 50),
    })
    library.change((draft) => draft.putDocument(document))
    server.jobs.inBackground(() => parseDocument(server, library, document.id))
    return c.json({ id: document.id })
  })

  return calls
}

/**
 * A page that was saved when it was first asked for, and that somebody has deleted since. Not one
 * that was deleted before: whoever asks for it then wants it back.
 */
function findDeleted(library: Library, url: string, waitedMs: number): Document | undefined {
  const askedAt = Date.now() - waitedMs
  const page = identifyPage(url)
  return library
    .allDocuments()
    .filter(isPage)
    .find(
      ({ url: address, saved_at, deleted_at = 0 }) =>
        deleted_at > askedAt &&
        saved_at > askedAt - ON_ITS_WAY_MS &&
        identifyPage(address) === page,
    )
}

/**
 * The page comes to where new ones go, with all that was done to it. What is on the shortlist stays there.
 *
 * @param waitedMs Of an app that ended before the answer came, and asks again at its next start.
 *   What it asked for may have been saved, and moved since.
 */
function saveAgain(
  library: Library,
  { id, triage_status, saved_at }: Document,
  waitedMs: number,
): boolean {
  const location =
    triage_status === 'shortlist' ? triage_status : firstLibraryLocation(library.state)
  const now = Date.now()
  const isRepeated = now - saved_at < REPEATED_WITHIN_MS + waitedMs
  if (isRepeated && (waitedMs > 0 || triage_status === location)) {
    return false
  }
  library.change((draft) => {
    const document = draft.document(id)!
    document.triage_status = location
    document.saved_at_history = [...(document.saved_at_history ?? [saved_at]), now]
    document.saved_at = now
    document.last_status_update = now
  })
  return true
}
