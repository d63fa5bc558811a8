import { sumBy } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import type { Document } from '../library/documentTypes'
import { spokenParagraphsOf } from '../listening/spokenParagraphs'
import { countWords } from '../saving/countWords'
import type { Article } from '../saving/extractArticle'
import { getLetters } from '../saving/findHeadline'
import { getKeptWords } from '../saving/getKeptShare'
import { beginsAsSite, HEADINGS } from '../saving/partsOfSite'
import { PRICE } from '../saving/tellsFacts'
import { OFFER_NAMES, TALK_COUNT, TALK_NAMES } from '../saving/wordsOfSite'

const SHARE_OF_POST = 0.7
/** Of what stands below a heading of the site. Else it is the article, below "Share this". */
const LONGEST_BESIDE = 100
/** As in "Read on for 1 € a month". */
const PER_TIME =
  /(?:(?<!\p{L})(?:a|per|im|pro|par|al)|\/) ?(?:month|week|year|monat|jahr|mois|an|mes|año)(?!\p{L})/iu

/**
 * Whether a page has some words more of a post than its feed has sent. Below a short one stands also what others say of
 * it, and what the site says of itself, its authors and its offers.
 *
 * @param start What the feed has sent.
 */
export function holdsMoreOfPost(
  post: Document,
  start: string,
  article: Article,
  least: number,
): boolean {
  const text = leaveOutSite(article.html, article.author || (post.author ?? ''))
  // Where a feed tells of a text in other words, these don't say where it stands.
  const isFound = getKeptWords(text.innerHTML, start) >= SHARE_OF_POST
  const wordCount = isFound ? sumBy(spokenParagraphsOf(text), countWords) : article.wordCount
  return wordCount - countWords(start) >= least
}

function leaveOutSite(html: string, author: string): HTMLElement {
  const text = parseFragment(html)
  const name = author || (text.querySelector('a[href*="/author/"]')?.textContent ?? '')
  for (const part of text.querySelectorAll(`:is(div, section, ol, ul)[id], ${HEADINGS}`)) {
    const { nextElementSibling: next } = part
    if (!part.matches(HEADINGS)) {
      if (TALK_NAMES.test(part.id)) {
        part.remove()
      }
    } else if (TALK_COUNT.test(part.textContent!)) {
      while (part.nextSibling) {
        part.nextSibling.remove()
      }
    } else if (isOfSite(part, name) && countWords(next?.textContent ?? '') < LONGEST_BESIDE) {
      next?.remove()
    }
  }
  return text
}

/** As "Share this", "About Ann Lee" and "Our newsletter". */
function isOfSite(heading: Element, author: string): boolean {
  const words = heading.textContent!
  return (
    beginsAsSite(heading) ||
    (getLetters(author) !== '' && getLetters(words).endsWith(getLetters(author))) ||
    OFFER_NAMES.test(words) ||
    (PRICE.test(words) && PER_TIME.test(words))
  )
}
