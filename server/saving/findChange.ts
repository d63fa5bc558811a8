import { difference } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { countWords } from './countWords'
import type { Article } from './extractArticle'
import { getLetters } from './findHeadline'
import { findNews, getKeptWords, listPictures } from './getKeptShare'
import { isNotice } from './isNotice'
import { isSameBesideStories } from './isSameBesideStories'
import { leadsToFile } from './partsOfSite'

const FEWEST_WORDS_OF_TEXT = 8
/** In words. */
const LONGEST_MENU = 200
/** By letters. */
const LEAST_KEPT_OF_MENU = 0.5
const LEAST_KEPT_OF_ARTICLE = 0.8

interface SavedText extends Pick<Article, 'html' | 'wordCount'> {
  /** The words of its highlights. */
  marks?: string[]
}

/**
 * What a page says when it is read again, beside the text that was saved from it:
 *
 * - `grown`: all that was saved still stands there, as in a live report, but for some dates and numbers of the page. It
 *   can take the place of the saved text.
 * - `revised`: nearly all of it does. What has gone may be a corrected sentence or other stories that the site names, but
 *   also what the page was saved for, as a course's reading for the week. So the saved text is kept beside it.
 * - `another`: it has lost much of that, as next week's menu or a list of flats of which some are let, or what somebody has
 *   marked. Both texts are wanted.
 * - `same`: it is what a site shows to whoever it doesn't let in, such as the beginning with an offer. The saved text stays.
 */
export function findChange(
  now: Article,
  { html: before, wordCount, marks = [] }: SavedText,
): 'grown' | 'revised' | 'another' | 'same' {
  const [pictures, earlier] = [now.html, before].map(listPictures) as [string[], string[]]
  const hasPictures = difference(earlier, pictures).length === 0
  const saysMore = getKeptWords(before, now.html) < 1
  const kept = getKeptWords(now.html, before)
  const keepsMarks = !hasLostMark(now.html, before, marks)
  // Where nothing else has changed, the dates may be what the page was saved for.
  const keepsFacts =
    saysMore ||
    (keepsMarks && getKeptWords(now.html, before, { isExact: true }) >= LEAST_KEPT_OF_ARTICLE)
  if (kept === 1 && keepsFacts) {
    // This week's menu may be a picture below the same words.
    const showsMore = saysMore || difference(pictures, earlier).length > 0
    if (!hasPictures && !showsMore) {
      return 'same'
    }
    const hasFiles = difference(listFiles(before), listFiles(now.html)).length === 0
    return hasPictures && hasFiles ? 'grown' : 'revised'
  }
  // What both say is no notice, even if it tells of cookies.
  const news = findNews(now.html, before)
  const isOffer = isNotice({ title: now.title, html: news, wordCount: countWords(news) })
  const isText = !now.isCut && now.wordCount >= FEWEST_WORDS_OF_TEXT && !isOffer
  const leastKept = wordCount > LONGEST_MENU ? LEAST_KEPT_OF_ARTICLE : LEAST_KEPT_OF_MENU
  // Few new words may be the day to which a talk has been moved, and a boat that no longer sails is gone from its list.
  if ((isText && kept >= leastKept) || isSameBesideStories(now.html, before)) {
    return keepsMarks ? 'revised' : 'another'
  }
  return isText ? 'another' : 'same'
}

/** Week by week, the same words may lead to another bulletin, or stand above another recording. */
const listFiles = (html: string): string[] =>
  [...parseFragment(html).querySelectorAll('a, audio, source, video')]
    .filter((it) => !it.matches('a') || leadsToFile(it))
    .map((it) => (it.getAttribute('href') ?? it.getAttribute('src') ?? '').replace(/[?#].*/, ''))

/** The dates of a club are linked, too, and somebody may have marked one. */
function hasLostMark(now: string, before: string, marks: string[]): boolean {
  const [letters, earlier] = [now, before].map((it) => getLetters(parseFragment(it).textContent))
  return marks
    .flatMap((it) => it.split('\n').map(getLetters))
    .some((line) => earlier!.includes(line) && !letters!.includes(line))
}
