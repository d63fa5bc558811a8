import { countBy } from 'lodash-es'
import type { PageLine } from '../../src/foundations/text/removeRunningHeads'

const DAY =
  /(\d{1,4}[./-]\d{1,2}[./-]\d{2,4}|\d{1,2}\.? \p{L}{3,}\.? \d{4}|\p{L}{3,}\.? \d{1,2}, \d{4})(,? (at )?\d{1,2}:\d{2}(:\d{2})?)?/gu

/**
 * Publishers write the day on each page of what they send. Any other day may be what has changed.
 *
 * @param pages Between what stands around them, as `removeRunningHeads` gives them.
 */
export function leaveOutStamps(pages: PageLine[][]): string {
  const around = new Set([...pages[0]!, ...pages.at(-1)!])
  const lines = pages.flat()
  const counts = countBy(lines, 'text')
  const count = pages.length - 2
  const isStamp = (line: PageLine) => around.has(line) || (count > 1 && counts[line.text]! >= count)
  return lines.map((line) => (isStamp(line) ? line.text.replace(DAY, '') : line.text)).join(' ')
}
