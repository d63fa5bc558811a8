import { uniq } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { toLine } from '../feeds/feedTexts'
import { getLetters } from './findHeadline'

const SENTENCE_END = /(?<=[.!?…])\s+|(?<=[。！？])/

/** Without its size, which sites change. */
const listPictures = (html: string): string[] =>
  [...parseFragment(html).querySelectorAll('[src]')].map((it) =>
    it.getAttribute('src')!.replace(/[?#].*/, ''),
  )

/**
 * How much of an earlier text of the same address still stands in the new one, from 0 to 1. The site may have a sign-in
 * or another story there by now, or have taken out pictures, and readers would lose what they saved.
 */
export function getKeptShare(html: string, earlier: string): number {
  const pictures = listPictures(html)
  const letters = getLetters(toLine({ value: html, type: 'html' }))
  const sentences = uniq(toLine({ value: earlier, type: 'html' }).split(SENTENCE_END))
    .map(getLetters)
    .filter(Boolean)
  if (sentences.length === 0 || !listPictures(earlier).every((it) => pictures.includes(it))) {
    return 0
  }
  const kept = sentences.filter((it) => letters.includes(it))
  return kept.join('').length / sentences.join('').length
}
