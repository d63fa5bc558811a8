/*
 * Runs days in several languages and notations through marking and removal, sent once a day later
 * and once eight days later.
 */
import { expect, test } from 'vitest'
import type { PageLine } from '../../src/foundations/text/removeRunningHeads'
import { leaveOutStamps, markStamps } from './stamps'

test.each([
  'Printed on Saturday, 2 January 2027 at 10:45',
  'Saturday, January 2, 2027, 10:45 PM',
  '1/2/27, 10:45 AM',
  'Stand: Samstag, 02.01.2027 um 10:45 Uhr',
  'Le 2 janvier 2027 à 10h45',
  '2 de enero de 2027',
  '2027-01-02T10:45:12Z',
])('"%s" on each page says nothing if the file was sent that day', (stamp) => {
  const page = [{ text: stamp }] as PageLine[]
  // Empty outer entries leave repetition on both pages as the only ground for marking.
  const marked = markStamps([[], page, page, []])
  expect(leaveOutStamps(marked, Date.UTC(2027, 0, 3))).not.toMatch(/\d/)
  // Sent on the 10th, only the 9th to 11th would match, so the 2nd stays.
  expect(leaveOutStamps(marked, Date.UTC(2027, 0, 10))).toBe(`${stamp} ${stamp}`)
})
