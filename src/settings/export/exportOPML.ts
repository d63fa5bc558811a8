/*
 * Builds the OPML text from the feeds in the persistent state, one outline for each, with the
 * names of its views joined by commas. Without a map of feeds there is no text but null; an empty
 * map still gives a valid frame.
 */
import { getFilteredViewsByFeedId } from '#/settings/export/getFilteredViewsByFeedId'
import { globalState } from '#/store/state/globalState'

/**
 * The ampersand must be replaced first, or the one in `&lt;` would be escaped again. `A & "B"`
 * becomes `A &amp; &quot;B&quot;`.
 */
const attribute = (name: string, value: string | undefined): string =>
  `${name}="${(value ?? '').replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('"', '&quot;')}"`

/** The subscriptions as other feed readers import them; the views that name a feed are its categories. */
export async function exportOPML(): Promise<string | null> {
  const { rssFeeds, filteredViews } = globalState.getState().persistent
  if (!rssFeeds) {
    return null
  }
  const viewsByFeedId = getFilteredViewsByFeedId(filteredViews, Object.keys(rssFeeds))
  const outlines = Object.entries(rssFeeds).map(([id, { name, url }]) => {
    const views = viewsByFeedId[id]
    const attributes = [
      attribute('title', name),
      views && attribute('category', views.map((view) => view.name).join(',')),
      attribute('type', 'rss'),
      attribute('xmlUrl', url),
    ]
    return `  <outline ${attributes.filter(Boolean).join(' ')} />`
  })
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
