import { parseFeed } from 'feedsmith'
import { parseHTML } from 'linkedom'
import { parseFragment } from '../content/contentDom'
import { decodeText } from '../saving/decodeText'
import { FetchError, fetchFromWeb } from '../saving/fetchFromWeb'

export interface Feed {
  /** May differ from the address asked for, when that was a site's. */
  url: string
  name: string
  description: string
  imageUrl: string
  /** Newest first, as far as the feed tells. */
  posts: FeedPost[]
}

export interface FeedPost {
  url: string
  title: string
  author: string
  html: string
  /** Ms. */
  published: number
}

/**
 * Reads a feed, or the feed that a site names.
 *
 * @throws FetchError
 */
export async function readFeed(address: string): Promise<Feed> {
  const file = await fetchFromWeb(address)
  const text = decodeText(file.bytes, file.charset)
  try {
    // Many servers call their feeds HTML, so the text itself decides.
    return parse(text, file.url)
  } catch (error) {
    const link = parseHTML(text)
      .document.querySelector(
        'link[rel="alternate"][type*="rss"], link[rel="alternate"][type*="atom"]',
      )
      ?.getAttribute('href')
    if (!link || !URL.canParse(link, file.url)) {
      throw error
    }
    const feedFile = await fetchFromWeb(new URL(link, file.url).href)
    return parse(decodeText(feedFile.bytes, feedFile.charset), feedFile.url)
  }
}

function parse(text: string, url: string): Feed {
  let parsed: ReturnType<typeof parseFeed>
  try {
    parsed = parseFeed(text)
  } catch (error) {
    throw new FetchError('There is no feed at this address.', { cause: error })
  }
  const found = describe(parsed)
  const absolute = (address: string) => {
    const target = URL.canParse(address, url) ? new URL(address, url) : undefined
    return target && ['http:', 'https:'].includes(target.protocol) ? target.href : ''
  }
  const posts = found.posts.flatMap((post) => {
    const postUrl = absolute(post.url ?? '')
    const date = Date.parse(String(post.date))
    return post.url && postUrl
      ? [
          {
            url: postUrl,
            title: plainText(post.title ?? '') || postUrl,
            author: post.author ?? '',
            html: completeAddresses(post.html ?? '', postUrl),
            published: Number.isNaN(date) ? Date.now() : date,
          },
        ]
      : []
  })
  return {
    url,
    name: plainText(found.name ?? '') || new URL(url).hostname,
    description: plainText(found.description ?? ''),
    imageUrl: found.image ? absolute(found.image) : '',
    posts: posts.sort((a, b) => b.published - a.published),
  }
}

interface Description {
  name?: string
  description?: string
  image?: string
  posts: {
    url?: string
    title?: string
    author?: string
    html?: string
    date?: unknown
  }[]
}

/** The formats say the same in four ways. */
function describe(parsed: ReturnType<typeof parseFeed>): Description {
  if (parsed.format === 'atom') {
    const { feed } = parsed
    return {
      name: feed.title?.value,
      description: feed.subtitle?.value,
      image: feed.logo ?? feed.icon,
      posts: (feed.entries ?? []).map((entry) => ({
        url: (entry.links?.find(({ rel }) => !rel || rel === 'alternate') ?? entry.links?.[0])
          ?.href,
        title: entry.title?.value,
        author: entry.authors?.[0]?.name,
        html: entry.content?.value ?? entry.summary?.value,
        date: entry.published ?? entry.updated,
      })),
    }
  }
  if (parsed.format === 'json') {
    const { feed } = parsed
    return {
      name: feed.title,
      description: feed.description,
      image: feed.icon ?? feed.favicon,
      posts: (feed.items ?? []).map((item) => ({
        url: item.url ?? item.id,
        title: item.title,
        author: item.authors?.[0]?.name,
        html: item.content_html ?? item.content_text ?? item.summary,
        date: item.date_published,
      })),
    }
  }
  const { feed } = parsed
  return {
    name: feed.title,
    description: feed.description,
    image: feed.image?.url,
    posts: (feed.items ?? []).map((item) => ({
      url: item.link ?? ('guid' in item ? addressIn(item.guid) : undefined),
      title: item.title,
      author: item.dc?.creators?.[0],
      html: item.content?.encoded ?? item.description,
      date: 'pubDate' in item ? item.pubDate : item.dc?.dates?.[0],
    })),
  }
}

/** Some feeds name a post's address only as its id. */
function addressIn(guid?: { value?: string; isPermaLink?: boolean }): string | undefined {
  return guid?.isPermaLink !== false && URL.canParse(guid?.value ?? '') ? guid?.value : undefined
}

/** Apps show a post far from its site, where short addresses lead nowhere. */
function completeAddresses(html: string, postUrl: string): string {
  const content = parseFragment(html)
  let isChanged = false
  for (const name of ['src', 'href']) {
    for (const element of content.querySelectorAll(`[${name}]`)) {
      const address = element.getAttribute(name) ?? ''
      if (!address.startsWith('#') && !URL.canParse(address) && URL.canParse(address, postUrl)) {
        element.setAttribute(name, new URL(address, postUrl).href)
        isChanged = true
      }
    }
  }
  return isChanged ? content.innerHTML : html
}

function plainText(text: string): string {
  return (parseHTML(`<p>${text}</p>`).document.querySelector('p')?.textContent ?? '').trim()
}
