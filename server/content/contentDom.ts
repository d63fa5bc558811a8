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

export const BLOCKS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote, pre, td, th, dt, dd, figcaption'

/** The innermost blocks that hold text, in order. */
export function paragraphsOf(root: HTMLElement): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(BLOCKS)].filter(
    (element) => element.textContent?.trim() && !element.querySelector(BLOCKS),
  )
}
