/*
 * Checks which long swipe takes a row out of the archive and later lists for each library setup,
 * by comparing the two lists with the new-feed one.
 */
import { expect, test } from 'vitest'
import { getDefaultSwipeConfig } from '#/store/settings/defaultSwipeConfig'

// Without 'new' or 'shortlist' both lists keep the base slots, hence the last row.
test.each([
  [['feed', 'new', 'later', 'archive'], 'MoveToInbox', 'MoveToInbox'],
  [['feed', 'later', 'shortlist', 'archive'], 'MoveToShortlist', 'MoveToShortlist'],
  [['feed', 'later', 'archive'], 'MoveToArchive', 'MoveToLater'],
])('with %j the archive and later lists swipe out to %s and %s', (locations, archive, later) => {
  const config = getDefaultSwipeConfig(locations)
  expect(config.libraryArchive).toEqual({ ...config.feedNew, leftLong: archive })
  expect(config.libraryLater).toEqual({ ...config.feedNew, rightLong: later })
})
