import { format, isValid } from 'date-fns'
import { parseDate } from '#/filters-compiler/queryKeys'
import { fixDatestamp, parseIntIfString } from '#/foundations/text/dates'

/** "AP" also stands in "Capote". */
const SHORT_NAME = /^\s*[a-z]{1,4}\s*$/i
const QUOTATION_MARK = /["\u201c\u201d]/

/**
 * The query language has no way to write a quotation mark inside a text, so a name that holds some is
 * looked for by what stands between them.
 */
export function makeFilterQuery(key: string, value: string): string {
  const isShortName = key === 'author' && SHORT_NAME.test(value)
  return value
    .trim()
    .split(QUOTATION_MARK)
    .filter((part) => part.trim())
    .map((part) => `${key}${isShortName ? '__exact' : ''}:"${part}"`)
    .join(' AND ')
}

/** The documents of the language with any region. */
export const makeLanguageQuery = (code: string): string =>
  makeFilterQuery('language', code.split('-', 1)[0]!)

/** The day as queries name it; absent for what is no time. */
export function formatDateForFilter(value: number | string): string | undefined {
  const date = fixDatestamp(parseDate(parseIntIfString(value)))
  return isValid(date) ? format(date, 'yyyy-MM-dd') : undefined
}
