/*
 * Takes what clients post to three addresses, behind requireSession, and writes each JSON body to
 * the store's table "feedback" under a fresh ULID. The answer is an empty object.
 */
import { Hono } from 'hono'
import { ulid } from 'ulid'
import { log } from '../log'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'

/** What people tell the makers. It is kept with the server's other records. */
export function feedbackCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  calls.on(
    'POST',
    ['/ombrel/api/feedback_request', '/ombrel/api/linear', '/ombrel/api/report_partial_feed'],
    requireSession(server),
    async (c) => {
      // A body that isn't JSON becomes undefined here, and so gets the same 400 as a literal null.
      const body = await c.req.json<object>().catch(() => undefined)
      if (!body) {
        return c.json({ error: 'The message is empty.' }, 400)
      }
      const record = { accountId: c.var.account.id, path: c.req.path, at: Date.now(), ...body }
      server.store.write([['feedback', ulid(), record]])
      log.info('Somebody sent feedback. It is in the table "feedback" of the data folder.')
      return c.json({})
    },
  )
  return calls
}
