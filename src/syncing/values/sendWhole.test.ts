/*
 * Checks that a change inside the list of locations leaves as one replacement of the full list,
 * while the operations around it stay as the diff made them.
 */
import { expect, test } from 'vitest'
import type { PersistentState } from '#/foundations/stateTypes'
import { diffPersistentState } from '#/store/state/persistentDiff'
import { handleStatePathsThatNeedToBeUpdatedAsAWhole } from '#/syncing/values/sendWhole'

/**
 * Builds new objects on each call, so assigning to `next` below leaves `last` as it was.
 */
const makeState = (rest: object = {}): PersistentState => ({
  settings: { defaultPage: 'library', documentLocations: ['feed', 'new', 'later', 'archive'] },
  ...rest,
})

test('the locations are sent as one list, in the place of their first change', () => {
  const last = makeState({ experience: 1, jobs: {} })
  const next = makeState({ experience: 2 })
  // Differs from the old list at indexes 1 and 2 only.
  next.settings.documentLocations = ['feed', 'later', 'shortlist', 'archive']

  const operations = diffPersistentState(last, next)
  const whole = handleStatePathsThatNeedToBeUpdatedAsAWhole({
    lastState: { persistent: last },
    nextState: { persistent: next },
    operations,
  })
  // `toEqual` compares the order too.
  expect(whole).toEqual([
    { op: 'remove', path: '/jobs' },
    { op: 'replace', path: '/experience', value: 2 },
    {
      op: 'replace',
      path: '/settings/documentLocations',
      value: ['feed', 'later', 'shortlist', 'archive'],
    },
  ])
})
