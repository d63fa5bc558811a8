import { createDocument } from '@mixmark-io/domino'

/**
 * Pages may leave out tags, write them in capitals or at the wrong place, or go on after the last.
 * Browsers mend that, and so does this; the light parser does not.
 */
export function completePage(page: string): string {
  const closed = page
    // Left open, these would take in the rest of a page that was written as XML.
    .replace(/<(script|title|style|iframe|textarea)(\s[^<>]*)?\/>/gi, '<$1$2></$1>')
    // The light parser reads what stands in an element of this name as mere text.
    .replace(/<(\/?)tmp(?=[\s>])/gi, '<$1div')
  return `<!doctype html>${createDocument(closed).documentElement.outerHTML}`
}
