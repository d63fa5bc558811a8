/*
 * Builds a small state of three feeds and two folders and checks the order of the names in the
 * list made from it.
 */
import { expect, test } from 'vitest'
import { writeFeedList } from './writeFeedList'

test('feeds are listed in their folders, and those of none beside them', () => {
  const folder = (id: string, ...feeds: string[]) => ({
    id,
    filteredViewId: id,
    isCollapsedInSidebar: false,
    isCollapsedInMobileSidebar: false,
    childrenRssItems: feeds.map((it) => ({ id: it, rssSourceId: it, showCountBadge: false })),
  })
  const url = 'https://a.example/feed'
  const list = writeFeedList({
    rssFeeds: {
      soup: { name: 'Soup & stew', url },
      maps: { name: 'Maps', url },
      tea: { name: 'Tea', url },
    },
    filteredViews: {
      cooking: { id: 'cooking', name: 'Cooking, baking', query: 'x' },
      work: { id: 'work', name: 'Work', query: 'x' },
    },
    rssFoldersAndItems: [folder('cooking', 'soup', 'tea', 'gone'), folder('work', 'tea')],
  })
  // Feeds close themselves, so a closing tag marks the end of a folder. "tea" stands in both
  // folders and is listed twice, "gone" has no feed and is left out, and "maps", in no folder,
  // comes last.
  expect(list.match(/(?<=<outline text=")[^"]+|<\/outline>/g)).toEqual([
    ...['Cooking, baking', 'Soup &amp; stew', 'Tea', '</outline>'],
    ...['Work', 'Tea', '</outline>'],
    'Maps',
  ])
})
