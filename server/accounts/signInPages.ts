/*
 * Signs visitors in with a cookie and hands the session on to the app. Each sign-in path checks
 * the password, starts a session, writes its id into the cookie and redirects to `next`;
 * `/auth_is_done` reads that cookie and puts the id into an app link. Staff can trade their
 * session for one on another account and get back, and an app can bring its own session into a
 * browser. The cookie is what these routes share.
 */
import { type Context, Hono, type MiddlewareHandler } from 'hono'
import { csrf } from 'hono/csrf'
import { html } from 'hono/html'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { answerWithAppLink } from '../pages/appLink'
import { page } from '../pages/page'
import type { RequestEnv, ServerContext } from '../serverContext'
import { readBrowserSession, writeBrowserSession } from './browserSession'
import { emailField } from './emailField'

/** Whoever writes a text could otherwise have its pictures sign the readers in to another account. */
const opensAsPage: MiddlewareHandler<RequestEnv> = async (c, next) => {
  // A browser that doesn't send the header counts as opening a page; an `<img>` sends `image` and
  // gets the 403.
  if (!['document', 'iframe'].includes(c.req.header('sec-fetch-dest') ?? 'document')) {
    return c.text('This address is a page of its own.', 403)
  }
  await next()
}

/** Where a person proves who they are; each way ends with a link that signs the app in. */
export function signInPages(server: ServerContext): Hono<RequestEnv> {
  const pages = new Hono<RequestEnv>()
  const formsOfThisServer = csrf()

  // The paths share one form and one handler; `isOutside` changes just what an unknown address
  // leads to.
  for (const { path, heading, hint, isOutside } of [
    { path: '/accounts/login', heading: 'Sign in to Ombrel', hint: '', isOutside: false },
    {
      path: '/amazon_login',
      heading: 'Sign in with Amazon',
      hint: 'This server stands in for Amazon: use your Ombrel account.',
      isOutside: false,
    },
    {
      path: '/accounts/amazon/login',
      heading: 'Continue with Amazon',
      hint: 'This server stands in for Amazon: use your Ombrel account. An unknown e-mail address shows what happens without one.',
      isOutside: true,
    },
  ]) {
    // After a failed try the address is filled in again, the password is not.
    const form = (c: Context, email: string, error: string) =>
      page(
        heading,
        html`<h1>${heading}</h1>
${hint && html`<p class="soft">${hint}</p>`}
${error && html`<p class="error" role="alert">${error}</p>`}
<form method="post">
${emailField(email)}
<label>Password <input type="password" name="password" autocomplete="current-password" required></label>
<button>Sign in</button>
${path === '/accounts/login' && html`<a href="/accounts/forgotten${new URL(c.req.url).search}">Forgotten your password?</a>`}
</form>`,
      )
    pages.get(path, (c) => c.html(form(c, '', '')))
    pages.post(path, formsOfThisServer, async (c) => {
      const fields = await c.req.parseBody()
      const email = String(fields['email'] ?? '')
      // A known address with a wrong password goes on to the 403 below, as on the other paths.
      if (isOutside && !server.accounts.findByEmail(email)) {
        return answerWithAppLink(c, 'tallvane://--/noaccount')
      }
      const account = await server.accounts.checkPassword(email, String(fields['password'] ?? ''))
      if (!account) {
        return c.html(
          form(c, email, 'The e-mail address and the password do not fit together.'),
          403,
        )
      }
      writeBrowserSession(c, server.accounts.startSession({ accountId: account.id }))
      // The form has no `action`, so the POST keeps the query of the page and `next` is still in
      // it.
      return c.redirect(ownAddress(c, c.req.query('next')))
    })
  }

  pages.get('/auth_is_done', (c) => {
    const visitor = readBrowserSession(server, c)
    if (!visitor) {
      // `%3F` keeps the inner "?" inside `next`, which is read as `/auth_is_done?ombrel=1`.
      return c.redirect('/accounts/login?next=/auth_is_done%3Fombrel=1')
    }
    const { onboardedAt } = server.libraryOf(visitor.session.accountId).state
    const hasOnboarded = onboardedAt === null ? 'False' : 'True'
    return answerWithAppLink(
      c,
      `tallvane://--/doneauth?sessionid=${visitor.id}&hasOnboarded=${hasOnboarded}`,
    )
  })

  pages.get('/impersonate/acquire', opensAsPage, (c) => {
    const visitor = readBrowserSession(server, c)
    // Staff who already look at an account count as themselves, so they can go straight from one
    // account to another without a release between.
    const staffAccountId = visitor?.session.staffAccountId ?? visitor?.session.accountId
    if (!staffAccountId || !server.accounts.all.get(staffAccountId)?.isStaff) {
      return c.html(page('Not allowed', html`<h1>Only staff can do this</h1>`), 403)
    }
    const email = c.req.query('email') ?? ''
    const account = server.accounts.findByEmail(email)
    if (!account) {
      return c.html(page('No such account', html`<h1>Nobody has the address ${email}</h1>`), 404)
    }
    // The session carries both ids: `/impersonate/release` needs the staff id to sign that person
    // in again.
    writeBrowserSession(c, server.accounts.startSession({ accountId: account.id, staffAccountId }))
    return c.redirect(ownAddress(c, c.req.query('next')))
  })

  pages.get('/impersonate/release', opensAsPage, (c) => {
    const visitor = readBrowserSession(server, c)
    // A session without a staff id stays as it is, so a second release just redirects.
    if (visitor?.session.staffAccountId) {
      server.accounts.endSession(visitor.id)
      writeBrowserSession(
        c,
        server.accounts.startSession({ accountId: visitor.session.staffAccountId }),
      )
    }
    return c.redirect(ownAddress(c, c.req.query('next')))
  })

  /** Apps open the server's pages in a browser that has not signed in itself. */
  pages.get('/mwebview', opensAsPage, (c) => {
    const sessionId = c.req.query('sidqv')
    if (!sessionId || !server.accounts.findSession(sessionId)) {
      return c.redirect('/accounts/login')
    }
    // The cookie takes the app's own id instead of a new session, so ending that session signs out
    // both.
    writeBrowserSession(c, sessionId)
    return c.redirect(ownAddress(c, c.req.query('next')))
  })

  return pages
}

/** Addresses of other servers lead nowhere: the visitor has just been signed in. */
function ownAddress(c: Context, next = '/'): string {
  const here = new URL(c.req.url)
  const target = parseUrl(next, here) ?? here
  // Compared after resolving, since the text can mislead: `//other/a` starts with a slash like a
  // path here, but names another host and so leads to the start page.
  return target.origin === here.origin ? target.href : here.origin
}
