import type { Category, Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { fetchFromWeb } from './fetchFromWeb'

/** Apps refuse a document with a longer one. */
const LONGEST_ADDRESS = 1000

/** As it is stored and compared. */
export function readWebAddress(text: string): string | undefined {
  const url = URL.canParse(text) ? new URL(text) : undefined
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url.href : undefined
}

/** Nothing when no page can be saved under it. */
export function savableAddress(text: string): string | undefined {
  const url = readWebAddress(text)
  return url && url.length <= LONGEST_ADDRESS ? url : undefined
}

/** Links in mails may be longer, and lead to a short address. */
export const findSavableAddress = async (url: string): Promise<string | undefined> =>
  savableAddress(url) ?? savableAddress((await fetchFromWeb(url)).url)

/** Parameters that only say how somebody came to a page. */
const TRACKING =
  /^(?:(?:utm|hsa|matomo|mtm|piwik)_\w+|_hsenc|_hsmi|fbclid|gclid|mc_[ce]id|mkt_tok|msclkid)(?:=|$)/

/** Fragments that may name a page or a post of its own, and not a place in the page. */
const OWN_PAGE = /[!/=]|%2F|^#post-[\da-f]{16}$/i

const VIDEO =
  /^https?:\/\/(?:(?:www\.|m\.)?youtube\.com\/(?:watch\?(?:[^#]*&)?v=|shorts\/|live\/)|youtu\.be\/)([\w-]{11})(?![\w-])/

/** The same text for addresses that are certain to lead to one page. */
export function identifyPage(address = ''): string {
  const href = savableAddress(address)
  if (!href) {
    return ''
  }
  const url = new URL(href)
  const [, video] = VIDEO.exec(href) ?? []
  if (video) {
    // Each language of the captions is a document of its own.
    return `video ${video} ${url.searchParams.get('qv_yt_language') ?? ''}`
  }
  const parameters = url.search.slice(1).split('&')
  url.search = parameters.filter((it) => !TRACKING.test(it)).join('&')
  const fragment = url.hash.replace(/:~:.*/, '')
  url.hash = OWN_PAGE.test(fragment) ? fragment : ''
  return url.href.replace(/%[\da-f]{2}/gi, (letter) =>
    // Some browsers encode these, and others don't.
    /%2[1789a]/i.test(letter) ? decodeURIComponent(letter) : letter.toUpperCase(),
  )
}

const PAGES: Category[] = ['article', 'epub', 'pdf', 'tweet', 'video']

/** Feeds and mails bring texts of their own, perhaps with less than the page has: in the library, too, they stay apart. */
export const isPage = ({ category }: Document): boolean => PAGES.includes(category)

export const listSavedPages = (library: Library): Document[] =>
  library.liveDocuments().filter(isPage)

export function findSavedPage(library: Library, address: string): Document | undefined {
  const page = identifyPage(address)
  const saved = listSavedPages(library).filter(({ url, source_specific_data }) =>
    [url, source_specific_data?.saved_link].some((it) => identifyPage(it) === page),
  )
  return saved.findLast(({ url = '' }) => savableAddress(url) === address) ?? saved.at(-1)
}
