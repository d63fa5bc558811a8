import { format, isValid } from 'date-fns'
import { uniq } from 'lodash-es'
import { parseDate } from '#/filters-compiler/queryKeys'
import { fixDatestamp, parseIntIfString } from '#/foundations/text/dates'

const QUOTATION_MARK = /["\u201c\u201d]/

/**
 * The query language has no way to write a quotation mark inside a text, so a name that holds some is
 * looked for by what stands between them.
 */
export function makeFilterQuery(key: string, value: string): string {
  return value
    .trim()
    .split(QUOTATION_MARK)
    .filter((part) => part.trim())
    .map((part) => `${key}:"${part}"`)
    .join(' AND ')
}

/**
 * The documents of the language with any region. The code as it stands comes too: what follows the language may be
 * more than a known region.
 */
export const makeLanguageQuery = (code: string): string =>
  uniq([code.split('-', 1)[0]!, code])
    .map((each) => makeFilterQuery('language', each))
    .join(' OR ')

/** The day as queries name it; absent for what is no time. */
export function formatDateForFilter(value: number | string): string | undefined {
  const date = fixDatestamp(parseDate(parseIntIfString(value)))
  return isValid(date) ? format(date, 'yyyy-MM-dd') : undefined
}
