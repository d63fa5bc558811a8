import { createDocument } from '@mixmark-io/domino'

const FRAME = [/<html[\s>]/, /<head[\s>]/, /<body[\s>]/, /<\/body>\s*<\/html>\s*$/]

/**
 * Pages may leave out the tags around head and body, write them in capitals or go on after them.
 * Browsers mend that; the light parser does not.
 */
export function completePage(page: string): string {
  if (FRAME.every((tag) => tag.test(page))) {
    return page
  }
  // Left open, these would take in the rest of a page that was written as XML.
  const closed = page.replace(
    /<(script|title|style|iframe|textarea)(\s[^<>]*)?\/>/gi,
    '<$1$2></$1>',
  )
  return `<!doctype html>${createDocument(closed).documentElement.outerHTML}`
}
