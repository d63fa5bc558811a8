import type { Context } from 'hono'
import { html, raw } from 'hono/html'
import { page } from './page'

/**
 * Hands control back to the app. A web view on a phone sees the navigation; a browser can't follow
 * the app's own scheme, so there the page tells the app that opened it.
 */
export function answerWithAppLink(c: Context, link: string): Response | Promise<Response> {
  return c.html(
    page(
      'Back to Ombrel',
      html`<h1>All set</h1>
<p>Ombrel takes over from here.</p>
<p><a class="button" href="${link}">Back to Ombrel</a></p>
<script>${raw(script(link))}</script>`,
    ),
  )
}

function script(link: string): string {
  return `
const url = ${JSON.stringify(link).replaceAll('<', '\\u003c')}
const app = window.parent !== window ? window.parent : window.opener
if (app) app.postMessage({ type: 'app-link', url }, location.origin)
else location.href = url
`
}
