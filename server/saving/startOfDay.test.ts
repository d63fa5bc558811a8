import { expect, test } from 'vitest'
import { preferOwnZone, startOfDay } from './startOfDay'

test.each([
  '2026-03-05',
  '2026-03-05T00:30:00+09:00',
  '2026-03-05T23:30:00-05:00',
  '2026-03-05T23:30:00.000Z',
  'March 5, 2026',
  '05.03.2026',
  '5.3.2026, 23:30 Uhr',
  '5 Mar 2026 11:30 PM',
  'Thu, 05 Mar 2026 23:30:00 -0500',
  'Thu, 05 Mar 2026 00:30:00 GMT',
  'Thu Mar 05 23:30:00 EST 2026',
])('%s is the fifth of March', (written) => {
  expect(new Date(startOfDay(written)!).toISOString()).toBe('2026-03-05T00:00:00.000Z')
})

test.each([
  ['03/05/2026', 'en-US'],
  ['5/3/2026', 'en-GB'],
  ['05/03/2026 23:30', 'fr'],
  ['03/05/2026', 'ja'],
])('%s is the fifth of March in %s', (written, locale) => {
  expect(startOfDay(written, locale)).toBe(Date.UTC(2026, 2, 5))
})

test('a day that can be no month is one everywhere', () => {
  expect(['25/12/2026', '12/25/2026'].map((it) => startOfDay(it, 'en'))).toEqual(
    Array(2).fill(Date.UTC(2026, 11, 25)),
  )
  expect(startOfDay('12/25/2026', 'fr')).toBe(Date.UTC(2026, 11, 25))
})

test('a book that names only its year is of its first day', () => {
  expect(startOfDay('2011')).toBe(Date.UTC(2011, 0, 1))
})

test('what names no day has none', () => {
  expect(startOfDay('yesterday')).toBeNull()
})

test.each([
  ['in the evening in New York', '2026-07-05T01:30:12+00:00', '2026-07-04T21:30:12-04:00', 4],
  ['in the morning in Sydney', '2026-07-04T21:10:00.000Z', '2026-07-05T07:10+10:00', 5],
  ['and changed on the day before', '2026-07-05T01:30:12Z', '2026-07-04T21:45:00-04:00', 5],
  ['and shown without a zone', '2026-07-05T01:30:12Z', '2026-07-04T21:30:12', 5],
  ['by who names a zone', '2026-07-05T10:30:12+09:00', '2026-07-04T21:30:12-04:00', 5],
])('what was published %s has the day that its page shows', (_, date, shown, day) => {
  const found = startOfDay(preferOwnZone(date, ['yesterday', shown]))
  expect(found).toBe(Date.UTC(2026, 6, day))
})
