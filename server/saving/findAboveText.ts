import { getLength } from './partsOfSite'

const PARAGRAPH_LENGTH = 100

/** Each may be an `article` of its own, with an author and a date. */
const REMARKS =
  '[itemprop="review"], #comments, .comments, .comment-list, .commentlist, .comment-author, [id^="comment-"], [id^="div-comment-"]'

/**
 * The first such element between the start of a page's main part and its text, which may have a summary or a picture's
 * description above it: one long paragraph.
 */
export function findAboveText(document: Document, selector: string): Element | undefined {
  const mains = [...document.querySelectorAll('main, article, [role="main"]')]
  const main = mains.find((it) => !it.closest(REMARKS)) ?? document
  const parts = [...main.querySelectorAll(`h1, h2, p, ${selector}`)]
  const headline = parts.findIndex((it) => it.localName === 'h1' && getLength(it) > 0)
  // What the site says above the headline may be long, too.
  const isAfterProse = parts.slice(0, Math.max(headline, 0)).some(isLong)
  let summary: Element | undefined
  for (const element of parts.slice(isAfterProse ? headline : 0)) {
    if (element.matches(selector) && !element.closest(REMARKS) && !summary?.contains(element)) {
      return element
    }
    if (summary && (isLong(element) || element.localName === 'h2')) {
      return undefined
    }
    summary ??= isLong(element) ? element : undefined
  }
  return undefined
}

const isLong = (element: Element): boolean =>
  !element.matches('h1, h2') && getLength(element) > PARAGRAPH_LENGTH
