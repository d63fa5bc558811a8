/*
 * Puts a title and a body into a complete HTML document with its styles inline, so that no page
 * has to request a stylesheet. Markup made by hono's html goes in as it is, while plain strings
 * such as the title are escaped on the way.
 */
import { html, raw } from 'hono/html'
import type { HtmlEscapedString } from 'hono/utils/html'

/**
 * hono's html gives a promise as soon as something within it is one, so callers have to allow for
 * both.
 */
type Html = HtmlEscapedString | Promise<HtmlEscapedString>

/**
 * The rules take most colours from the properties on :root, so the dark scheme mainly has to set
 * those anew. This text goes in through raw, because a style element doesn't decode entities and
 * escaped quotes would break font names and selectors.
 */
const styles = `
:root { color-scheme: light dark; --ink: #1c1b19; --soft: #6b675f; --paper: #faf8f4; --card: #fff; --line: #e4dfd5; --accent: #1f5f5b; }
@media (prefers-color-scheme: dark) { :root { --ink: #eeeae2; --soft: #a49f94; --paper: #171614; --card: #211f1c; --line: #38352f; --accent: #7cc4bd; } }
body { margin: 0; background: var(--paper); color: var(--ink); font: 17px/1.55 Georgia, 'Times New Roman', serif; }
main { max-width: 26rem; margin: 0 auto; padding: 12vh 1.25rem 3rem; }
main.wide { max-width: 40rem; padding-top: 6vh; }
h1 { font-size: 1.7rem; line-height: 1.2; margin: 0 0 .6rem; }
p, li { margin: 0 0 1rem; }
h1, h2, h3, h4, h5, h6, p, li, dt, dd, th, td, figcaption, pre { unicode-bidi: plaintext; }
code, kbd, samp { direction: ltr; unicode-bidi: isolate; }
img, svg, video { max-width: 100%; }
img[width], svg[viewBox][width], video { height: auto; }
img { object-fit: contain; }
/* On paper, too. */
mark { print-color-adjust: exact; }
img[src^='data:image/svg'] { background: #faf8f4; }
pre, table, math[display=block] { overflow: auto hidden; }
table { display: block; }
main { overflow-wrap: break-word; }
a { color: var(--accent); }
form { display: grid; gap: .9rem; margin-top: 1.4rem; }
label { display: grid; gap: .3rem; font: 600 .85rem/1.3 system-ui, sans-serif; }
input { font: 1rem system-ui, sans-serif; padding: .7rem .8rem; border: 1px solid var(--line); border-radius: .6rem; background: var(--card); color: inherit; }
button, .button { font: 600 1rem system-ui, sans-serif; padding: .8rem 1rem; border: 0; border-radius: .6rem; background: var(--accent); color: var(--paper); text-align: center; text-decoration: none; cursor: pointer; }
button.plain { background: none; color: var(--accent); }
.error { color: #b3361e; font: 600 .9rem/1.4 system-ui, sans-serif; }
.soft { color: var(--soft); font-size: .9rem; }
.lines { white-space: pre-wrap; }
blockquote { margin: 0 0 1.4rem; padding-inline-start: 1rem; border-inline-start: 3px solid var(--accent); }
@media print {
  main.wide { max-width: none; padding: 0; }
  pre { white-space: pre-wrap; }
  pre, table, math[display=block] { overflow: visible; }
}
`

/**
 * The look that all of the server's own pages share.
 *
 * @param facts What whoever saves the page learns of its text, by names that many programs know.
 */
export function page(
  title: string,
  body: Html | Html[],
  {
    isWide = false,
    language = 'en',
    facts = {},
  }: {
    /**
     * Widens the column from 26rem to 40rem, for longer texts. In print such a page has no limit
     * or padding at all.
     */
    isWide?: boolean
    language?: string
    facts?: Record<string, string | null | undefined>
  } = {},
): Html {
  // A fact that is null, undefined or empty writes no tag: { author: 'Lind', date: null } gives
  // one meta element.
  return html`<!doctype html>
<html lang="${language}">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width, initial-scale=1">
<meta name="referrer" content="same-origin">
${Object.entries(facts).map(([name, value]) => value && html`<meta name="${name}" content="${value}">`)}
<title>${title}</title>
<style>${raw(styles)}</style>
</head>
<body><main class="${isWide ? 'wide' : ''}">${body}</main></body>
</html>`
}
