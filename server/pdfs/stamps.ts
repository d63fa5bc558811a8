import { countBy, range } from 'lodash-es'
import type { PageLine } from '../../src/foundations/text/removeRunningHeads'

/** As in "Saturday, 2 January 2027 at 10:45", "2 de enero de 2027" and "2027-01-02T10:45:12Z". */
const DAY =
  /(\p{L}+,? )?(\d{1,4}[./-]\d{1,2}[./-]\d{2,4}|\d{1,2}\.? (de )?\p{L}{3,}\.?,? (de )?\d{4}|\p{L}{3,}\.? \d{1,2},? \d{4})((T|,? (\p{L}{1,3} )?)\d{1,2}[:h]\d{2}(:\d{2})?( ?[AP]M)?Z?)?/giu

const MARK = '\0'
const MARKED = new RegExp(`${MARK}(.*?)${MARK}`, 'g')
const DAY_MS = 86_400_000

/**
 * Publishers write the day on each page of what they send.
 *
 * @param pages Between what stands around them, as `removeRunningHeads` gives them.
 * @returns The text, with marks around what may be such a day, for `leaveOutStamps`.
 */
export function markStamps(pages: PageLine[][]): string {
  const around = new Set([...pages[0]!, ...pages.at(-1)!])
  const lines = pages.flat()
  const counts = countBy(lines, 'text')
  const count = pages.length - 2
  const mayBeStamp = (line: PageLine) =>
    around.has(line) || (count > 1 && counts[line.text]! >= count)
  return lines
    .map((line) => (mayBeStamp(line) ? line.text.replace(DAY, `${MARK}$&${MARK}`) : line.text))
    .join(' ')
}

/** Any other day than that on which the file was sent may be what has changed since. */
export const leaveOutStamps = (marked: string, sentAt: number): string =>
  marked.replace(MARKED, (_, day: string) => (isDayOf(day, sentAt) ? '' : day))

/** In any time zone, and whatever the month is called. */
function isDayOf(day: string, time: number): boolean {
  const withoutTime = day.replace(/\d+[:h].*/i, '')
  const numbers = withoutTime.match(/\d+/g)!.map(Number)
  const hasNamedMonth = !/\d[./-]\d+[./-]\d/.test(withoutTime)
  return range(-1, 2).some((offset) => {
    const date = new Date(time + offset * DAY_MS)
    const year = date.getUTCFullYear()
    return (
      numbers.includes(date.getUTCDate()) &&
      (numbers.includes(year) || numbers.includes(year % 100)) &&
      (hasNamedMonth || numbers.includes(date.getUTCMonth() + 1))
    )
  })
}
