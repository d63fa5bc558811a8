import { escapeRegExp, memoize, range } from 'lodash-es'
import { CLOCK } from './readClock'

const UNITS = ['second', 'minute', 'hour', 'day', 'week', 'month', 'year'] as const
const STYLES = ['long', 'short', 'narrow'] as const
/** Also "an hour ago", "about 2 hours ago" and "a few seconds ago". */
const COUNT = '(?:\\p{L}+ )?(?:\\p{Nd}+|\\p{L}+)'
const NUMBER = '(?:\\p{L}+ )?\\p{Nd}+'
/** Also "in a week", but not "in Fashion Week". */
const NUMBER_OR_ARTICLE = `(?:${NUMBER}|\\p{L}{1,5})`
/** As in "5h" and "12 min"; but "12 kg" may have a date, too. */
const SHORTEST = '\\p{Nd}+\\s?(?:[smhdwy]|min|hrs?|mo)\\s*$'
/** Also from one to another. */
const CLOCKS = `(?:\\P{Nd}{0,12}${CLOCK}){1,2}\\P{Nd}{0,20}$`
/** Or what is no part of it, as "(edited)". */
const END = '[\\s\\p{P}]*$|\\s*[·•|(]'

/** "Yesterday" is a day behind the one on which the page was made; "Thursday" is in any week. */
export type Word = { ahead: number } | { weekday: number }

interface Phrases {
  /** Finds the phrase with which a text begins, but none in "Last year in pictures". */
  pattern: RegExp
  findWord: (phrase: string) => Word | undefined
}

/** What people and programs call a time from the day on which they write. */
export const findPhrases = memoize((language: string): Phrases => {
  const days = listDays(language)
  const names = STYLES.map(
    (style) => new Intl.RelativeTimeFormat(language, { style, numeric: 'auto' }),
  )
  const spans = names.flatMap((it) =>
    UNITS.flatMap((unit) => [-1, 0, 1].map((count) => it.format(count, unit))),
  )
  const nearDays = [...days].filter(([, word]) => 'ahead' in word).map(([name]) => name)
  const past = countUnits(language, [-1, -2, -5, -12], () => COUNT)
  // Short forms would find some "s" in "in Paris".
  const future = countUnits(language, [1, 2, 5, 12], (style) =>
    style === 'long' ? NUMBER_OR_ARTICLE : NUMBER,
  )
  const phrases = [
    `${anyOf([...days.keys()].map(toPattern))}(?!\\p{L})\\.?(?=${CLOCKS})`,
    `${anyOf(past)}(?!\\p{L})`,
    `${anyOf([...[...nearDays, ...spans].map(toPattern), ...future])}(?=${END})`,
    SHORTEST,
  ]
  return {
    pattern: new RegExp(`^(?<start>\\s*)(?<phrase>${phrases.join('|')})`, 'iu'),
    findWord: (phrase) => days.get(toKey(phrase)),
  }
})

function listDays(language: string): Map<string, Word> {
  const days = new Map<string, Word>()
  for (const weekday of range(7)) {
    for (const style of ['long', 'short'] as const) {
      const format = new Intl.DateTimeFormat(language, { weekday: style, timeZone: 'UTC' })
      days.set(toKey(format.format(Date.UTC(2023, 0, 1 + weekday))), { weekday })
    }
  }
  for (const style of STYLES) {
    const names = new Intl.RelativeTimeFormat(language, { style, numeric: 'auto' })
    for (const ahead of [-2, -1, 0, 1, 2]) {
      const name = toKey(names.format(ahead, 'day'))
      // Where days are counted, hours are.
      if (!/\p{Nd}/u.test(name)) {
        days.set(name, { ahead })
      }
    }
  }
  return days
}

const countUnits = (
  language: string,
  counts: number[],
  writeCount: (style: string) => string,
): string[] =>
  STYLES.flatMap((style) => {
    const counted = new Intl.RelativeTimeFormat(language, { style, numeric: 'always' })
    return UNITS.flatMap((unit) =>
      counts.map((it) =>
        toPattern(counted.format(it, unit)).replace(/\p{Nd}+/u, writeCount(style)),
      ),
    )
  })

const toKey = (phrase: string): string =>
  phrase.toLowerCase().replaceAll('’', "'").replace(/\.$/, '')

const toPattern = (phrase: string): string => escapeRegExp(phrase).replace(/['’]/g, "['’]")

const anyOf = (patterns: string[]): string =>
  `(?:${[...new Set(patterns)].sort((a, b) => b.length - a.length).join('|')})`
