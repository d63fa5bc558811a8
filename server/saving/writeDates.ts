import { escapeRegExp, memoize } from 'lodash-es'

const DAY = /^\d{4}-\d\d-\d\d(?=[T\s]|$)/
const UNITS = ['second', 'minute', 'hour', 'day', 'week', 'month', 'year'] as const
/** Also "an hour ago", "about 2 hours ago" and "a few seconds ago". */
const COUNT = '(?:\\p{L}+ )?(?:\\p{Nd}+|\\p{L}+)'
/** As in "5h" and "12 min"; but "12 kg" may have a date, too. */
const SHORTEST = '\\p{Nd}+\\s?(?:[smhdwy]|min|hrs?|mo)'

/** "Today at 8:12" and "3 hours ago" are wrong by the time when somebody reads the page. It knows the day itself. */
export function writeDates(document: Document): void {
  const language = findLocale(document.documentElement.getAttribute('lang'))
  // What was put in or taken out says when that was.
  for (const element of document.querySelectorAll(':is([datetime], [title]):not(del, ins)')) {
    const [day = ''] =
      DAY.exec(element.getAttribute('datetime') ?? element.getAttribute('title') ?? '') ?? []
    // Some sites have "0000-00-00" where they know of none.
    const text = Date.parse(day) && findOnlyText(element)
    if (text) {
      const write = (_: string, start: string) => start + writeDay(day, language)
      text.data = text.data.replace(findPattern(language), write)
    }
  }
}

/** English where the page names none. */
export function findLocale(name: string | null): string {
  try {
    return Intl.getCanonicalLocales(name?.replace('_', '-') || [])[0] ?? 'en'
  } catch {
    return 'en'
  }
}

/** It may stand in a link. */
function findOnlyText(element: Element): Text | undefined {
  const parts = [...element.childNodes].filter((it) => it.textContent!.trim())
  const [only] = parts
  if (parts.length !== 1) {
    return undefined
  }
  return only!.nodeType === only!.TEXT_NODE ? (only as Text) : findOnlyText(only as Element)
}

const writeDay = (day: string, language: string): string =>
  new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone: 'UTC' }).format(new Date(day))

/** What stands behind it stays, as in "yesterday at 8:12". */
const findPattern = memoize((language: string): RegExp => {
  const phrases = (['long', 'short', 'narrow'] as const).flatMap((style) => {
    const named = new Intl.RelativeTimeFormat(language, { style, numeric: 'auto' })
    const counted = new Intl.RelativeTimeFormat(language, { style, numeric: 'always' })
    return UNITS.flatMap((unit) => [
      ...[0, -1, -2].map((count) => escapeRegExp(named.format(count, unit))),
      ...[-1, -2, -5].map((count) =>
        escapeRegExp(counted.format(count, unit)).replace(/\p{Nd}+/u, COUNT),
      ),
    ])
  })
  const longestFirst = [...new Set(phrases)].sort((a, b) => b.length - a.length)
  return new RegExp(`^(\\s*)(?:${longestFirst.join('|')}|${SHORTEST}\\s*$)(?!\\p{L})`, 'iu')
})
