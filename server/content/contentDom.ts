import { parseHTML } from 'linkedom'

/** The top-level nodes of a piece of HTML, as a browser would make them. */
export function parseFragment(html: string): HTMLElement {
  const { document } = parseHTML(`<!doctype html><html><body>${html}</body></html>`)
  // The parser starts a new text at each character reference; a browser does not.
  document.body.normalize()
  return document.body
}

const PARAGRAPHS = 'p, li, h1, h2, h3, h4, h5, h6, blockquote, pre, td, th, dt, dd, figcaption'

/** What is read aloud, in order: the innermost blocks that hold text. */
export function paragraphsOf(root: HTMLElement): HTMLElement[] {
  return [...root.querySelectorAll<HTMLElement>(PARAGRAPHS)].filter(
    (element) => element.textContent?.trim() && !element.querySelector(PARAGRAPHS),
  )
}
