import { tidyLine } from './tidyLine'

export const getLetters = (text: string | null): string =>
  (text ?? '').toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

export const isSameText = (a: string | null, b: string): boolean =>
  getLetters(a) !== '' && getLetters(a) === getLetters(b)

/** Before or behind a site's name in the title of a page. */
const SEPARATOR = /\s[-–—|/\\»•·]\s|[:|]\s/gu

/** Without the site's name, where the page shows where the headline ends. */
export function findHeadline(title: string, headings: string[], siteName: string): string {
  const whole = tidyLine(title)
  for (const { index, 0: separator } of [...whole.matchAll(SEPARATOR)].reverse()) {
    const start = whole.slice(0, index)
    const end = whole.slice(index + separator.length)
    if (isSameText(end, siteName) || headings.some((heading) => isSameText(heading, start))) {
      return start
    }
    if (isSameText(start, siteName)) {
      return end
    }
  }
  return whole
}
