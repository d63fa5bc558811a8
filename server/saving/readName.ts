import { isSameText } from './findHeadline'
import { tidyLine } from './tidyLine'

const MONTH =
  '(jan(uary)?|feb(ruary)?|mar(ch)?|apr(il)?|may|june?|july?|aug(ust)?|sept?(ember)?|oct(ober)?|nov(ember)?|dec(ember)?)'
const DAY = '(mon|tues|wednes|thurs|fri|satur|sun)day'
/** What often follows a name, as in "Ann Lee | Posted on June 6, 2013" or "Ann Lee2013-06-06 10:50". */
const TIME = new RegExp(
  `[\\s,|·–—<(-]*(${[
    '(?<!\\p{L})(posted|published|updated)(?!\\p{L})',
    `((?<!\\p{L})(on\\s+)?${DAY},?\\s+)?(?<!\\p{L})(on\\s+)?(${MONTH}\\.?\\s+\\d|\\p{L}+\\s+\\d{1,2},\\s+20\\d\\d|\\d{1,2}(st|nd|rd|th)?\\s+${MONTH}[a-z]*\\.?\\s)`,
    '\\d{4}-\\d\\d|(?<!\\p{L} |\\d)\\d{1,2}:\\d\\d|\\d{1,2}:\\d\\d.|\\d+\\s+(hours?|hrs?|mins?|days?)\\s',
    'https?:',
  ].join('|')}).*$`,
  'iu',
)

/** An author's, out of the line that it stands in. */
export const readName = (line: string): string =>
  tidyLine(line)
    .replace(/^[–—]\s*/, '')
    .replace(/^(.*\d.*\s|(posted|published|story|words|written)\s+)?by\s+/i, '')
    // Before one name alone, it is a part of that.
    .replace(/^(.*\d.*\s)?(af|av|di|door|par|por|von)\s+(?=\S+\s+\S)/i, '')
    .replace(/^(auth?(e|o)u?r[aes]?|yazan|автор|作者|文)\s*[:：／/]\s*/i, '')
    .replace(TIME, '')
    // Of somebody's profile.
    .replace(/^[a-z\d.-]+\.[a-z]+\/\S*$/, '')

/** All that may stand beside a name in a line that says who wrote a text and when. */
const WORDS_OF_TIME = new RegExp(
  `https?:\\S+|\\d+(st|nd|rd|th)?|(?<!\\p{L})(${[
    `${MONTH}|${DAY}|mon|tue|wed|thu|fri|sat|sun|am|pm|utc|gmt|[bcemp][ds]t|hours?|hrs?|minutes?|mins?|days?|ago`,
    'by|on|at|posted|published|updated|written|af|av|di|door|par|por|von',
  ].join('|')})(?!\\p{L})`,
  'giu',
)

/** A line that goes on with the text is none. */
export const isByline = (line: string, author: string): boolean =>
  isSameText(line.replace(WORDS_OF_TIME, ' '), author.replace(WORDS_OF_TIME, ' '))
