/*
 * Fills the list of recent searches beyond its limit, then checks repetition, the empty term and
 * deletion.
 */
import { beforeEach, expect, test } from 'vitest'
import { deleteSearchField, saveSearchField } from '#/store/lists/recentSearches'
import { globalState, resetGlobalState } from '#/store/state/globalState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const getTerms = () => globalState.getState().client.recentSearches

beforeEach(() => {
  resetGlobalState()
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
})

test('each term stands once, newest last, and the oldest make room', async () => {
  for (let index = 1; index <= 20; index++) {
    await saveSearchField(`term ${index}`, { userInteraction: 'tap' })
  }
  // Term 1 has already made room for term 20. Term 5 moves to the end and the empty term is
  // ignored, so 19 remain.
  await saveSearchField('term 5', {})
  await saveSearchField('', {})
  expect(getTerms()).toHaveLength(19)
  expect([getTerms()[0], getTerms().at(-1)]).toEqual(['term 2', 'term 5'])

  await deleteSearchField('term 5', {})
  // Terms are compared exactly, so the capital letter makes this delete nothing.
  await deleteSearchField('Term 2', {})
  expect([getTerms()[0], getTerms().at(-1)]).toEqual(['term 2', 'term 20'])
})
