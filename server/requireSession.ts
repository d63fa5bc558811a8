import type { Context, MiddlewareHandler } from 'hono'
import type { RequestEnv, ServerContext } from './serverContext'

/** Lets signed-in apps through; they send their session id as a header. */
export function requireSession(server: ServerContext): MiddlewareHandler<RequestEnv> {
  return async (c, next) => {
    if (!takeSession(server, c, c.req.header('mobilesession'))) {
      return c.json({ error: 'Please sign in.' }, 401)
    }
    await next()
  }
}

/** Whether the session is alive; if so, the request now carries whose it is. */
export function takeSession(
  server: ServerContext,
  c: Context<RequestEnv>,
  sessionId: string | undefined,
): boolean {
  const session = server.accounts.findSession(sessionId)
  const account = session && server.accounts.all.get(session.accountId)
  if (!session || !account) {
    return false
  }
  c.set('session', session)
  c.set('account', account)
  c.set('library', server.libraryOf(account.id))
  return true
}
