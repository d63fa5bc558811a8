import { Readability } from '@mozilla/readability'
import { parseHTML } from 'linkedom'
import { completePage } from './completePage'
import { countWords } from './countWords'
import { startOfDay } from './startOfDay'
import { tidyLine } from './tidyLine'

export interface Article {
  title: string
  author: string
  siteName: string
  summary: string
  imageUrl: string
  language: string
  /** Midnight UTC of the day. */
  publishedDate: number | null
  html: string
  wordCount: number
  /** The feed that the page names as its own. */
  feedUrl?: string
}

/** The readable part of a web page; nothing when the page has none. */
export function extractArticle(page: string, url: string): Article | undefined {
  const { document } = parseHTML(completePage(page))
  const base = findBase(document.querySelector('base[href]')?.getAttribute('href') ?? '', url)
  for (const element of document.querySelectorAll('base')) {
    element.remove()
  }
  const baseElement = document.createElement('base')
  baseElement.setAttribute('href', base)
  document.head.prepend(baseElement)
  const meta = (...names: string[]) =>
    names
      .map((name) =>
        document
          .querySelector(`meta[property="${name}"], meta[name="${name}"]`)
          ?.getAttribute('content')
          ?.trim(),
      )
      .find(Boolean) ?? ''
  const language = document.documentElement.getAttribute('lang') ?? ''
  const image = meta('og:image', 'twitter:image')
  const published = meta('article:published_time', 'date', 'dc.date')

  const feedLink = document
    .querySelector(
      'link[rel="alternate"][type="application/rss+xml"], link[rel="alternate"][type="application/atom+xml"]',
    )
    ?.getAttribute('href')

  const found = new Readability(document as unknown as Document, {
    // The outermost element is Readability's own wrapper.
    serializer: (node) => {
      const article = (node as Element).firstElementChild
      if (!article) {
        return ''
      }
      shortenInnerLinks(article, url)
      return article.innerHTML
    },
  }).parse()
  if (!found?.content) {
    return undefined
  }
  return {
    title: (tidyLine(found.title ?? '') || url).slice(0, 350),
    author: tidyLine(found.byline ?? '').slice(0, 250),
    siteName: (found.siteName || new URL(url).hostname.replace(/^www\./, '')).slice(0, 350),
    summary: (found.excerpt ?? '').slice(0, 2000),
    imageUrl: URL.canParse(image, base) && image ? new URL(image, base).href : '',
    language: (found.lang || language).slice(0, 30),
    publishedDate: startOfDay(found.publishedTime || published),
    html: found.content,
    wordCount: countWords(found.textContent ?? ''),
    feedUrl: feedLink && URL.canParse(feedLink, base) ? new URL(feedLink, base).href : undefined,
  }
}

/** Readability completes every link, also one to a note in the same text. */
function shortenInnerLinks(article: Element, url: string): void {
  const start = `${new URL(url).href.split('#')[0]}#`
  const targets = new Set(
    [...article.querySelectorAll('[id], a[name]')].flatMap((element) => [
      element.id,
      element.getAttribute('name'),
    ]),
  )
  for (const link of article.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!
    const fragment = href.startsWith(start) ? href.slice(start.length) : ''
    if (fragment && (targets.has(fragment) || targets.has(decode(fragment)))) {
      link.setAttribute('href', `#${fragment}`)
    }
  }
}

function decode(fragment: string): string {
  try {
    return decodeURIComponent(fragment)
  } catch {
    // A lone "%" stands for itself.
    return fragment
  }
}

/** What the page's short addresses start from; it may be a short one itself. */
function findBase(named: string, url: string): string {
  const base = URL.canParse(named, url) ? new URL(named, url).href : url
  return /^https?:/.test(base) ? base : url
}
