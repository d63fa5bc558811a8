import { tidyLine } from './tidyLine'

export const getLetters = (text: string | null): string =>
  (text ?? '').toLowerCase().replace(/[^\p{L}\p{M}\p{N}]/gu, '')

export const isSameText = (a: string | null, b: string): boolean =>
  getLetters(a) !== '' && getLetters(a) === getLetters(b)

/** Without the small readings above its characters, as titles are written, and with them, as some programs make these. */
export function listWordings(heading: Element): string[] {
  const copy = heading.cloneNode(true) as Element
  removeReadings(copy)
  return [...new Set([copy.textContent!, heading.textContent!])]
}

export function removeReadings(text: ParentNode): void {
  for (const reading of text.querySelectorAll('rt, rp')) {
    reading.remove()
  }
}

export const isHeadingOf = (heading: Element, title: string): boolean =>
  listWordings(heading).some((it) => isSameText(it, title))

/** Before or behind a site's name in the title of a page. */
const SEPARATOR = /\s(?:[-–—|/\\«»•·~]|::)\s|[:|]\s|[|｜_]/gu

/** Also where more stands beside it, as in "Tides » Blog Archive". */
const isNameOfSite = (heading: string, name: string): boolean =>
  isSameText(heading, name) || name.split(SEPARATOR).some((it) => isSameText(heading, it))

/**
 * Without the site's name, where the page shows where the headline ends. On old blogs the name stands in the first
 * heading, and the headline in one of the others.
 */
export function findHeadline(
  title: string,
  headings: string[],
  otherHeadings: string[],
  namesOfSite: string[],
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
        [...headings, ...namesOfSite].some((it) => isNameOfSite(it, name)) &&
        otherHeadings.some((it) => isSameText(it, headline))
      ) {
        return headline
      }
    }
    if (
      namesOfSite.some((it) => isSameText(end, it)) ||
      headings.some((heading) => isSameText(heading, start))
    ) {
      return start
    }
    if (namesOfSite.some((it) => isSameText(start, it))) {
      return end
    }
  }
  return whole
}
