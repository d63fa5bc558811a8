/*
 * Registers the web pages that go with the app on a new Hono router: connecting two other
 * services, a daily review, help, legal texts and sample links. On GET, the connect pages and the
 * review ask takeBrowserSession first and send a visitor without a session to log in. The answer
 * to a connect form goes back to the app through answerWithAppLink, while the other handlers wrap
 * their markup in page. Nothing is remembered here between requests.
 */
import { type Context, Hono } from 'hono'
import { csrf } from 'hono/csrf'
import { html, raw } from 'hono/html'
import { takeBrowserSession } from '../accounts/browserSession'
import { renderMarkup } from '../sample-library/markup'
import { helpDocuments } from '../sample-library/texts/helpDocuments'
import type { RequestEnv, ServerContext } from '../serverContext'
import { answerWithAppLink } from './appLink'
import { page } from './page'
import { showPassage } from './showPassage'

const HIGHLIGHTS_A_DAY = 3

/** The pages that apps open in a browser or a web view. */
export function ownPages(server: ServerContext): Hono<RequestEnv> {
  const pages = new Hono<RequestEnv>()
  // The path is encoded so that it stays one query value: /dailyreview gives
  // /accounts/login?next=%2Fdailyreview. A query on the original address is not carried along.
  const signInFirst = (c: Context<RequestEnv>) =>
    c.redirect(`/accounts/login?next=${encodeURIComponent(c.req.path)}`)

  for (const { path, name, mark } of [
    { path: '/instapaper_login', name: 'Instapaper', mark: 'instapaperauthed' },
    { path: '/pocket_auth_start/', name: 'Pocket', mark: 'pocketauthed' },
  ]) {
    // The form names no action, so the browser posts it to the address it came from, where the
    // handler below takes it. Both must stay on the same path.
    pages.get(path, (c) =>
      takeBrowserSession(server, c)
        ? c.html(
            page(
              `Connect ${name}`,
              html`<h1>Connect ${name}?</h1>
<p>This server stands in for ${name}. Nothing leaves your machine, and nothing is imported.</p>
<form method="post"><button name="answer" value="yes">Connect</button><button class="plain" name="answer" value="no">Not now</button></form>`,
            ),
          )
        : signInFirst(c),
    )
    pages.post(path, csrf(), async (c) => {
      const isConnected = (await c.req.parseBody())['answer'] === 'yes'
      return answerWithAppLink(c, `tallvane://--/${isConnected ? mark : 'notconnected'}`)
    })
  }

  pages.get('/dailyreview', (c) => {
    if (!takeBrowserSession(server, c)) {
      return signInFirst(c)
    }
    // filter makes a new array, so sort, which works in place, leaves the library's own order
    // alone. Chance decides the order, so a reload may show other passages. With fewer than three
    // highlights, slice returns them all.
    const highlights = c.var.library
      .liveDocuments()
      .filter(({ category }) => category === 'highlight')
      .sort(() => Math.random() - 0.5)
      .slice(0, HIGHLIGHTS_A_DAY)
    return c.html(
      page(
        'Daily review',
        html`<h1>Worth reading twice</h1>
${highlights.map((highlight) => {
  const document = c.var.library.document(highlight.parent ?? '')
  const title = document?.overrides?.title ?? document?.title
  return showPassage(highlight, html`<p class="soft">${title}</p>`)
})}
${highlights.length === 0 ? html`<p>Highlight something, and you will meet it here again.</p>` : ''}
<p><a class="button" href="/dashboard">Done</a></p>`,
      ),
    )
  })
  pages.get('/dashboard', (c) =>
    c.html(page('Dashboard', html`<h1>That is all for today</h1><p>You can close this page.</p>`)),
  )

  pages.get('/p/:id/', (c) => {
    const help = helpDocuments.find(({ id }) => id === c.req.param('id'))
    // Without raw, the tags that renderMarkup writes would be escaped and shown as text. An
    // unknown id ends in a 404.
    return help
      ? c.html(
          page(help.title, html`<h1>${help.title}</h1>${raw(renderMarkup(help.text))}`, {
            isWide: true,
          }),
        )
      : c.notFound()
  })

  pages.get('/tos', (c) =>
    c.html(
      page(
        'Terms',
        html`<h1>Terms of service</h1><p>This is your own server. Its terms are yours.</p>`,
      ),
    ),
  )
  pages.get('/privacy', (c) =>
    c.html(
      page(
        'Privacy',
        html`<h1>Privacy</h1><p>What you save stays in the data folder of this machine.</p>`,
      ),
    ),
  )
  pages.get('/discover', (c) =>
    c.html(
      page(
        'Discover',
        html`<h1>Discover</h1><p>Open this page in Ombrel to see this week's picks.</p>`,
      ),
    ),
  )

  /** For trying what the app does with links from outside. */
  pages.get('/links', (c) => {
    // Encoded, since the address is itself a value in the query of a link: its "/samples" becomes
    // "%2Fsamples".
    const example = encodeURIComponent(`${server.address}/samples/articles/error-messages`)
    const feed = encodeURIComponent(`${server.address}/samples/feeds/slowAtlas.xml`)
    const links = [
      `tallvane:///save?url=${example}`,
      `tallvane:///subscribe?url=${feed}`,
      'tallvane:///add_bundle?id=weekend-reads',
      'tallvane:///read/unknown',
      'tallvane://faq',
    ]
    return c.html(
      page(
        'Links',
        html`<h1>Links into the app</h1><ul>${links.map((link) => html`<li><a href="${link}">${link}</a></li>`)}</ul>`,
        { isWide: true },
      ),
    )
  })

  return pages
}
