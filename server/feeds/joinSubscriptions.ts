import type { Document, RssFeed } from '../library/documentTypes'
import type { Library } from '../library/library'
import { replaceInFolders } from './fileFeeds'
import { identityOf } from './parseFeedText'

/** One stands for both from now on: also in folders and views, for the other's posts, and at its addresses. */
export function joinSubscriptions(library: Library, stayingId: string, goingId: string): void {
  const posts = [...library.documents.values()].map(({ value }) => value)
  const postsOf = (feedId: string) =>
    posts.filter(({ source_specific_data }) => source_specific_data?.rss_feed === feedId)
  const held = new Set(postsOf(stayingId).map(({ url }) => identityOf(url ?? '')))
  library.change((draft) => {
    const subscriptions = draft.member('rssFeeds')!
    const { url, other_urls = [] } = subscriptions[goingId]!
    delete subscriptions[goingId]
    addAddresses(subscriptions[stayingId]!, url, ...other_urls)
    draft.putMember('rssFeeds', subscriptions)
    replaceInFolders(draft, goingId, stayingId)
    for (const { id } of postsOf(goingId)) {
      const post = draft.document(id)!
      post.source_specific_data!.rss_feed = stayingId
      if (isUntouched(post) && held.has(identityOf(post.url ?? ''))) {
        post.deleted_at ??= Date.now()
      }
    }
  })
}

/** Where somebody has worked with a post, two are better than none. */
const isUntouched = ({ triage_status = 'feed', children = [], tags = {}, notes }: Document) =>
  triage_status === 'feed' && children.length + Object.keys(tags).length === 0 && !notes

/** People, pages and lists may go on naming a feed by an address that it had. */
export function addAddresses(subscription: RssFeed, ...urls: string[]): void {
  const others = new Set([...(subscription.other_urls ?? []), ...urls])
  others.delete(subscription.url)
  if (others.size > 0) {
    subscription.other_urls = [...others]
  }
}
