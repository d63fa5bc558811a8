import { format, isValid } from 'date-fns'
import { parseDate } from '#/filters-compiler/queryKeys'
import { fixDatestamp, parseIntIfString } from '#/foundations/text/dates'

/** The query language has no way to write a quotation mark inside a text. */
export const makeFilterQuery = (key: string, value: string): string =>
  `${key}:"${value.replaceAll('"', '')}"`

/** The day as queries name it; absent for what is no time. */
export function formatDateForFilter(value: number | string): string | undefined {
  const date = fixDatestamp(parseDate(parseIntIfString(value)))
  return isValid(date) ? format(date, 'yyyy-MM-dd') : undefined
}
