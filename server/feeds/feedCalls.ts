/*
 * Answers the calls by which apps find feeds to subscribe to, and the one that notes a visit and
 * starts a look at the subscribed feeds. Searches go through the feeds known to the account first;
 * an address is fetched only when none of them matches. A visit may also build the digest, which
 * is why it can wait for the look that it has started. All routes need a session, which gives them
 * the account and its library.
 */
import { setTimeout } from 'node:timers/promises'
import { Hono } from 'hono'
import { uniqBy } from 'lodash-es'
import { identifyFeed } from '../../src/foundations/text/identifyFeed'
import { pageOfItems } from '../content/contentCalls'
import { buildDigest, isDigestDue } from '../digest/buildDigest'
import { requireSession } from '../requireSession'
import type { RequestEnv, ServerContext } from '../serverContext'
import { refreshFeeds } from './importPosts'
import { type KnownFeed, knownFeeds } from './knownFeeds'
import { findFeed } from './readFeed'

const MINUTES_OF_DAY = 24 * 60
/** Apps wait for the digest a little longer. */
const LONGEST_WAIT_MS = 3000

export function feedCalls(server: ServerContext): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const signedIn = requireSession(server)

  calls.get('/ombrel/api/known_rss_feeds', signedIn, (c) => {
    const domains = (c.req.query('filter[domain]') ?? '').split(',')
    const feeds = knownFeeds(server, c.var.library).filter(
      ({ domain, isOneOfSeveral }) => !isOneOfSeveral && domains.includes(domain),
    )
    return c.json(pageOfItems(feeds, c.req.query('page[cursor]'), (feed) => feed))
  })

  calls.get('/ombrel/api/rss_feed_search', signedIn, async (c) => {
    const query = (c.req.query('query') ?? '').trim()
    // An empty query would match all known feeds, as each string includes ''.
    const found = query
      ? knownFeeds(server, c.var.library).filter((feed) =>
          `${feed.name} ${feed.domain} ${feed.url}`.toLowerCase().includes(query.toLowerCase()),
        )
      : []
    return c.json(
      // Several hosts may name one feed.
      uniqBy(found.length > 0 ? found : await feedAt(query), ({ url }) => identifyFeed(url)).map(
        (feed) => ({
          id: feed.url,
          url: feed.url,
          name: feed.name,
          image_url: feed.image_url,
        }),
      ),
    )
  })

  calls.get('/ombrel/api/suggested_feeds', signedIn, (c) =>
    c.json(knownFeeds(server, c.var.library)),
  )

  calls.get('/ombrel/api/trigger_cloud_syncs/', signedIn, async (c) => {
    const { account, library } = c.var
    const offset = Number(c.req.query('offset'))
    // A missing offset is NaN, which fails the comparison just as a whole day or more does: both
    // end at 0, while -120 stays.
    const clockOffset = Math.abs(offset) < MINUTES_OF_DAY ? offset : 0
    server.accounts.change(account.id, () => ({ lastVisit: Date.now(), clockOffset }))
    // Goes on after the answer is sent, also when the wait below runs out first.
    const look = server.jobs.inBackground(() => refreshFeeds(server, library))
    if (isDigestDue(library)) {
      // Of this morning's posts: the server may have slept all night.
      await Promise.race([look, setTimeout(LONGEST_WAIT_MS)])
    }
    // Another device may have asked meanwhile.
    if (isDigestDue(library)) {
      buildDigest(library, clockOffset)
    }
    return c.json({})
  })

  return calls
}

/** People paste the address of a site as often as they type a name. */
async function feedAt(query: string): Promise<KnownFeed[]> {
  // A dot with two letters after it is asked for: "bücher.example" passes, "slow atlas" does not.
  // The local address is named apart, as it ends in a digit.
  if (!/^(https?:\/\/)?[\p{L}\p{M}\p{N}_.-]+\.\p{L}{2,}|^https?:\/\/127\.0\.0\.1/iu.test(query)) {
    return []
  }
  try {
    const feed = await findFeed(query)
    // The host of the feed that was found, which may differ from the one typed.
    const domain = new URL(feed.url).hostname
    return [{ ...feed, domain, image_url: feed.imageUrl }]
  } catch {
    // Half an address, while it is still being typed.
    return []
  }
}
