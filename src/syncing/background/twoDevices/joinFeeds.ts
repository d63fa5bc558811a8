import { getFeedAddresses } from '#/foundations/feedAddresses'
import type { JsonPatchOperation, PersistentState, RssFeed } from '#/foundations/stateTypes'
import { identifyFeed } from '#/foundations/text/identifyFeed'
import { FEED_ADDED_EVENT_NAME } from '#/syncing/steeringEvents'

const FEED_PATH = /^\/rssFeeds\/[^/]+$/

/** The address makes a subscription: where another device has subscribed to it meanwhile, that one stands for both. */
export function joinFeeds(
  patch: JsonPatchOperation[],
  { rssFeeds = {} }: Pick<PersistentState, 'rssFeeds'>,
  eventName: string,
): JsonPatchOperation[] {
  if (eventName !== FEED_ADDED_EVENT_NAME) {
    return patch
  }
  const addresses = Object.values(rssFeeds).flatMap(getFeedAddresses)
  return patch.filter(
    ({ path, value }) =>
      !FEED_PATH.test(path) || !addresses.includes(identifyFeed((value as RssFeed).url)),
  )
}
