/*
 * Checks how reading times turn into words, with singular units, dropped seconds, and nothing for
 * zero or unreadable text.
 */
import { expect, test } from 'vitest'
import { getFormattedDurationFromTime } from '#/digest/discovery/marlowickDocument'

test.each([
  ['1:05:00', '1 hour and 5 mins'],
  ['2:00:10', '2 hours'],
  ['0:01:30', '1 min'],
  ['0:00:45', '45 secs'],
  ['0:00:00', ''],
  ['a while', ''],
])('%s is read in "%s"', (time, text) => {
  expect(getFormattedDurationFromTime(time)).toBe(text)
})
