import { mapValues, partition } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { findHeadline, getLetters, isSameText, listWordings } from './findHeadline'
import { getLength } from './partsOfSite'
import { tidyLine } from './tidyLine'

interface Headings {
  headlines: Element[]
  /** Smaller ones: on old blogs the site's name stands in the first heading. */
  others: Element[]
  namesOfSite: Element[]
}

export function findHeadings(document: Document, base: string, url: string): Headings {
  const [namesOfSite, headlines] = partition([...document.querySelectorAll('h1')], (it) =>
    leadsToStart(it, base, url),
  )
  const others =
    headlines.length === 0 && namesOfSite.length > 0
      ? [...document.querySelectorAll('h2, h3')]
      : [findHeadingOfText(document)].filter((it) => it?.matches('h2, h3')).map((it) => it!)
  return { headlines, others, namesOfSite }
}

interface NamedTitles {
  /** In the page's head. */
  pageTitle: string
  /** By Readability, which takes what stands before a colon or a hyphen for the site's name. */
  foundTitle: string
  /** Whether the page names the text's own title, as for those who share it. */
  isOwnTitle: boolean
  siteName: string
}

/** Some programs cut a title for search engines, at the length that these once asked for. */
const SHORTEST_CUT = 90

/** The text's own title, without the name of its site. */
export function findTitle(
  headings: Headings,
  { pageTitle, foundTitle, isOwnTitle, siteName }: NamedTitles,
): string {
  const { headlines, others, namesOfSite } = mapValues(headings, (elements) =>
    elements.flatMap(listWordings),
  )
  const whole = headlines.find(
    (it) =>
      (!isOwnTitle && isSameText(it, pageTitle)) ||
      (foundTitle.length > SHORTEST_CUT && getLetters(it).startsWith(getLetters(foundTitle))),
  )
  if (whole) {
    return tidyLine(whole)
  }
  const isCut =
    pageTitle.endsWith(foundTitle) &&
    !isOwnTitle &&
    !headlines.some((it) => isSameText(it, foundTitle))
  const getHeadline = (it: string) =>
    findHeadline(it, headlines, others, [siteName, ...namesOfSite])
  const headline = isOwnTitle ? '' : getHeadline(pageTitle)
  return (
    (headline !== pageTitle && headline) ||
    getHeadline(isCut ? pageTitle : foundTitle) ||
    tidyLine(headlines[0] ?? '')
  )
}

/** As a site's name does. An article may begin on an earlier page, too, but not so high up. */
function leadsToStart(heading: Element, base: string, url: string): boolean {
  const link = heading.querySelector('a[href]') ?? heading.closest('a[href]')
  const target = parseUrl(link?.getAttribute('href') ?? '', base)
  if (!target) {
    return false
  }
  const { href, origin, pathname, search } = target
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
