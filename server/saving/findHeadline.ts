import { tidyLine } from './tidyLine'

export const getLetters = (text: string | null): string =>
  (text ?? '').toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

export const isSameText = (a: string | null, b: string): boolean =>
  getLetters(a) !== '' && getLetters(a) === getLetters(b)

/** Before or behind a site's name in the title of a page. */
const SEPARATOR = /\s(?:[-–—|/\\»•·~]|::)\s|[:|]\s|[|｜_]/gu

/**
 * Without the site's name, where the page shows where the headline ends. On old blogs the name stands in the first
 * heading, and the headline in one of the others.
 */
export function findHeadline(
  title: string,
  headings: string[],
  siteName: string,
  otherHeadings: string[],
): string {
  const whole = tidyLine(title)
  for (const { index, 0: separator } of [...whole.matchAll(SEPARATOR)].reverse()) {
    const start = whole.slice(0, index)
    const end = whole.slice(index + separator.length)
    for (const [name, headline] of [
      [start, end],
      [end, start],
    ] as const) {
      if (
        headings.some((it) => isSameText(it, name)) &&
        otherHeadings.some((it) => isSameText(it, headline))
      ) {
        return headline
      }
    }
    if (isSameText(end, siteName) || headings.some((heading) => isSameText(heading, start))) {
      return start
    }
    if (isSameText(start, siteName)) {
      return end
    }
  }
  return whole
}
