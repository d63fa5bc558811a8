/*
 * Adds feed subscriptions, their posts and the sidebar entries that show them. Ids are derived
 * from a site's host or from fixed words, so posts, folder and views can refer to each other
 * without passing ids around. The folder's ids are worked out when the module loads, because the
 * views need them too.
 */
import type { RssFeed } from '../library/documentTypes'
import type { LibraryDraft } from '../library/library'
import { renderMarkup } from './markup'
import { type SiteName, sites } from './sampleArticle'
import { idOf, type SampleShelf } from './sampleShelf'
import { feeds } from './texts/feedPosts'

const DAY = 86_400_000

/**
 * This can call `feedIdOf` before its definition only because function declarations are hoisted;
 * an arrow function in a constant would throw here.
 */
export const scienceFolder = {
  id: idOf('folder science'),
  viewId: idOf('view science'),
  feedIds: [feedIdOf('smallHours'), feedIdOf('kitchen')],
}

export function feedIdOf(site: SiteName): string {
  return idOf(`feed ${sites[site].host}`)
}

/**
 * "Why 3 Clocks?" becomes `why-clocks`: digits count as separators like spaces, and a run of them
 * gives one hyphen. Titles that differ only in digits or accents may therefore share an address.
 */
export function addressOfPost(host: string, title: string): string {
  const slug = title
    .toLowerCase()
    .replace(/[^a-z]+/g, '-')
    .replace(/^-|-$/g, '')
  return `https://${host}/${slug}`
}

/** Three subscriptions with their posts; two of them in a folder. */
export function addFeeds(shelf: SampleShelf, draft: LibraryDraft): void {
  addFeedPosts(shelf)
  const now = Date.now()
  draft.putMember(
    'rssFeeds',
    Object.fromEntries(
      feeds.map(({ site, description }, index): [string, RssFeed] => [
        feedIdOf(site),
        {
          created: now - (180 - index) * DAY,
          url: shelf.link(`/samples/feeds/${site}.xml`),
          name: sites[site].name,
          description,
          image_url: shelf.picture(sites[site].icon),
          db_feed_id: String(index + 1),
          last_updated: now - index * 3_600_000,
        },
      ]),
    ),
  )

  draft.putMember('rssFoldersAndItems', [
    {
      id: scienceFolder.id,
      filteredViewId: scienceFolder.viewId,
      isCollapsedInSidebar: false,
      isCollapsedInMobileSidebar: false,
      childrenRssItems: scienceFolder.feedIds.map((rssSourceId) => ({
        id: idOf(`folder item ${rssSourceId}`),
        rssSourceId,
        showCountBadge: false,
        rssFolderId: scienceFolder.id,
      })),
    },
    { id: idOf('pinned plain text'), rssSourceId: feedIdOf('plainText'), showCountBadge: true },
  ])
}

function addFeedPosts(shelf: SampleShelf): void {
  feeds.forEach(({ site, author, posts }, feedIndex) => {
    const { name, host, icon } = sites[site]
    const feedId = feedIdOf(site)
    posts.forEach(({ title, picture, text }, index) => {
      // Posts get older with their index, and each feed is shifted by 0.35 days so that the feeds
      // mix in a list sorted by time.
      const savedDaysAgo = 0.05 + index * 1.1 + feedIndex * 0.35
      // The sixth post of the second feed is 0.05 + 5.5 + 0.35 = 5.9 days old, and
      // `saved_from_feed_at` puts its move one day later, 4.9 days ago.
      const isMovedToLibrary = feedIndex === 1 && index === 5
      const html = renderMarkup(text)
      shelf.add(
        'rss',
        {
          title,
          author,
          url: addressOfPost(host, title),
          site_name: name,
          summary: firstSentence(text),
          image_url: picture ? shelf.picture(picture) : null,
          favicon_url: shelf.picture(icon),
          published_date: Math.floor((Date.now() - savedDaysAgo * DAY) / DAY) * DAY,
          source_specific_data: { rss_feed: feedId },
          ...(isMovedToLibrary && { saved_from_feed_at: Date.now() - (savedDaysAgo - 1) * DAY }),
        },
        picture ? `<figure><img src="/pictures/${picture}.png"></figure>\n${html}` : html,
        {
          location: isMovedToLibrary ? 'later' : 'feed',
          savedDaysAgo,
          isOpened: index >= 6,
        },
      )
    })
  })
}

/**
 * A mark ends the sentence only before white space or the end, so "3.5 cm" is not cut. A colon
 * counts as an end; without any mark the result is empty.
 */
function firstSentence(text: string): string {
  return (
    text
      .trim()
      .replace(/[`*]/g, '')
      .replace(/^- /, '')
      .match(/^.*?[.!?:](?=\s|$)/s)?.[0] ?? ''
  )
}
