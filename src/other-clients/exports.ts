import type { FilteredView } from '#/foundations/stateTypes'
import { requestServer } from '#/settings/requestServer'
import { globalState } from '#/store/state/globalState'

/** The library in files: all documents, uploads, and the feeds for other readers. */

const getText = async (path: string): Promise<string> => (await requestServer(path)).text()

export const exportDocuments = () => getText('/ombrel/api/export_everything/')

export const exportFiles = () => getText('/ombrel/api/export_uploaded_files/')

export async function templateValidation(template: string): Promise<unknown> {
  const path = '/ombrel/api/export_template_validation/'
  return (await requestServer(path, { method: 'POST', body: template })).json()
}

const namesFeed = (query: string, feedId: string): boolean =>
  ['rssSource:', 'rss_source:'].some(
    (key) => query.includes(`${key}"${feedId}"`) || query.includes(key + feedId),
  )

/** A feed that no view names has no entry. */
export function getFilteredViewsByFeedId(
  filteredViews: Record<string, FilteredView> | undefined,
  feedIds: string[],
): Record<string, FilteredView[]> {
  const views = Object.values(filteredViews ?? {})
  return Object.fromEntries(
    feedIds
      .map((id) => [id, views.filter(({ query }) => query && namesFeed(query, id))] as const)
      .filter(([, found]) => found.length > 0),
  )
}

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
