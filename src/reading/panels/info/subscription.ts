/*
 * Decides from a document's feed and sender what one press should do, and holds the warnings for
 * the two removals, which share an ending.
 */
import type { MatchingFeed } from '#/reading/panels/info/feedOfDocument'

/** Where new documents like this one come from. */
export interface Subscription extends MatchingFeed {
  senderAddress: string
  isSubscribedToSender: boolean
}

export type SubscriptionStep = 'add-feed' | 'subscribe-to-sender' | 'remove-feed' | 'remove-sender'

/** What a press on the subscription button does. */
export function getSubscriptionStep({
  possibleRss,
  storedFeedId,
  senderAddress,
  isSubscribedToSender,
}: Subscription): SubscriptionStep | null {
  // A feed wins over a sender: with possibleRss set and no storedFeedId the step is 'add-feed',
  // even if isSubscribedToSender is true.
  if (possibleRss) {
    return storedFeedId ? 'remove-feed' : 'add-feed'
  }
  if (isSubscribedToSender) {
    return 'remove-sender'
  }
  return senderAddress ? 'subscribe-to-sender' : null
}

const SUFFIX =
  'will remove any associated documents in your Feed that have not already been moved to your Library.'

export const messageCopy = { removeFeedWarningText: `Removing this RSS subscription ${SUFFIX}` }

export const generateEmailWarningMessage = (address: string): string =>
  `Removing this email subscription to ${address} ${SUFFIX}`
