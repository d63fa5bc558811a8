/*
 * Lets a person who forgot their password choose a new one through a link that the server shows in
 * its terminal. Asking for a link stores a record under the hash of a random token, while the
 * token itself goes into the link; opening the link hashes the token again to find the record.
 * Saving a password changes the account, ends its other sessions and then deletes its reset
 * records, so the `passwordResets` table ties the two halves together.
 */
import { createHash, randomBytes } from 'node:crypto'
import { type Context, Hono } from 'hono'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import type { HtmlEscapedString } from 'hono/utils/html'
import { log } from '../log'
import { endPasswordMails } from '../mail/sendMail'
import { page } from '../pages/page'
import type { RequestEnv, ServerContext } from '../serverContext'
import type { Account } from './accounts'
import { readBrowserSession } from './browserSession'
import { emailField } from './emailField'
import { hashPassword } from './passwords'
import { SHORTEST_PASSWORD } from './signUpCall'

interface PasswordReset {
  accountId: string
  /**
   * In milliseconds, as `Date.now()` counts them; from this very moment on the link is refused.
   */
  expiresAt: number
}

/**
 * An hour: 60 × 60 × 1000 milliseconds. The terminal message says "within an hour" in words, so
 * the two have to change together.
 */
export const PASSWORD_RESET_LIFETIME = 3_600_000

/**
 * No salt, as the same token must give the same key again when `find` looks it up; the token is
 * random enough to do without one.
 */
const keyOf = (token: string) => createHash('sha256').update(token).digest('hex')

/** Gives the address at which a new password can be chosen, once. */
export function orderPasswordReset(
  server: ServerContext,
  accountId: string,
  expiresAt = Date.now() + PASSWORD_RESET_LIFETIME,
): string {
  // 24 bytes become 48 hex digits, which can stand in a path without escaping.
  const token = randomBytes(24).toString('hex')
  const reset: PasswordReset = { accountId, expiresAt }
  server.store.write([['passwordResets', keyOf(token), reset]])
  return `${server.address}/accounts/password/${token}`
}

/** For who can't sign in to read a mail. A log file would keep it for others. */
function showAtTerminal(server: ServerContext, { id, email }: Account): void {
  if (process.stdout.isTTY) {
    log.info(`A new password for ${email}, within an hour: ${orderPasswordReset(server, id)}`)
  } else {
    log.warn(
      'A password was forgotten. Only a server that runs in a terminal shows the link there.',
    )
  }
}

export function passwordResetPages(server: ServerContext): Hono<RequestEnv> {
  const pages = new Hono<RequestEnv>()
  // An expired record counts the same as none. It isn't deleted here, but goes along with the
  // others once the account gets a new password.
  const find = (token: string) => {
    const reset = server.store.table<PasswordReset>('passwordResets').get(keyOf(token))
    return reset && reset.expiresAt > Date.now() ? reset : undefined
  }
  // Without an `action` the form posts back to the address it was opened at, which brings the
  // token along in the path.
  const form = (error = '') =>
    page(
      'New password',
      html`<h1>Choose a new password</h1>
${error && html`<p class="error" role="alert">${error}</p>`}
<form method="post">
<label>New password <input type="password" name="password" autocomplete="new-password" required minlength="${SHORTEST_PASSWORD}"></label>
<button>Save</button>
</form>`,
    )

  const hasEnded = (c: Context) =>
    c.html(
      page(
        'This link has ended',
        html`<h1>This link has ended</h1>
<p><a href="/accounts/forgotten">Get a new one</a></p>`,
      ),
      404,
    )

  // The query goes along to the sign-in page, so a `next` in it outlasts this detour.
  const forgotten = (c: Context, body: HtmlEscapedString | Promise<HtmlEscapedString>) =>
    c.html(
      page(
        'Forgotten password',
        html`<h1>Forgotten your password?</h1>
${body}
<p><a href="/accounts/login${new URL(c.req.url).search}">Back to sign in</a></p>`,
      ),
    )
  pages.get('/accounts/forgotten', (c) =>
    forgotten(
      c,
      html`<form method="post">
${emailField()}
<button>Get a link for a new one</button>
</form>`,
    ),
  )
  pages.post('/accounts/forgotten', csrf(), async (c) => {
    const account = server.accounts.findByEmail(String((await c.req.parseBody())['email'] ?? ''))
    if (account) {
      showAtTerminal(server, account)
    }
    // The same for every address: nobody learns here who has an account.
    return forgotten(
      c,
      html`<p>If this address has an account, there is a link now to choose a new password.</p>
<p>This server sends no mail: the link stands in the terminal in which the server runs.</p>`,
    )
  })

  pages.get('/accounts/password/:token', (c) =>
    find(c.req.param('token')) ? c.html(form()) : hasEnded(c),
  )
  pages.post('/accounts/password/:token', csrf(), async (c) => {
    const token = c.req.param('token')
    // Looked up anew, since the link may have expired or been used while the form stood open.
    const reset = find(token)
    if (!reset) {
      return hasEnded(c)
    }
    const password = String((await c.req.parseBody())['password'] ?? '')
    // `minlength` binds browsers only. The record is still there after this answer, so the same
    // link serves for the next try.
    if (password.length < SHORTEST_PASSWORD) {
      return c.html(form(`The password needs at least ${SHORTEST_PASSWORD} characters.`), 400)
    }
    const passwordHash = await hashPassword(password)
    server.accounts.change(reset.accountId, () => ({ passwordHash }))
    // Whoever knew the old password may be signed in somewhere.
    server.accounts.endSessionsOf(reset.accountId, readBrowserSession(server, c)?.id)
    // None of the links that were ordered works any more, nor does a mail give another one.
    const resets = [...server.store.table<PasswordReset>('passwordResets')]
    // An entry without a value removes its record. The one behind this link is among them, so
    // opening the link later gives the 404 page.
    server.store.write(
      resets
        .filter(([, { accountId }]) => accountId === reset.accountId)
        .map(([key]) => ['passwordResets', key]),
    )
    endPasswordMails(server, reset.accountId)
    return c.html(page('Done', html`<h1>Your new password is saved</h1>`))
  })
  return pages
}
