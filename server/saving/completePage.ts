import { createDocument } from '@mixmark-io/domino'

/**
 * Pages may leave out tags, write them in capitals or at the wrong place, or go on after the last.
 * Browsers mend that, and so does this; the light parser does not.
 */
export function completePage(page: string): string {
  const closed = closeEmptyElements(page)
    // The light parser reads what stands in an element of this name as mere text.
    .replace(/<(\/?)tmp(?=[\s>])/gi, '<$1div')
  return `<!doctype html>${createDocument(closed).documentElement.outerHTML}`
}

/** Left open, these would take in the rest of a text that was written as XML. Others do have an end. */
export const closeEmptyElements = (html: string): string =>
  html.replace(
    /<(script|title|style|iframe|textarea)(\s[^<>]*)?\/>((?:(?!<\1[\s/>])[\s\S])*?<\/\1\s*>)?/gi,
    (_, name, attributes = '', content = `</${name}>`) => `<${name}${attributes}>${content}`,
  )
