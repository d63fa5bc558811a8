// @vitest-environment happy-dom
import { renderHook } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useAllRssItems, usePinnedRssItems, useRssItemByFeedId } from '#/other-clients/feeds'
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

test('pinned feeds come as they stand in the list, and folders by the feeds in them', async () => {
  handleStateSideEffectsAndCreateUserEvent.register(() => ({}))
  const news = folder('news', pin('1', 'daily'), pin('2', 'weekly'))
  const all = folder('all', pin('4', 'daily'))
  await updateState(
    ({ persistent }) => void (persistent.rssFoldersAndItems = [news, pin('3', 'weekly'), all]),
    { eventName: 'test' },
  )
  const read = <Value>(hook: () => Value) => renderHook(hook).result.current
  const ids = (items: { id: string }[] = []) => items.map(({ id }) => id)
  expect(ids(read(useAllRssItems))).toEqual(['1', '2', '3', '4'])
  expect(ids(read(usePinnedRssItems))).toEqual(['3'])
  expect(read(() => useRssItemByFeedId('weekly'))?.id).toBe('2')
  expect(read(() => useRssItemByFeedId(''))).toBeUndefined()
  const { daily, weekly } = read(useFoldersByFeedId)
  expect([ids(daily), ids(weekly)]).toEqual([['news', 'all'], ['news']])
})
