import { tidyLine } from './tidyLine'

const MONTH = '(jan|feb|mar|apr|may|june?|july?|aug|sep|oct|nov|dec)[a-z]*\\.?'
const DAY = '(mon|tues|wednes|thurs|fri|satur|sun)day'
/** What often follows a name, as in "Ann Lee | Posted on June 6, 2013" or "Ann Lee2013-06-06 10:50". */
const TIME = new RegExp(
  `[\\s,|·–—-]*(${[
    '(?<!\\p{L})(posted|published|updated)(?!\\p{L})',
    `((?<!\\p{L})(on\\s+)?${DAY},?\\s+)?(?<!\\p{L})(on\\s+)?(${MONTH}\\s+\\d|\\d{1,2}\\s+${MONTH}\\s)`,
    '\\d{4}-\\d\\d|\\d{1,2}:\\d\\d|\\d+\\s+(hours?|hrs?|mins?|days?)\\s',
    'https?:',
  ].join('|')}).*$`,
  'iu',
)

/** An author's, out of the line that it stands in. */
export const readName = (line: string): string =>
  tidyLine(line)
    .replace(/^(.*\d.*\s|(posted|published|written)\s+)?by\s+/i, '')
    .replace(TIME, '')
