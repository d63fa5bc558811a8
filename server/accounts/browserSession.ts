import type { Context } from 'hono'
import { getCookie, setCookie } from 'hono/cookie'
import { takeSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import type { Session } from './accounts'

const COOKIE = 'ombrel_session'

/** The server's own pages know their visitor by a cookie. */
export function readBrowserSession(
  server: ServerContext,
  c: Context<RequestEnv>,
): { id: string; session: Session } | undefined {
  const id = getCookie(c, COOKIE)
  const session = server.accounts.findSession(id)
  return id && session ? { id, session } : undefined
}

/** For as long as browsers keep one: the session that the app holds doesn't end by itself either. */
export function writeBrowserSession(c: Context<RequestEnv>, id: string): void {
  setCookie(c, COOKIE, id, { httpOnly: true, sameSite: 'Lax', path: '/', maxAge: 400 * 86_400 })
}

/** As `takeSession`, for a visitor of the server's own pages. */
export function takeBrowserSession(server: ServerContext, c: Context<RequestEnv>): boolean {
  return takeSession(server, c, getCookie(c, COOKIE))
}
