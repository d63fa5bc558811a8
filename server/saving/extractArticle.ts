import { Readability } from '@mozilla/readability'
import { parseHTML } from 'linkedom'
import { partition } from 'lodash-es'
import { embedPlayers } from '../content/embedPlayers'
import { spokenParagraphsOf } from '../listening/spokenParagraphs'
import { completePage } from './completePage'
import { countWords } from './countWords'
import { findAboveText } from './findAboveText'
import { findHeadline, isSameText } from './findHeadline'
import { findLanguage } from './findLanguage'
import { findText } from './findText'
import { keepButtonWords } from './keepButtonWords'
import { keepDrawings } from './keepDrawings'
import { keepSmileys } from './keepSmileys'
import { getLength, SITE_PREFIX } from './partsOfSite'
import { renameElement } from './renameElement'
import { shorten } from './shorten'
import { showLatePictures } from './showLatePictures'
import { startOfDay } from './startOfDay'
import { tidyLine } from './tidyLine'
import { tidyText } from './tidyText'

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

/** Who wrote the text, and else what is only named after an author. */
const AUTHORS = [
  '[itemprop="author"] [itemprop="name"], .p-author, .author .fn, .byline, [rel="author"]:not([href="/"])',
  '[itemprop*="author"], [class*="author" i]',
]
const LONGEST_NAME = 100

/** The readable part of a web page; nothing when the page has none. */
export function extractArticle(page: string, url: string): Article | undefined {
  const { document } = parseHTML(completePage(page)) as unknown as { document: Document }
  const base = findBase(document.querySelector('base[href]')?.getAttribute('href') ?? '', url)
  for (const formula of document.querySelectorAll('script[type^="math/tex"]')) {
    formula.replaceWith(formula.textContent!)
  }
  // What a template holds is not on the page, unless it is the inside of an element of the site's own.
  for (const element of document.querySelectorAll('template[shadowrootmode]')) {
    renameElement(element, 'div')
  }
  for (const element of document.querySelectorAll('base, template')) {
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
  const image = meta('og:image', 'twitter:image')
  const published =
    meta('article:published_time', 'date', 'dc.date') ||
    findAboveText(document, 'time[datetime]:not([itemprop="dateModified"])')?.getAttribute(
      'datetime',
    )
  const authorAbove = AUTHORS.map(
    (selector) => findAboveText(document, selector)?.textContent ?? '',
  ).find((line) => line.trim() && line.length < LONGEST_NAME)

  const feedLink = document
    .querySelector(
      'link[rel="alternate"][type="application/rss+xml"], link[rel="alternate"][type="application/atom+xml"]',
    )
    ?.getAttribute('href')

  const pageTitle = tidyLine(document.title).replace(/^(untitled( document)?|new page \d*)$/i, '')
  const getTexts = (elements: Element[]) => elements.map(({ textContent }) => textContent!)
  const mainHeadings = [...document.querySelectorAll('h1')]
  const [namesOfSite, headlines] = partition(mainHeadings, (it) => leadsToStart(it, base, url))
  const headings = getTexts(headlines)
  const otherHeadings = getTexts(
    headings.length === 0 && namesOfSite.length > 0
      ? [...document.querySelectorAll('h2, h3')]
      : [findHeadingOfText(document)].filter((it) => it?.matches('h2, h3')).map((it) => it!),
  )
  embedPlayers(document)
  showTextForNoScripts(document)
  keepSmileys(document)
  showLatePictures(document)
  keepDrawings(document)
  keepButtonWords(document)
  const facts = readFacts(document)
  const foundTitle = facts.title ?? ''
  // Readability takes what stands before a colon or a hyphen for the site's name.
  const isOwnTitle = meta('og:title', 'twitter:title') !== ''
  const isCut =
    pageTitle.endsWith(foundTitle) &&
    !isOwnTitle &&
    !headings.some((heading) => isSameText(heading, foundTitle))
  const getHeadline = (it: string) =>
    findHeadline(it, headings, otherHeadings, [meta('og:site_name'), ...getTexts(namesOfSite)])
  const headline = isOwnTitle ? '' : getHeadline(pageTitle)
  const title =
    (headline !== pageTitle && headline) ||
    getHeadline(isCut ? pageTitle : foundTitle) ||
    tidyLine(headings[0] ?? '')
  const author = readName(facts.byline ?? '') || readName(authorAbove ?? '')

  const address = new URL(url).href
  for (const link of document.querySelectorAll('a[href]')) {
    const href = link.getAttribute('href')!
    // A headline may lead to its own page.
    if (URL.canParse(href, base) && new URL(href, base).href === address) {
      link.setAttribute('href', '#')
    }
  }
  const text = findText(document, title, new URL(url).hostname)
  tidyText(text, base)
  const heading = [...text.querySelectorAll('h2')].find((it) => isSameText(it.textContent, title))
  heading?.remove()
  shortenInnerLinks(text, url)
  const first = text.querySelector('p')
  if (first && author && isSameText(readName(first.textContent ?? ''), author)) {
    first.remove()
  }
  if (!text.innerHTML.trim()) {
    return undefined
  }
  const lines = [...text.querySelectorAll('p:not(figure p)')]
  const words = readWords(text)
  const root = document.documentElement
  const opening = lines.find((it) => /\p{P}\s*$/u.test(it.textContent!)) ?? lines[0]
  return {
    title: shorten(title || url, 350),
    author: shorten(author, 250),
    siteName: shorten(facts.siteName || new URL(url).hostname.replace(/^www\./, ''), 350),
    summary: shorten(
      tidyLine(
        facts.excerpt === NO_TEXT ? (opening ? readWords(opening) : '') : (facts.excerpt ?? ''),
      ),
      2000,
    ),
    imageUrl: URL.canParse(image, base) && image ? new URL(image, base).href : '',
    language: findLanguage(words, root.getAttribute('lang'), root.getAttribute('xml:lang')),
    publishedDate: startOfDay(facts.publishedTime || (published ?? '')),
    html: text.innerHTML,
    wordCount: countWords(words),
    feedUrl: feedLink && URL.canParse(feedLink, base) ? new URL(feedLink, base).href : undefined,
  }
}

const NO_TEXT = '-'

/** As a site's name does. An article may begin on an earlier page, too, but not so high up. */
function leadsToStart(heading: Element, base: string, url: string): boolean {
  const link = heading.querySelector('a[href]') ?? heading.closest('a[href]')
  const address = link?.getAttribute('href') ?? ''
  if (!URL.canParse(address, base)) {
    return false
  }
  const { href, origin, pathname, search } = new URL(address, base)
  const page = new URL(url)
  const rest = page.pathname.slice(pathname.length)
  return (
    origin === page.origin &&
    href !== page.href &&
    search === '' &&
    (pathname === '/' ||
      (pathname.endsWith('/') && page.pathname.startsWith(pathname) && rest.split('/').length > 2))
  )
}

/** The last one before the first long paragraph, or loose text of that length. */
function findHeadingOfText(document: Document): Element | undefined {
  const parts = [...document.querySelectorAll('h1, h2, h3, p, div, td')].filter(
    (it) => !it.closest('aside, nav'),
  )
  const isHeading = (it: Element) => /^h\d$/.test(it.localName)
  const start = parts.findIndex((it) => !isHeading(it) && getOwnLength(it) > 100)
  return parts.slice(0, Math.max(start, 0)).findLast(isHeading)
}

const getOwnLength = (part: Element): number =>
  part.localName === 'p'
    ? getLength(part)
    : [...part.childNodes].reduce(
        (sum, it) => sum + (it.nodeType === 3 ? it.textContent!.trim().length : 0),
        0,
      )

/** What the page says of itself. Readability reads it only where there is some text. */
function readFacts(document: Document) {
  const parts = document.querySelectorAll(
    'head > title, meta, script[type="application/ld+json"], h1, h2',
  )
  const { document: page } = parseHTML(
    `<html><head></head><body>${[...parts].map((it) => it.outerHTML).join('')}<p>${NO_TEXT}</p></body></html>`,
  )
  page.head.append(...page.querySelectorAll('title, meta'))
  return new Readability(page as unknown as Document).parse()!
}

/** Longer than a hint that the page needs scripts. */
const TEXT_LENGTH = 500

/** Where the page has less other text. */
function showTextForNoScripts(document: Document): void {
  const text = [...document.querySelectorAll('body noscript')].find(
    (it) => getLength(it) > TEXT_LENGTH,
  )
  const unseen = [...document.querySelectorAll('body :is(script, style, noscript)')]
  if (
    text &&
    getLength(document.body) < unseen.reduce((sum, it) => sum + getLength(it), getLength(text))
  ) {
    text.replaceWith(...text.childNodes)
  }
}

/** Of links that are whole, also one to a note in the same text. */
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
    const id = [fragment, decode(fragment), SITE_PREFIX + fragment].find((it) => targets.has(it))
    if (fragment && id) {
      link.setAttribute('href', `#${id === decode(fragment) ? fragment : id}`)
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

const MONTH = '(jan|feb|mar|apr|may|june?|july?|aug|sep|oct|nov|dec)[a-z]*\\.?'
const DAY = '(mon|tues|wednes|thurs|fri|satur|sun)day'
/** What often follows a name, as in "Ann Lee | Posted on June 6, 2013" or "Ann Lee2013-06-06 10:50". */
const TIME = new RegExp(
  `[\\s,|·–—-]*(${[
    '(?<!\\p{L})(posted|published|updated)(?!\\p{L})',
    `((?<!\\p{L})(on\\s+)?${DAY},?\\s+)?(?<!\\p{L})(on\\s+)?(${MONTH}\\s+\\d|\\d{1,2}\\s+${MONTH}\\s)`,
    '\\d{4}-\\d\\d|\\d{1,2}:\\d\\d|\\d+\\s+(hours?|hrs?|mins?|days?)\\s',
    'https?:',
  ].join('|')}).*$`,
  'iu',
)

const readName = (line: string): string =>
  tidyLine(line)
    .replace(/^(.*\d.*\s|(posted|published|written)\s+)?by\s+/i, '')
    .replace(TIME, '')

/** Without what is only said beside the words, such as the small readings above characters. */
const readWords = (element: Element): string => spokenParagraphsOf(element).join('\n').trim()

/** What the page's short addresses start from; it may be a short one itself. */
function findBase(named: string, url: string): string {
  const base = URL.canParse(named, url) ? new URL(named, url).href : url
  return /^https?:/.test(base) ? base : url
}
