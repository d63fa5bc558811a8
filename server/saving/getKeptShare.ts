import { difference, uniq } from 'lodash-es'
import { parseFragment } from '../content/contentDom'
import { spokenParagraphsOf } from '../listening/spokenParagraphs'
import { getLetters } from './findHeadline'

const SENTENCE_END = /(?<=[.!?…])\s+|(?<=[。！？])/
/** As in "Updated 08:15", "1 hr 5 min ago" and "Dec 31, 2026", which may say something else each time. */
const TIME_OF_PAGE =
  /^(((last|latest) )?updated|(last|latest) update|aktualisiert|stand:|(dernière )?mise? à jour|(última )?actualiza|aggiorna|atualiza|bijgewerkt|uppdatera|opp?dater).{0,40}$|^(just now|(\p{L}+:? )?(\d+ ?\p{L}+ )+ago|(vor|il y a|hace) \d+ \p{L}+)$|^(\d{1,2}\.\d{1,2}\.\d{4}|\d{1,2} \p{L}{3,} \d{4}|\p{L}{3,} \d{1,2}, \d{4})$/iu

const COUNTED =
  '(?:answers?|claps?|comments?|likes?|points?|posts?|read|replies|shares?|views?|votes?|aufrufe|kommentare?|lesezeit|commentaires?|lecture|vues|comentarios?|lectura|vistas)'
const NUMBER = '\\d[\\d.,]*k?'
/** What a page says of itself, as in "Last modified Dec 30 · 1,204 views · 3 min read". */
const COUNT_OF_PAGE = new RegExp(
  `(?<=^|[·•|])\\s*(?:${NUMBER} (?:\\p{L}{2,7}\\.? ){0,2}${COUNTED}|${COUNTED}[:\\s(]+${NUMBER}(?: min\\p{L}*\\.?)?\\)?` +
    `|(?:(?:last|zuletzt) )?(?:modified|edited|geändert|modifié)(?=[^·•|]*\\d)[^·•|]{1,40})\\s*(?=$|[·•|])`,
  'giu',
)
/** In a league's table, or a list of posts, the numbers are what people save it for. */
const MOST_COUNTS_OF_PAGE = 4

/** Without its size, which sites change. */
export const listPictures = (html: string): string[] =>
  [...parseFragment(html).querySelectorAll('[src]')].map((it) =>
    it.getAttribute('src')!.replace(/[?#].*/, ''),
  )

/** Cells of a table are paragraphs of their own, but a figure says nothing without the name before it. */
function listLines(html: string): string[] {
  const lines: string[] = []
  for (const paragraph of spokenParagraphsOf(parseFragment(html))) {
    const line = paragraph.trim()
    const isFigure = /\d/.test(line) && !/\p{L}{4}/u.test(line) && !TIME_OF_PAGE.test(line)
    if (isFigure && lines.length > 0) {
      lines.push(`${lines.pop()} ${line}`)
    } else {
      lines.push(line)
    }
  }
  return lines
}

/** With marks around each number: "5 g of salt" isn't in "15 g of salt", nor "room 1" in "room 12". */
const toLetters = (text: string): string => getLetters(text.replace(/\p{N}+/gu, 'ª$&ª'))

/**
 * How much of an earlier text of the same address still stands in the new one, from 0 to 1. The site may have a sign-in
 * or another story there by now, or have taken out pictures, and readers would lose what they saved.
 */
export function getKeptShare(html: string, earlier: string): number {
  const pictures = listPictures(html)
  return listPictures(earlier).every((it) => pictures.includes(it))
    ? getKeptWords(html, earlier)
    : 0
}

/**
 * The same for words alone: sites may give their pictures new addresses each time.
 *
 * @param options.isExact Counts also what a page says of itself, such as its date.
 */
export function getKeptWords(html: string, earlier: string, { isExact = false } = {}): number {
  const letters = toLetters(listLines(html).join('\n'))
  const all = uniq(listSentences(earlier))
  const told = isExact ? [] : leaveOutFactsOfPage(all).map(toLetters).filter(Boolean)
  // Some pages are nothing but dates.
  const sentences = told.length > 0 ? told : all.map(toLetters).filter(Boolean)
  if (sentences.length === 0) {
    return 0
  }
  const kept = sentences.filter((it) => letters.includes(it))
  return kept.join('').length / sentences.join('').length
}

/** The sentences that an earlier text didn't have. */
export function findNews(html: string, earlier: string): string {
  const known = toLetters(listLines(earlier).join('\n'))
  return listSentences(html)
    .filter((it) => !known.includes(toLetters(it)))
    .join(' ')
}

const listSentences = (html: string): string[] =>
  listLines(html).flatMap((it) => it.split(SENTENCE_END))

function leaveOutFactsOfPage(lines: string[]): string[] {
  const undated = lines.filter((it) => !TIME_OF_PAGE.test(it))
  const uncounted = undated.map((it) => it.replace(COUNT_OF_PAGE, ''))
  return difference(undated, uncounted).length <= MOST_COUNTS_OF_PAGE ? uncounted : undated
}
