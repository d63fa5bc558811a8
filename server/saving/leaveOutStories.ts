import { sumBy } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { getLetters } from './findHeadline'

/** A name, as of who has answered in a forum, has fewer words. */
const HEADLINE = /(\p{L}+\P{L}+){2}\p{L}/u
/** In letters, such as the day beside it. */
const MOST_BESIDE_HEADLINE = 20
const LONGEST_SUMMARY = 250

/** A text without the headlines of other pages that its site names beside it, and what it says of each. */
export function leaveOutStories(html: string): string {
  const text = parseFragment(html)
  for (const block of text.querySelectorAll('h2, h3, h4, h5, h6, li, p')) {
    const next = block.nextElementSibling
    if (isHeadline(block)) {
      if (next?.matches('p') && !isHeadline(next) && countLetters(next) < LONGEST_SUMMARY) {
        next.remove()
      }
      block.remove()
    }
  }
  return text.innerHTML
}

const countLetters = ({ textContent }: Element): number => getLetters(textContent).length

function isHeadline(block: Element): boolean {
  const links = [...block.querySelectorAll('a[href^="http"]')]
  const headlines = links.filter(({ textContent }) => HEADLINE.test(textContent!))
  return (
    headlines.length > 0 &&
    countLetters(block) < sumBy(headlines, countLetters) + MOST_BESIDE_HEADLINE
  )
}
