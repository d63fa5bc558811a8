import type { Article } from './extractArticle'
import { getKeptShare, getKeptWords, listPictures } from './getKeptShare'
import { isNotice } from './isNotice'

/** Less than this of it stands in the one before. */
const SHARE_OF_ANOTHER_TEXT = 0.5
const FEWEST_WORDS_OF_TEXT = 8

/**
 * What a page says when it is read again, beside the text that was saved from it:
 *
 * - `grown`: all that was saved still stands there, as in a live report. It can take the place of the saved text.
 * - `another`: most of it is new, as in next week's menu. Both texts are wanted.
 * - `same`: all else, such as a few new words or pictures, or what a site shows to whoever it doesn't let in. The saved
 *   text stays, as it may hold what the page has lost.
 */
export function findChange(now: Article, before: string): 'grown' | 'another' | 'same' {
  const shareOfKnown = getKeptWords(before, now.html)
  const saysMore = shareOfKnown < 1
  if (
    getKeptShare(now.html, before) === 1 ||
    // Reports change the picture that they begin with.
    (saysMore &&
      getKeptWords(now.html, before) === 1 &&
      listPictures(now.html).length >= listPictures(before).length)
  ) {
    return 'grown'
  }
  const isText = !now.isCut && now.wordCount >= FEWEST_WORDS_OF_TEXT && !isNotice(now)
  return isText && shareOfKnown < SHARE_OF_ANOTHER_TEXT ? 'another' : 'same'
}
