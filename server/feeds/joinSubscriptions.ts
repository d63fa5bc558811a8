import type { RssFeed } from '../library/documentTypes'
import type { Library } from '../library/library'
import { replaceInFolders } from './fileFeeds'

/** One stands for both from now on: also in folders and views, and at the other's addresses. */
export function joinSubscriptions(library: Library, stayingId: string, goingId: string): void {
  library.change((draft) => {
    const subscriptions = draft.member('rssFeeds')!
    const { url, other_urls = [] } = subscriptions[goingId]!
    delete subscriptions[goingId]
    addAddresses(subscriptions[stayingId]!, url, ...other_urls)
    draft.putMember('rssFeeds', subscriptions)
    replaceInFolders(draft, goingId, stayingId)
  })
}

/** People, pages and lists may go on naming a feed by an address that it had. */
export function addAddresses(subscription: RssFeed, ...urls: string[]): void {
  const others = new Set([...(subscription.other_urls ?? []), ...urls])
  others.delete(subscription.url)
  if (others.size > 0) {
    subscription.other_urls = [...others]
  }
}
