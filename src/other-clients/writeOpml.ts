/*
 * Writes feed subscriptions as an OPML document, with one outline for each feed. Views are first
 * grouped by the feeds that their queries name, and their names then become the category of that
 * feed's outline. Names and addresses are escaped on the way into the attributes.
 */
import type { FilteredView } from '#/foundations/stateTypes'

/**
 * Accepts both spellings of the key, each with the id in quotes or bare.
 */
const namesFeed = (query: string, feedId: string): boolean =>
  ['rssSource:', 'rss_source:'].some(
    (key) => query.includes(`${key}"${feedId}"`) || query.includes(key + feedId),
  )

type View = Pick<FilteredView, 'name' | 'query'>

/** A feed that no view names has no entry. */
export function getFilteredViewsByFeedId<Shown extends View>(
  filteredViews: Record<string, Shown> | undefined,
  feedIds: string[],
): Record<string, Shown[]> {
  const views = Object.values(filteredViews ?? {})
  return Object.fromEntries(
    feedIds
      .map((id) => [id, views.filter(({ query }) => query && namesFeed(query, id))] as const)
      .filter(([, found]) => found.length > 0),
  )
}

/**
 * The ampersand has to be replaced first, or the "&lt;" made from "<" would turn into "&amp;lt;".
 * A missing value gives an empty attribute.
 */
const attribute = (name: string, value: string | undefined): string =>
  `${name}="${(value ?? '').replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')}"`

/** The subscriptions as other feed readers import them; the views that name a feed are its categories. */
export function writeOpml(
  rssFeeds: Record<string, { name?: string; url?: string }>,
  filteredViews: Record<string, View> | undefined,
): string {
  const viewsByFeedId = getFilteredViewsByFeedId(filteredViews, Object.keys(rssFeeds))
  const outlines = Object.entries(rssFeeds).map(([id, { name, url }]) => {
    // Undefined for a feed that no view names; its category is then dropped by filter(Boolean)
    // below.
    const views = viewsByFeedId[id]
    const attributes = [
      attribute('title', name),
      views && attribute('category', views.map((view) => view.name).join(',')),
      attribute('type', 'rss'),
      attribute('xmlUrl', url),
    ]
    return `  <outline ${attributes.filter(Boolean).join(' ')} />`
  })
  // The XML declaration has to be the very first thing in the text, so nothing may come before it.
  return `<?xml version="1.0" encoding="UTF-8"?>
<opml version="1.0">
<head>
  <title>My feeds</title>
</head>
<body>
<outline text="Feeds" title="Feeds">
${outlines.join('\n')}
</outline>
</body>
</opml>`
}
