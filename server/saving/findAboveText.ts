import { getLength } from './partsOfSite'

const PARAGRAPH_LENGTH = 100

/** Each may be an `article` of its own, with an author and a date. */
const REMARKS =
  '#comments, .comments, .comment-list, .commentlist, .comment-author, [id^="comment-"], [id^="div-comment-"]'

/** The first such element between the start of a page's main part and its first long paragraph. */
export function findAboveText(document: Document, selector: string): Element | undefined {
  const mains = [...document.querySelectorAll('main, article, [role="main"]')]
  const main = mains.find((it) => !it.closest(REMARKS)) ?? document
  for (const element of main.querySelectorAll(`p, ${selector}`)) {
    if (element.matches(selector) && !element.closest(REMARKS)) {
      return element
    }
    if (getLength(element) > PARAGRAPH_LENGTH) {
      return undefined
    }
  }
  return undefined
}
