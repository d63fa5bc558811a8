import { Hono } from 'hono'
import { identifyPage, isSavedAs, listAddresses } from '../../src/foundations/text/identifyPage'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { firstLibraryLocation } from '../library/newDocument'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { addPage } from './addPage'
import { FetchError, findWebAddress } from './fetchFromWeb'
import { hasFailed, parseDocument } from './parseDocument'
import { findSavableAddress, findSavedPage, isPage } from './savedPages'
import { saveIfChanged } from './saveIfChanged'

/** Whoever got no answer soon asks once more. */
const REPEATED_WITHIN_MS = 600_000

/** The time of a link that an app asks for once more is known but for the way here. */
const ON_ITS_WAY_MS = 60_000

/** Whoever seems to have waited longer has had a wrong clock. */
const LONGEST_WAIT_MS = 30 * 86_400_000

export function savingCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const readings = new Map<string, Promise<void>>()
  /** One after another: what a second link of a page brings is compared with what the first has brought. */
  const readInBackground = (library: Library, url: string, read: () => Promise<void>) => {
    const page = `${library.accountId} ${identifyPage(url)}`
    const before = readings.get(page)
    const reading = server.jobs.inBackground(async () => {
      await before
      await read()
    })
    readings.set(page, reading)
    void reading.finally(() => {
      if (readings.get(page) === reading) {
        readings.delete(page)
      }
    })
  }
  /** For a site that had no answer. Whoever saves the page once more meanwhile goes on with the same. */
  const waiting = new Map<string, { before: Document; timer: NodeJS.Timeout }>()
  const renew = (
    library: Library,
    saved: Document,
    url: string,
    [pause, ...others] = [...server.retryPauses, ...server.longPauses],
  ) =>
    readInBackground(library, url, async () => {
      const link = `${library.accountId} ${url}`
      const last = waiting.get(link)
      clearTimeout(last?.timer)
      waiting.delete(link)
      // Unless somebody has moved it since.
      const before = (saved.last_status_update === saved.saved_at && last?.before) || saved
      const failure = await saveIfChanged(server, library, before, url)
      if (failure && pause !== undefined) {
        const askAgain = () => renew(library, before, url, others)
        const timer = setTimeout(askAgain, Math.max(pause, failure.pauseMs)).unref()
        waiting.set(link, { before, timer })
      }
    })

  calls.post('/ombrel/api/add/', requireSession(server), async (c) => {
    const receivedAt = Date.now()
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
    const { account, library } = c.var
    server.accounts.noteLanguages(account, c.req.header('accept-language'))
    const waitedMs = Math.max(Number(body?.waited_ms) || 0, 0)
    const isRepeated = waitedMs > 0
    const askedAt = receivedAt - (waitedMs < LONGEST_WAIT_MS ? waitedMs : 0)
    const saved = findSavedPage(library, url)
    const deleted = isRepeated && !saved && findDeleted(library, url, askedAt)
    if (deleted) {
      return c.json({ id: deleted.id })
    }
    if (saved) {
      const isSavedAnew = saveAgain(library, saved, { askedAt, isRepeated })
      // What somebody gives away may open a text of which the plain link has only the beginning.
      const isOtherLink = !listAddresses(saved).includes(url)
      // The app that made it may never have come to ask for its text.
      const isUnread = !saved.parsed_doc_id || hasFailed(library, saved)
      // Who saves it once more by hand may have had a notice in its place.
      if (isUnread || isSavedAnew || isOtherLink || !isRepeated) {
        renew(library, saved, url)
      }
      return c.json({ id: saved.id })
    }
    const source = String(body?.source ?? '').slice(0, 50)
    const document = addPage(library, url, { source, saved_at: askedAt })
    readInBackground(library, url, () => parseDocument(server, library, document.id))
    return c.json({ id: document.id })
  })

  return calls
}

/**
 * A page that was saved when it was first asked for, and that somebody has deleted since. Not one
 * that was deleted before: whoever asks for it then wants it back.
 */
function findDeleted(library: Library, url: string, askedAt: number): Document | undefined {
  const page = identifyPage(url)
  return library
    .allDocuments()
    .filter(isPage)
    .find(
      (document) =>
        (document.deleted_at ?? 0) > askedAt &&
        document.saved_at > askedAt - ON_ITS_WAY_MS &&
        isSavedAs(document, page),
    )
}

/**
 * The page comes to where new ones go, with all that was done to it. What is on the shortlist stays there.
 *
 * @param isRepeated By an app that got no answer. What it asked for may have been saved, and moved since.
 */
function saveAgain(
  library: Library,
  { id, triage_status, saved_at }: Document,
  { askedAt, isRepeated }: { askedAt: number; isRepeated: boolean },
): boolean {
  const location =
    triage_status === 'shortlist' ? triage_status : firstLibraryLocation(library.state)
  const isSavedSince = saved_at > askedAt - REPEATED_WITHIN_MS
  if (isSavedSince && (isRepeated || triage_status === location)) {
    return false
  }
  library.change((draft) => {
    const document = draft.document(id)!
    document.triage_status = location
    document.saved_at_history = [...(document.saved_at_history ?? [saved_at]), askedAt]
    document.saved_at = askedAt
    document.last_status_update = askedAt
  })
  return true
}
