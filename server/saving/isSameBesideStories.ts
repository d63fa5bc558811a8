import { difference, sumBy } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { getLetters } from './findHeadline'
import { getKeptWords, listPictures } from './getKeptShare'

/** A name, as of who has answered in a forum, has fewer words. */
const HEADLINE = /(\p{L}+\P{L}+){2}\p{L}/u
/** In letters, such as the day beside it. */
const MOST_BESIDE_HEADLINE = 20
const LONGEST_SUMMARY = 250
/** Of all letters. The linked films of a programme are what it is saved for. */
const LEAST_OF_ARTICLE = 0.6
/** Stands in place of each story. */
const MARK = '\ue000'

/** Whether a page has all of its earlier article. Many sites name other stories below it, each day others. */
export function isSameBesideStories(html: string, earlier: string): boolean {
  const [now, before] = [html, earlier].map(leaveOutStories) as [string, string]
  const [article = ''] = before.split(MARK)
  return (
    before.includes(MARK) &&
    countLetters(article) > countLetters(earlier) * LEAST_OF_ARTICLE &&
    getKeptWords(now, before) === 1 &&
    difference(listPictures(article), listPictures(html)).length === 0
  )
}

const countLetters = (html: string): number => getLetters(parseFragment(html).textContent).length

function leaveOutStories(html: string): string {
  const text = parseFragment(html)
  for (const block of text.querySelectorAll('h2, h3, h4, h5, h6, li, p')) {
    const next = block.nextElementSibling
    if (isHeadline(block)) {
      const summary = getLetters(next?.textContent ?? '')
      if (next?.matches('p') && !isHeadline(next) && summary.length < LONGEST_SUMMARY) {
        next.remove()
      }
      block.replaceWith(MARK)
    }
  }
  return text.innerHTML
}

function isHeadline(block: Element): boolean {
  const links = Array.from(block.querySelectorAll('a[href^="http"]'), (it) => it.textContent)
  const headlines = links.filter((it) => HEADLINE.test(it))
  const { length } = getLetters(block.textContent)
  return (
    headlines.length > 0 &&
    length < sumBy(headlines, (it) => getLetters(it).length) + MOST_BESIDE_HEADLINE
  )
}
