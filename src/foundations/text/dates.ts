import {
  format,
  formatDistanceToNow,
  isThisYear,
  isToday,
  isValid,
  parse,
  startOfDay,
} from 'date-fns'

/** A calendar day without time: the server stores it as midnight UTC. */
export const isDatestamp = (date: Date): boolean => date.getTime() % 86_400_000 === 0

/** `new Date(79, ...)` would be in 1979. */
function getLocalMidnight(year: number, month: number, day: number): Date {
  const date = new Date(2000, 0)
  date.setFullYear(year, month, day)
  return date
}

/** Moves a calendar day to local midnight, so that it shows as the same day everywhere. */
export const fixDatestamp = (date: Date): Date =>
  isDatestamp(date)
    ? getLocalMidnight(date.getUTCFullYear(), date.getUTCMonth(), date.getUTCDate())
    : date

/** "9:05 am" today, "Mar 3rd" this year, "Mar 3rd 2019" before. A mere day is never given a time. */
export function getFormattedDate(date: Date): string {
  if (!isValid(date)) {
    return ''
  }
  const local = fixDatestamp(date)
  const hasTime = local.getTime() !== startOfDay(local).getTime()
  const dayPattern = isThisYear(local) ? 'MMM do' : 'MMM do yyyy'
  return format(local, hasTime && isToday(local) ? 'h:mm aaa' : dayPattern)
}

/** A text is read as a local date; one that doesn't fit the pattern gives an invalid date. */
export const parseDate = (value: number | string, pattern: string): Date =>
  typeof value === 'number' ? new Date(value) : parse(value, pattern, new Date())

export const parsePublishedDate = (value: number | string): Date => parseDate(value, 'yyyy-MM-dd')

export const formatPublishedDate = (value: number | string): string =>
  getFormattedDate(parsePublishedDate(value))

/** "3 days ago", "in 2 hours". */
export const getFormattedDurationFromNow = (date: Date | number): string =>
  formatDistanceToNow(date, { addSuffix: true })

/** "yyyy-MM-dd" becomes the time of that day's local midnight; any other value stays as it is. */
export function datestampStringToTimestamp<T>(value: T): T | number {
  const [, year, month, day] =
    typeof value === 'string' ? (/^(\d{4})-(\d{2})-(\d{2})$/.exec(value) ?? []) : []
  return year ? getLocalMidnight(Number(year), Number(month) - 1, Number(day)).getTime() : value
}

export const parseIntIfString = <T>(value: T): number | Exclude<T, string> =>
  typeof value === 'string' ? Number.parseInt(value, 10) : (value as Exclude<T, string>)

/** "01:15", with hours "01:02:05". */
export const getTimeFromSeconds = (seconds: number): string =>
  new Date(seconds * 1000).toISOString().slice(11, 19).replace(/^00:/, '')
