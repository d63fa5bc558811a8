import { uniq } from 'lodash-es'
import { toLine } from '../feeds/feedTexts'
import { getLetters } from './findHeadline'

const SENTENCE_END = /(?<=[.!?…])\s+|(?<=[。！？])/
/** Such as a page that only asks to sign in. */
const SHORT = 500

const readLetters = (html: string) => getLetters(toLine({ value: html, type: 'html' }))

/**
 * Whether a text may take the place of an earlier one of the same address: it has grown, or was corrected. Else the
 * site may only have a sign-in or another story there by now, and readers would lose what they saved.
 *
 * @param marked What somebody has highlighted in it.
 */
export function isFullerText(html: string, earlier: string, marked: string[] = []): boolean {
  const [letters, before] = [html, earlier].map(readLetters) as [string, string]
  const isKept = (words: string) => letters.includes(getLetters(words))
  if (!marked.every(isKept)) {
    return false
  }
  const sentences = uniq(toLine({ value: earlier, type: 'html' }).split(SENTENCE_END))
  const kept = sentences.filter(isKept)
  return (
    (letters.length > before.length * 0.9 && kept.join().length > sentences.join().length / 2) ||
    (before.length < SHORT && letters.length > before.length * 4)
  )
}
