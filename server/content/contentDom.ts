import { createDocument } from '@mixmark-io/domino'
import { parseHTML } from 'linkedom'

/**
 * For counting: the very nodes that a page of the apps makes of sanitised HTML. This parser mends
 * invalid markup as browsers do, such as by moving stray text out of a table.
 */
export function parseLikeBrowser(html: string): DocumentFragment {
  // Given as `innerHTML`, a paragraph would stay inside a drawing; browsers move it out.
  const page = createDocument(`<!doctype html><template>${html}</template>`)
  return page.querySelector('template')!.content
}

/** For reading and changing; invalid markup stays as it is written. */
export function parseFragment(html: string): HTMLElement {
  const { document } = parseHTML(`<!doctype html><html><body>${html}</body></html>`)
  // The parser starts a new text at each character reference; a browser does not.
  document.body.normalize()
  return document.body
}

const BLOCKS = `address, article, aside, blockquote, caption, center, dd, details, div, dt, figcaption, figure,
  footer, h1, h2, h3, h4, h5, h6, header, hr, li, main, nav, p, pre, section, summary, td, th`

/** Both count as blanks. */
const EDGE = '\u2029'
const LINE_BREAK = '\u2028'

/**
 * The whole text, parted at the edges of blocks and at empty lines: a point of a list may hold loose words beside
 * a list of its own, and letters often know no paragraphs. The marks of the edges stay in `root`.
 */
export function blocksOf(root: HTMLElement): string[] {
  for (const lineBreak of root.querySelectorAll('br')) {
    lineBreak.replaceWith(LINE_BREAK)
  }
  for (const block of root.querySelectorAll(BLOCKS)) {
    block.before(EDGE)
    block.after(EDGE)
  }
  return (root.textContent ?? '')
    .split(/\u2029|\u2028\s*\u2028/)
    .map((text) => text.replace(/\s+/g, ' ').trim())
    .filter(Boolean)
}
