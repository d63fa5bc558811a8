/*
 * Shows a signed-in browser the mails of its account, the last of the table first. A mail that
 * still allows a new password gets its link from orderPasswordReset at each visit; the others show
 * the link stored with them, if there is one.
 */
import { Hono } from 'hono'
import { html } from 'hono/html'
import { takeBrowserSession } from '../accounts/browserSession'
import { orderPasswordReset } from '../accounts/passwordReset'
import { page } from '../pages/page'
import type { RequestEnv, ServerContext } from '../serverContext'
import { type Mail, mailsTo } from './sendMail'

export function mailPages(server: ServerContext): Hono<RequestEnv> {
  return new Hono<RequestEnv>().get('/mails/', (c) => {
    if (!takeBrowserSession(server, c)) {
      return c.redirect('/accounts/login?next=/mails/')
    }
    const { account, session } = c.var
    // Staff may look at an account, but not make it their own.
    const linkOf = ({ link, newPasswordUntil = 0 }: Mail) =>
      newPasswordUntil > Date.now() && !session.staffAccountId
        ? orderPasswordReset(server, account.id, newPasswordUntil)
        : link
    // The filter in mailsTo has made a new array, so reversing it in place does not touch the
    // store.
    const mails = mailsTo(server, account.id)
      .reverse()
      .map(([, mail]) => ({ ...mail, link: linkOf(mail) }))
    // The html tag escapes the values put into it, so a subject with angle brackets shows as text.
    return c.html(
      page(
        'Mails',
        html`<h1>Mails to ${account.email}</h1>
<p class="soft">This server sends no mail. What it would have sent stands here.</p>
${mails.length === 0 ? html`<p>Nothing yet.</p>` : ''}
${mails.map(
  ({ subject, text, link, sentAt }) => html`<h2>${subject}</h2>
<p class="soft">${new Date(sentAt).toUTCString()}</p>
<p>${text}</p>
${link ? html`<p><a href="${link}">${link}</a></p>` : ''}`,
)}`,
        { isWide: true },
      ),
    )
  })
}
