/*
 * Checks the names of the workflows and the question about moves together, on the real lists of
 * locations and the real update actions.
 */
import { expect, test } from 'vitest'
import { getDocumentLocationsUpdateActions } from '#/documents/locations'
import { getDocLocationsConfigName, getQuestionAboutMoves } from '#/settings/locations/workflows'
import { VALID_DOCUMENT_LOCATIONS_VALUES } from '#/store/settings/documentLocations'

/**
 * The `!` holds as long as each name in the table belongs to a valid list.
 */
const locationsOf = (name: string) =>
  VALID_DOCUMENT_LOCATIONS_VALUES.find((it) => getDocLocationsConfigName(it) === name)!

const TAGGED = 'Documents in later with a "shortlist" tag will move to the Shortlist location.'

// The counts go by position to the moves between the two workflows. In `[0, 2]` the first move is
// empty, so the title takes its target from the second. An undefined target means that no question
// is expected.
test.each([
  ['Classic', 'Triage', [], undefined, undefined],
  ['Triage', 'Classic', [0], undefined, undefined],
  ['Triage', 'Classic', [1], 'Later', '1 document will move from Inbox to Later.'],
  ['Triage', 'Shortlist', [0, 2], 'Shortlist', TAGGED],
  ['Triage', 'Shortlist', [3, 2], 'Later', `3 documents will move from Inbox to Later. ${TAGGED}`],
  [
    'Shortlist',
    'Triage',
    [2],
    'Later',
    '2 documents will move from Shortlist to Later. A "shortlist" tag will be applied to the moved documents.',
  ],
])('from %s to %s with %j documents to move', (from, to, counts, target, message) => {
  const moves = getDocumentLocationsUpdateActions(locationsOf(from), locationsOf(to)).map(
    ({ description }, index) => ({ ...description, count: counts[index] }),
  )
  expect(getQuestionAboutMoves(moves)).toEqual(
    target && { title: `Move documents to ${target}?`, message },
  )
})
