import { range, sortBy } from 'lodash-es'
import type { Word } from './wordsForDays'

/** What the markup says of a moment. */
interface Moment {
  /** Since 1970, by the clock of its zone. */
  minute: number
  /** How far that clock is ahead of UTC, in minutes. */
  zone: number
  isDayOnly: boolean
}

/** "2026-03-02 Letter" is a name. */
const MOMENT =
  /^\s*(\d{4}-\d\d-\d\d)(?:\s*$|[T\s](?:(\d\d):(\d\d)[:.\d]*\s*(?:([+-]\d\d):?(\d\d))?|\d|.*\d:\d\d))/
const DAY = 24 * 60
const NOON = DAY / 2
/** With which 1970 began. */
const THURSDAY = 4
/** Hardly anybody lives in the zones beyond. */
const WEST = -11 * 60
const EAST = 13 * 60
/** How far the clock of a site may be ahead of that in its markup, the likeliest first. */
const SHIFTS = sortBy(range(-DAY, DAY, 15), Math.abs)

export function readMoment(written: string): Moment | undefined {
  const [, day, hour, minutes, hoursAhead, minutesAhead] = MOMENT.exec(written) ?? []
  const read = (time: string) => Date.parse(time) / 60_000
  const minute = read(hour ? `${day}T${hour}:${minutes}Z` : `${day}T12:00Z`)
  const zone = hoursAhead ? -read(`1970-01-01T00:00${hoursAhead}:${minutesAhead}`) : 0
  // Some sites have "0000-00-00" where they know of none.
  return Number.isNaN(minute + zone) ? undefined : { minute, zone, isDayOnly: !hour }
}

/**
 * The day of a moment where its site is, counted from 1970. Most programs write moments in UTC, where an evening in
 * America belongs to the next day.
 *
 * @param clock Which time the site shows, in minutes. Where it shows none, the word counts from today.
 * @param word What the site calls the day.
 * @returns Nothing where the day can't be the one of the word.
 */
export function findOwnDay(moment: Moment, clock?: number, word?: Word): number | undefined {
  const { minute, zone, isDayOnly } = moment
  const now = Date.now() / 60_000 + zone
  const shifts = SHIFTS.filter((it) => it === 0 || (zone + it > WEST && zone + it <= EAST))
  const isRight = (time: number, shift: number) =>
    isDayOf(word, countDays(time + shift), (made) => made === countDays(now + shift))
  const told = isDayOnly ? undefined : shifts.find((it) => (minute + it) % DAY === clock)
  // Programs that know only the day may write midnight.
  const isMidnight = minute % DAY === 0
  const time = isMidnight ? minute + NOON : minute
  const day =
    told !== undefined && (!isMidnight || isRight(minute, told))
      ? countDays(minute + told)
      : countDays(time + (shifts.find((it) => isRight(time, it)) ?? 0))
  // A page may be older than its copy, but not younger.
  const lastToday = countDays(Date.now() / 60_000 + EAST)
  // What is on next Tuesday may be there on all others, too.
  const mayBeWeekly = word && 'weekday' in word && day > lastToday
  return !mayBeWeekly && isDayOf(word, day, (made) => made <= lastToday) ? day : undefined
}

function isDayOf(word: Word | undefined, day: number, isMade: (day: number) => boolean): boolean {
  if (!word) {
    return true
  }
  return 'ahead' in word ? isMade(day - word.ahead) : (day + THURSDAY) % 7 === word.weekday
}

const countDays = (minute: number): number => Math.floor(minute / DAY)
