import { Hono } from 'hono'
import { html } from 'hono/html'
import { takeBrowserSession } from '../accounts/browserSession'
import { page } from '../pages/page'
import type { RequestEnv, ServerContext } from '../serverContext'
import type { Mail } from './sendMail'

export function mailPages(server: ServerContext): Hono<RequestEnv> {
  return new Hono<RequestEnv>().get('/mails/', (c) => {
    if (!takeBrowserSession(server, c)) {
      return c.redirect('/accounts/login?next=/mails/')
    }
    const mails = [...server.store.table<Mail>('mails').values()]
      .filter(({ accountId }) => accountId === c.var.account.id)
      .reverse()
    return c.html(
      page(
        'Mails',
        html`<h1>Mails to ${c.var.account.email}</h1>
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
