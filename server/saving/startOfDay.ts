const ISO_DAY = /^\d{4}-\d\d-\d\d|^\d{4}(?:-\d\d)?$/
/** The day stands first, as in "5.3.2026", where dots part it. */
const DOTTED_DAY = /^(\d\d?)\.(\d\d?)\.(\d{4}).*$/s
/** In most countries the day stands first here, too. */
const SLASHED_DAY = /^(\d\d?)\/(\d\d?)\/(\d{4})(?!\d).*$/s
const ZONE = /(:\d\d)(?:\.\d+)?\s*(?:(?![AP]M)[A-Z]{1,5})?\s*(?:[+-]\d\d:?\d\d)?(?=\s|$)/i

/** A moment, and not only a day. */
export const IN_UTC = /:\d\d(?:\.\d+)?\s*(?:Z|GMT|UTC?|[+-]00:?00)\s*$/i
const IN_OWN_ZONE = /:\d\d(?:\.\d+)?[+-](?!00:?00)\d\d:?\d\d$/
const MINUTE = 60_000

const EARLIEST_DATE = Date.UTC(1000, 0)
/** The year stands before the time and the zone. */
const EARLY_YEAR = /^(?:(?!\d{4})[^:])*0\d{3}(?!\d)/

/** Programs write the year 1 for "no date", and JavaScript may read that as 2001. */
export const isDate = (written: string, time: number): boolean =>
  time >= EARLIEST_DATE && !EARLY_YEAR.test(written)

/** Many programs write a moment in UTC for others, and in their own zone, as its page shows it, beside the text. */
export function preferOwnZone(date: string, shownDates: string[]): string {
  const minuteOf = (it: string) => Math.floor(Date.parse(it) / MINUTE)
  const isSame = (it: string) => IN_OWN_ZONE.test(it) && minuteOf(it) === minuteOf(date)
  return (IN_UTC.test(date) && shownDates.find(isSame)) || date
}

function isDayFirst(locale: string): boolean {
  const parts = new Intl.DateTimeFormat(locale).formatToParts().map(({ type }) => type)
  return parts.indexOf('day') < parts.indexOf('month')
}

/**
 * Midnight UTC of the day that stands there: what was published at night bears its publisher's date.
 *
 * @param locale Of the publisher.
 */
export function startOfDay(date: string, locale = 'en-US'): number | null {
  const written = date
    .trim()
    .replace(DOTTED_DAY, '$3/$2/$1')
    .replace(SLASHED_DAY, (_, first, second, year) =>
      Number(first) > 12 || (Number(second) <= 12 && isDayFirst(locale))
        ? `${year}/${second}/${first}`
        : `${year}/${first}/${second}`,
    )
  const [isoDay] = ISO_DAY.exec(written) ?? []
  const day = new Date(written.replace(ZONE, '$1'))
  const time = isoDay
    ? Date.parse(isoDay)
    : Date.UTC(day.getFullYear(), day.getMonth(), day.getDate())
  return isDate(written, time) ? time : null
}
