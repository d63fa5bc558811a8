import { beforeEach, expect, test } from 'vitest'
import { startTestLibrary, type TestLibrary } from '#/documents/testLibrary'
import { deleteFeedSuggestions, restoreDeletedFeedSuggestions } from '#/other-clients/feeds'
import { globalState } from '#/store/state/globalState'

const options = { userInteraction: 'tap' }

const state = () => globalState.getState().persistent

let library: TestLibrary

beforeEach(async () => {
  library = await startTestLibrary()
})

test('suggestions that were sent away stay so by their signal, until it is restored', async () => {
  await deleteFeedSuggestions(['a', 'b'], 'saves', options)
  await deleteFeedSuggestions(['c'], 'saves', options)
  await deleteFeedSuggestions(['a'], 'tags', options)
  await restoreDeletedFeedSuggestions('tags', options)
  expect(state().deletedRssSuggestions).toEqual({ saves: ['a', 'b', 'c'], tags: [] })
  expect(library.toasts.slice(-2)).toEqual([
    'Deleted 1 suggestions',
    'Restored tags signal suggestions',
  ])
  await library.pressToastButton()
  expect(state().deletedRssSuggestions).toEqual({ saves: ['a', 'b', 'c'], tags: ['a'] })
})
