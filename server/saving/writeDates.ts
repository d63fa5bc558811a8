import { findOwnDay, readMoment } from './findOwnDay'
import { readClock } from './readClock'
import { findPhrases } from './wordsForDays'

const DAY = 86_400_000
/** Written for programs, these say nothing of the clock that the site shows. */
const IN_UTC = /^\d{4}-|GMT|UTC/

/** "Today at 8:12" and "3 hours ago" are wrong by the time when somebody reads the page. It knows the day itself. */
export function writeDates(document: Document): void {
  const language = findLocale(document.documentElement.getAttribute('lang'))
  // What was put in or taken out says when that was.
  for (const element of document.querySelectorAll(':is([datetime], [title]):not(del, ins)')) {
    const title = element.getAttribute('title') ?? ''
    const moment = readMoment(element.getAttribute('datetime') ?? title)
    const text = moment && findOnlyText(element)
    if (text) {
      const { pattern, findWord } = findPhrases(language)
      const { start = '', phrase = '' } = pattern.exec(text.data)?.groups ?? {}
      // What stands behind it stays, as in "yesterday at 8:12".
      const rest = text.data.slice(start.length + phrase.length)
      const clock = readClock(rest) ?? readClock(IN_UTC.test(title) ? '' : title)
      const day = phrase ? findOwnDay(moment, clock, findWord(phrase)) : undefined
      if (day !== undefined) {
        text.data = start + writeDay(day, language) + rest
      }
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

const writeDay = (day: number, language: string): string =>
  new Intl.DateTimeFormat(language, { dateStyle: 'medium', timeZone: 'UTC' }).format(day * DAY)
