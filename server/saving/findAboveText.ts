import { getLength } from './partsOfSite'

const PARAGRAPH_LENGTH = 100

/** The first such element between the start of a page's main part and its first long paragraph. */
export function findAboveText(document: Document, selector: string): Element | undefined {
  const main = document.querySelector('main, article, [role="main"]') ?? document
  for (const element of main.querySelectorAll(`p, ${selector}`)) {
    if (element.matches(selector)) {
      return element
    }
    if (getLength(element) > PARAGRAPH_LENGTH) {
      return undefined
    }
  }
  return undefined
}
