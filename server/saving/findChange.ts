import { difference, intersection } from 'lodash-es'
import type { Article } from './extractArticle'
import { getKeptWords, listPictures } from './getKeptShare'
import { isNotice } from './isNotice'

/** Less than this of it stands in the one before. */
const SHARE_OF_ANOTHER_TEXT = 0.5
const SHARE_OF_START = 0.25
const FEWEST_WORDS_OF_TEXT = 8
/** Under another headline, as notices have; but a menu may be named by its day. */
const FEWEST_WORDS_OF_OTHER_PAGE = 60
/** A menu may say one day that the kitchen is closed. Of an article, some sites only show an offer after a while. */
const LONGEST_MENU = 200
const LEAST_OF_ARTICLE = 1 / 3

/**
 * What a page says when it is read again, beside the text that was saved from it:
 *
 * - `grown`: all that was saved still stands there, as in a live report, or the whole of which a paper had shown only the
 *   beginning. It can take the place of the saved text.
 * - `another`: most of it is new, as in next week's menu. Both texts are wanted.
 * - `same`: all else, such as a few new words or pictures, or what a site shows to whoever it doesn't let in. The saved
 *   text stays, as it may hold what the page has lost.
 */
export function findChange(
  now: Article,
  {
    html: before,
    title,
    wordCount,
    isCut,
  }: Pick<Article, 'html' | 'title' | 'wordCount' | 'isCut'>,
): 'grown' | 'another' | 'same' {
  const shareOfKnown = getKeptWords(before, now.html)
  const [pictures, earlier] = [now.html, before].map(listPictures)
  const hasPictures =
    difference(earlier, pictures!).length === 0 ||
    // Reports change the picture that they begin with.
    (shareOfKnown < 1 && pictures!.length >= earlier!.length)
  const keptShare = getKeptWords(now.html, before)
  // Below the beginning of a paper's text stands what it says to those who haven't paid.
  const isWholeNow = isCut && !now.isCut && now.wordCount > wordCount && keptShare > SHARE_OF_START
  if (isWholeNow || (hasPictures && keptShare === 1)) {
    return 'grown'
  }
  const fewestWords = Math.max(
    FEWEST_WORDS_OF_TEXT,
    isSameHeadline(now.title, title) ? 0 : Math.min(FEWEST_WORDS_OF_OTHER_PAGE, wordCount / 2),
    wordCount > LONGEST_MENU ? wordCount * LEAST_OF_ARTICLE : 0,
  )
  const isText = !now.isCut && now.wordCount >= fewestWords && !isNotice(now)
  return isText && shareOfKnown < SHARE_OF_ANOTHER_TEXT ? 'another' : 'same'
}

/** Next week's menu may name its week. */
export function isSameHeadline(now: string, before: string): boolean {
  const [words, earlier] = [now, before].map((it) => it.toLowerCase().match(/\p{L}{4,}/gu))
  return !earlier || intersection(words, earlier).length > 0
}
