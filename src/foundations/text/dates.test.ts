import { format } from 'date-fns'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import {
  datestampStringToTimestamp,
  formatPublishedDate,
  getFormattedDate,
  getTimeFromSeconds,
  parseIntIfString,
} from '#/foundations/text/dates'

const { TZ } = process.env

beforeEach(() => vi.useFakeTimers())
afterEach(() => {
  vi.useRealTimers()
  process.env.TZ = TZ
})

test.each([
  ['America/New_York', '2024-01-15T00:00:00Z', 'Jan 15th'],
  ['Europe/Paris', '2024-01-15T00:00:00Z', 'Jan 15th'],
  ['Pacific/Auckland', '2023-08-02T00:00:00Z', 'Aug 2nd 2023'],
  ['America/New_York', '2024-01-15T00:00:01Z', 'Jan 14th'],
  ['Europe/Paris', '2024-07-10T07:05:00Z', '9:05 am'],
  ['Europe/Paris', '0079-08-24T00:00:00Z', 'Aug 24th 0079'],
])('in July, in %s, %s shows as %s', (zone, date, text) => {
  process.env.TZ = zone
  vi.setSystemTime('2024-07-10T12:00:00Z')
  expect(getFormattedDate(new Date(date))).toBe(text)
})

test('a date that is none shows nothing', () => {
  expect(getFormattedDate(new Date('?'))).toBe('')
  expect(formatPublishedDate('soon')).toBe('')
})

test('what was published today, at no known time, is given its day', () => {
  const today = format(new Date(), 'yyyy-MM-dd')
  for (const value of [today, Date.parse(today)]) {
    expect(formatPublishedDate(value)).toBe(format(new Date(), 'MMM do'))
  }
})

test('dates and numbers typed as text', () => {
  process.env.TZ = 'Europe/Paris'
  expect(datestampStringToTimestamp('2024-02-29')).toBe(Date.parse('2024-02-28T23:00:00Z'))
  expect(datestampStringToTimestamp('soon')).toBe('soon')
  expect(datestampStringToTimestamp(null)).toBe(null)
  expect(parseIntIfString('12px')).toBe(12)
  expect(parseIntIfString(7)).toBe(7)
})

test.each([
  [0, '00:00'],
  [75.9, '01:15'],
  [3600, '01:00:00'],
  [3725, '01:02:05'],
])('%d seconds are %s', (seconds, text) => {
  expect(getTimeFromSeconds(seconds)).toBe(text)
})
