/*
 * Looks up RSS feeds by domain and hands what the store reports to the foreground. Requests that
 * come before the start delays are over are parked in `waitingDomains` and rejected, then loaded
 * together by the setup. Later ones go straight to the store.
 */
import { delay } from '#/foundations/delay'
import { makeLogger } from '#/foundations/logger'
import { contentStores, type KnownRssFeed } from '#/syncing/background/items/contentStores'
import { ItemStoreEvent } from '#/syncing/gates/backgroundPortalEvents'
import { foreground } from '#/syncing/gates/foreground'

const logger = makeLogger('relatedFeedLoading')

const START_DELAY_MS = 3000

let isAllowed = false
let waitingDomains: string[] = []

/** Feeds are looked up only once the app has drawn its first screens. */
export async function setUpRelatedRSS(): Promise<void> {
  await delay()
  await delay(START_DELAY_MS)
  isAllowed = true
  const { knownRssFeeds } = contentStores
  // No await lies between setting `isAllowed` and listening here, so no request it lets through
  // can be answered unheard.
  knownRssFeeds.on(
    ItemStoreEvent.ReceivedById,
    ({ items, missingIds }: { items: KnownRssFeed[]; missingIds: string[] }) => {
      foreground.onRSSFeedsLoaded(items, missingIds).catch((error) => {
        // Only a suggestion is missing then.
        logger.warn('Could not hand over related feeds', { error: String(error) })
      })
    },
  )
  if (waitingDomains.length > 0) {
    const domains = waitingDomains
    waitingDomains = []
    await knownRssFeeds.loadByIds(domains)
  }
}

/** What is found reaches the foreground through `onRSSFeedsLoaded`. */
export async function loadRelatedRSSFeedsForDomains(domains: string[]): Promise<void> {
  if (!isAllowed) {
    // Kept although the call fails; a domain asked for twice waits twice.
    waitingDomains.push(...domains)
    throw new Error('Not allowed yet. Will fetch once allowed.')
  }
  await contentStores.knownRssFeeds.loadByIds(domains)
}
