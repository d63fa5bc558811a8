/*
 * Checks that a stored list of locations is read as one of the three valid setups.
 */
import { expect, test } from 'vitest'
import { fixBadDocumentLocationsValue } from '#/store/settings/documentLocations'

const SHORTLIST = ['feed', 'later', 'shortlist', 'archive']
const TRIAGE = ['feed', 'new', 'later', 'archive']
const CLASSIC = ['feed', 'later', 'archive']

// Order counts: 'later', 'feed', 'archive' holds the classic members, yet misses the exact match
// and falls to the shortlist setup.
test.each([
  [undefined, SHORTLIST],
  [[], SHORTLIST],
  [['feed', 'later', 'later', 'archive'], CLASSIC],
  [['later', 'feed', 'archive'], SHORTLIST],
  [['new'], TRIAGE],
  [['feed', 'new', 'shortlist', 'later', 'archive'], TRIAGE],
  [TRIAGE, TRIAGE],
])('the locations %j are read as %j', (stored, fixed) => {
  expect(fixBadDocumentLocationsValue(stored)).toEqual(fixed)
})
