/*
 * Writes an OPML document from a library's state. Folders come first, each with the name of its
 * filtered view and the feeds it lists, then the feeds that no folder has. Members that a partial
 * state lacks count as empty.
 */
import { omit } from 'lodash-es'
import type { State } from '../library/documentTypes'
import { escapeHtml } from '../pages/escapeHtml'

/** The subscriptions in their folders, as other feed readers import them. */
export function writeFeedList({
  rssFeeds = {},
  filteredViews = {},
  rssFoldersAndItems = [],
}: Partial<State>): string {
  // An id without a feed is dropped, so a folder may still list one that is gone.
  const writeFeeds = (ids: string[]) =>
    ids
      .flatMap((id) => rssFeeds[id] ?? [])
      .map(
        ({ name, url = '' }) =>
          `<outline ${nameOutline(name)} type="rss" xmlUrl="${escapeHtml(url)}"/>`,
      )
  const folders = rssFoldersAndItems
    .filter((it) => 'childrenRssItems' in it)
    .map(({ filteredViewId, childrenRssItems }) => ({
      name: filteredViews[filteredViewId]?.name,
      ids: childrenRssItems.map(({ rssSourceId }) => rssSourceId),
    }))
  // A feed in two folders is written in both; only those in none are left here.
  const unfiled = Object.keys(omit(rssFeeds, ...folders.flatMap(({ ids }) => ids)))
  const outlines = [
    ...folders.flatMap(({ name, ids }) => [
      `<outline ${nameOutline(name)}>`,
      ...writeFeeds(ids),
      '</outline>',
    ]),
    ...writeFeeds(unfiled),
  ]
  return `<?xml version="1.0" encoding="UTF-8"?>
<opml version="2.0">
<head><title>My feeds</title></head>
<body>
${outlines.join('\n')}
</body>
</opml>`
}

/** Some readers show the one, some the other. */
function nameOutline(name = ''): string {
  const shown = escapeHtml(name)
  return `text="${shown}" title="${shown}"`
}
