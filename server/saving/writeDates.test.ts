/*
 * Checks which day `writeDates` puts in place of words such as "Yesterday", and which texts it
 * leaves alone. Each row becomes a page with a single `time` element, read at a frozen moment, and
 * the text of that element is compared afterwards. The tables go from words with a clock, through
 * words without one, to other languages and finally to texts that must stay.
 */
import { parseHTML } from 'linkedom'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { writeDates } from './writeDates'

/** A Saturday; in New York it is half past two. */
const MORNING = '2027-01-02T07:30:00Z'

beforeAll(() => {
  // Only `Date` is faked, so timeouts still run in real time.
  vi.useFakeTimers({ toFake: ['Date'] })
})

afterAll(() => {
  vi.useRealTimers()
})

/**
 * The moment is set anew for each row, so rows don't depend on their order. `writeDates` changes
 * the document in place, hence the text is read from the same one.
 */
function write(now: string, language: string, attributes: string, words: string): string {
  vi.setSystemTime(now)
  const { document } = parseHTML(
    `<html lang="${language}"><body><time ${attributes}>${words}</time></body></html>`,
  )
  writeDates(document as unknown as Document)
  return document.querySelector('time')!.textContent!
}

const at = (moment: string) => `datetime="${moment}"`

// The clock in the words shows how far the site is from UTC. In the first row 01:15 UTC is shown
// as 8:15 pm, five hours less, which falls on January 1. In the fourth, 20:15 UTC is shown as 9:15
// a.m., thirteen hours more, which falls on January 2.
test.each([
  // An evening in New York, a night in Berlin, and a morning in Auckland.
  [at('2027-01-02T01:15:00+00:00'), 'Yesterday, 8:15 pm', 'Jan 1, 2027, 8:15 pm'],
  [at('2027-01-03T00:30Z'), 'Today, 7:30 pm', 'Jan 2, 2027, 7:30 pm'],
  [at('2027-01-01T23:30:00Z'), 'Today, 0:30', 'Jan 2, 2027, 0:30'],
  [at('2027-01-01T20:15:40Z'), 'Today at 9:15 a.m.', 'Jan 2, 2027 at 9:15 a.m.'],
  [at('2027-01-01T05:15Z'), 'Yesterday at 12:15 AM EST', 'Jan 1, 2027 at 12:15 AM EST'],
  [at('2027-01-01T20:15:00-05:00'), 'Yesterday, 8:15 pm', 'Jan 1, 2027, 8:15 pm'],
  [at('2027-01-03T18:00'), 'Tomorrow, 18:00', 'Jan 3, 2027, 18:00'],
  [at('2027-01-04T00:00Z'), 'Tomorrow, 7 pm – 9 pm', 'Jan 3, 2027, 7 pm – 9 pm'],
  [at('2027-01-04T00:30Z'), 'Tomorrow, 7:30–9 pm', 'Jan 3, 2027, 7:30–9 pm'],
  [at('2027-01-02T23:00Z'), 'Tomorrow, 10 am – 2 pm', 'Jan 3, 2027, 10 am – 2 pm'],
  // The page may be older than its copy.
  [at('2026-12-20T01:15Z'), 'Yesterday, 8:15 pm', 'Dec 19, 2026, 8:15 pm'],
  // Some name the day only, or at midnight.
  [at('2027-01-01'), 'Yesterday, 8:15 pm', 'Jan 1, 2027, 8:15 pm'],
  [at('2027-01-03T00:00:00Z'), 'Tomorrow, 18:00', 'Jan 3, 2027, 18:00'],
  [
    `${at('2027-01-02T01:15:00+0000')} title="Jan 1, 2027 at 8:15 PM"`,
    '6 hours ago',
    'Jan 1, 2027',
  ],
])('the clock tells the day of the site: %s, "%s"', (attributes, words, written) => {
  expect(write(MORNING, 'en', attributes, words)).toBe(written)
})

// Without a clock, the word is weighed against the date and the present moment. "Yesterday" on
// January 2 makes 01:15 UTC of that day January 1, yet a date weeks back keeps its own day. One
// three days ahead can't be yesterday, so the text stays.
test.each([
  [MORNING, '2027-01-02T01:15Z', 'Yesterday', 'Jan 1, 2027'],
  [MORNING, '2027-01-01T12:00Z', 'Yesterday', 'Jan 1, 2027'],
  [MORNING, '2027-01-02', 'Today', 'Jan 2, 2027'],
  // At home it is still Friday evening.
  ['2027-01-02T01:00:00Z', '2027-01-01T17:00Z', 'Today', 'Jan 1, 2027'],
  ['2027-01-02T01:00:00Z', '2027-01-01', 'Today', 'Jan 1, 2027'],
  // In Sydney it is Sunday by now.
  ['2027-01-02T23:00:00Z', '2027-01-03', 'Today', 'Jan 3, 2027'],
  ['2027-01-02T23:00:00Z', '2027-01-02', 'Yesterday', 'Jan 2, 2027'],
  [MORNING, '2026-12-20T12:00Z', 'Yesterday', 'Dec 20, 2026'],
  [MORNING, '2027-01-05T12:00Z', 'Yesterday', 'Yesterday'],
])('on %s, what has the date %s and says "%s" is of %s', (now, moment, words, written) => {
  expect(write(now, 'en', at(moment), words)).toBe(written)
})

// The expected dates are the medium style of `Intl` for each language, so they rest on the locale
// data of the runtime. What follows the phrase, as " (edited)", must survive.
test.each([
  ['en', '2026-12-31T09:15:00+0000', 'Thursday at 9:15 AM', 'Dec 31, 2026 at 9:15 AM'],
  ['en', '2027-01-01T01:15:00+0000', 'Thursday at 8:15 PM', 'Dec 31, 2026 at 8:15 PM'],
  ['de', '2026-12-31T08:15:00Z', 'Donnerstag um 09:15 Uhr', '31.12.2026 um 09:15 Uhr'],
  ['de', '2026-12-31T08:15', 'Do., 8.15 Uhr', '31.12.2026, 8.15 Uhr'],
  ['fr', '2027-01-01T23:15:00Z', "Aujourd'hui à 0h15", '2 janv. 2027 à 0h15'],
  ['fr', '2026-12-31T19:15:00Z', 'Jeudi à 20h15', '31 déc. 2026 à 20h15'],
  ['ja', '2027-01-01T11:15:00Z', '昨日 午後8:15', '2027/01/01 午後8:15'],
  ['en', '2027-01-16T18:00', 'in 2 weeks', 'Jan 16, 2027'],
  ['en', '2027-02-02T18:00', 'in a month', 'Feb 2, 2027'],
  ['de', '2027-01-04', 'übermorgen', '04.01.2027'],
  ['en', '2027-01-02T04:30Z', '3 hours ago (edited)', 'Jan 2, 2027 (edited)'],
])('in %s, %s stands for the day of "%s"', (language, moment, words, written) => {
  expect(write(MORNING, language, at(moment), words)).toBe(written)
})

// Here the words name a date themselves, a weekday doesn't fit or is still ahead, or a phrase is
// just the start of other words. December 29, 2026 is a Tuesday, so "Thursday" can't stand for it.
test.each([
  [at('2027-03-01'), 'Now until 1 March'],
  [at('2027-03-01'), 'Thursday, 4 March, 8:15 pm'],
  [at('2026-12-29T09:15Z'), 'Thursday at 9:15 AM'],
  [at('2027-01-05T20:00'), 'Tuesday, 8:00 pm'],
  ['title="2026-03-02 Letter"', 'Last year'],
  ['title="2026-03-02"', 'Last year in pictures'],
  ['title="2026-03-02"', 'In Paris'],
  ['title="2026-03-02"', 'In Fashion Week'],
  ['title="2026-03-02"', 'Today’s tides'],
])('with %s, "%s" stays', (attributes, words) => {
  expect(write(MORNING, 'en', attributes, words)).toBe(words)
})
