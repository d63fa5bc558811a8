import { Hono } from 'hono'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { FetchError, findWebAddress } from './fetchFromWeb'
import { categoryOfAddress, parseDocument } from './parseDocument'
import { savableAddress, savedPages } from './savedPages'

export function savingCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()

  calls.post('/ombrel/api/add/', requireSession(server), async (c) => {
    const body = await c.req.json<{ url?: unknown; source?: unknown }>().catch(() => undefined)
    let url: string | undefined
    try {
      url = savableAddress((await findWebAddress(String(body?.url ?? ''))).href)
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
    const saved = savedPages(library).get(url)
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
