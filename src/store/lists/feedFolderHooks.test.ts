// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useFoldersByFeedId } from '#/store/lists/feedFolderHooks'
import { updateState } from '#/store/state/updateState'
import { handleStateSideEffectsAndCreateUserEvent } from '#/store/syncingCalls'

const pin = (id: string, rssSourceId: string) => ({ id, rssSourceId, showCountBadge: false })

const folder = (id: string, ...childrenRssItems: ReturnType<typeof pin>[]) => ({
  id,
  childrenRssItems,
  filteredViewId: id,
  isCollapsedInSidebar: false,
  isCollapsedInMobileSidebar: false,
})

test('folders are found by the feeds in them', async () => {
  // Registered before the state is updated, since no real provider runs in this test.
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  const news = folder('news', pin('1', 'daily'), pin('2', 'weekly'))
  const all = folder('all', pin('4', 'daily'))
  // The pin between the two folders lies in neither of them. It holds `weekly`, yet must add
  // nothing to that feed's folders.
  await updateState(
    ({ persistent }) => void (persistent.rssFoldersAndItems = [news, pin('3', 'weekly'), all]),
    { eventName: 'test' },
  )
  const { result } = renderHook(() => useFoldersByFeedId())
  // `daily` is in both folders and lists both, in the order of the state.
  expect(result.current).toEqual({ daily: [news, all], weekly: [news] })
})
