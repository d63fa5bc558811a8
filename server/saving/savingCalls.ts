import { Hono } from 'hono'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { FetchError, findWebAddress } from './fetchFromWeb'
import { categoryOfAddress, parseDocument } from './parseDocument'

/** Apps refuse a document with a longer one. */
const LONGEST_ADDRESS = 1000

export function savingCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.post('/ombrel/api/add/', requireSession(server), async (c) => {
    const body = await c.req.json<{ url?: unknown; source?: unknown }>().catch(() => undefined)
    let url: string
    try {
      url = (await findWebAddress(String(body?.url ?? ''))).href
      if (url.length > LONGEST_ADDRESS) {
        throw new FetchError('This address is too long to be saved.')
      }
    } catch (error) {
      if (error instanceof FetchError) {
        return c.json({ error: error.message }, 400)
      }
      throw error
    }
    const { library } = c.var
    const saved = library
      .liveDocuments()
      .find((document) => document.url === url && document.triage_status !== 'feed')
    if (saved) {
      return c.json({ id: saved.id })
    }
    const document = newDocument({
      url,
      title: url.slice(0, 350),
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
