import { throttle } from 'lodash-es'
import { makeLogger } from '#/foundations/logger'
import { foregroundGate } from '#/foundations/portalGate'
import type { RssFeed } from '#/foundations/stateTypes'
import { updateState } from '#/store/state/updateState'

const logger = makeLogger('relatedFeeds')

const NOT_ALLOWED_YET_MESSAGE = 'Not allowed yet. Will fetch once allowed.'

/** Each domain is asked for once while the app runs, also when no answer came. */
const domainsAskedFor = new Set<string>()

/** Asks the background for the feeds of sites; what it finds arrives through `onRSSFeedsLoaded`. */
export async function fetchRelatedRSSUnthrottled(domains: string[]): Promise<void> {
  const newDomains = [...new Set(domains)].filter((domain) => !domainsAskedFor.has(domain))
  if (newDomains.length === 0) {
    return
  }
  for (const domain of newDomains) {
    domainsAskedFor.add(domain)
  }
  try {
    await foregroundGate.methods.loadRelatedRSSFeedsForDomains(newDomains)
  } catch (error) {
    // The background keeps these domains and loads them once it may.
    if ((error as Error | undefined)?.message !== NOT_ALLOWED_YET_MESSAGE) {
      throw error
    }
  }
}

/** For callers that don't wait: they call it each time a document's content is loaded. */
export const fetchRelatedRSS = throttle((domains: string[]) => {
  fetchRelatedRSSUnthrottled(domains).catch((error) =>
    logger.warn('Looking up related feeds failed', { error: String(error) }),
  )
}, 250)

export async function onRSSFeedsLoaded(
  foundFeeds: (RssFeed & { domain: string })[],
  domainsWithoutFeed: string[],
): Promise<void> {
  await updateState(
    (state) => {
      if (!state.persistent) {
        throw new Error('onBackgroundStateUpdate called when state has not yet been initialized')
      }
      for (const feed of foundFeeds) {
        state.possibleRssFeeds[feed.domain] = feed
      }
      for (const domain of domainsWithoutFeed) {
        state.possibleRssFeeds[domain] = null
      }
    },
    { eventName: 'possible-rss-feeds-saved', userInteraction: null },
  )
}
