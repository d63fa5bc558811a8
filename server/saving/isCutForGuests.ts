import { readThings } from './readThings'

/** In words, where the page doesn't tell how many there are. */
const SHORT = 200
const LEAST_SHARE = 0.5
const ARTICLE = /Article|Posting|Report/

/**
 * Whether a paper gives its text to subscribers only, and others have just its beginning. Many say of every article
 * that it isn't free, also where all of it stands in the page.
 */
export function isCutForGuests(document: Document, wordCount: number): boolean {
  // What is said of an event or a museum is what one pays at the door.
  const things = readThings(document).filter((it) => ARTICLE.test(`${it?.['@type']}`))
  const isPaid =
    things.some((it) => /^false$/i.test(`${it?.isAccessibleForFree}`)) ||
    document.querySelector(
      'meta[property="article:content_tier"]:is([content="locked" i], [content="metered" i])',
    ) !== null
  const wholeCount = Math.max(...things.map((it) => Number(it?.wordCount) || 0), 0)
  return isPaid && wordCount < (wholeCount * LEAST_SHARE || SHORT)
}
