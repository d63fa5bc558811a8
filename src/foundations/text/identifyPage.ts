import { parseUrl } from './parseUrl'
import { TRACKING_QUERY_PARAMETERS } from './trackingQueryParameters'

/** Whole families of parameters that only say how somebody came to a page. */
const TRACKING = /^(?:utm|hsa|matomo|mtm|piwik|pk)_\w+$/
/** Of the buttons by which papers and networks share their pages. */
const SHARED_BY =
  /^(?:cmp|gift(?:id)?|igsh(?:id)?|ocid|reflink|share|smid|trk|unlocked_article_code|wt_mc|xtor)$/i
const TRACKING_NAMES = new Set<string>(TRACKING_QUERY_PARAMETERS)

/** Fragments that may name a page or a post of its own, and not a place in the page. */
const OWN_PAGE = /[!/={[]|%(2F|5B|7B)|^#post-[\da-f]{16}$/i

const VIDEO =
  /^https?:\/\/(?:(?:www\.|m\.)?youtube\.com\/(?:watch\?(?:[^#]*&)?v=|shorts\/|live\/)|youtu\.be\/)([\w-]{11})(?![\w-])/

/** The site has several addresses for each of its videos. */
export const findVideoId = (address: string): string | undefined => VIDEO.exec(address)?.[1]

/** The same text for addresses that are certain to lead to one page. */
export function identifyPage(address = ''): string {
  const url = parseUrl(address)
  if (!url) {
    return address
  }
  const video = findVideoId(url.href)
  if (video) {
    // Each language of the captions is a document of its own.
    return `video ${video} ${url.searchParams.get('qv_yt_language') ?? ''}`
  }
  const isTracking = (parameter: string) => {
    const [name = ''] = parameter.split('=')
    return TRACKING.test(name) || SHARED_BY.test(name) || TRACKING_NAMES.has(name)
  }
  const parameters = url.search.slice(1).split('&')
  url.search = parameters.filter((it) => !isTracking(it)).join('&')
  const fragment = url.hash.replace(/:~:.*/, '')
  url.hash = OWN_PAGE.test(fragment) ? fragment : ''
  return url.href.replace(/%[\da-f]{2}/gi, (letter) =>
    // Some browsers encode these, and others don't.
    /%2[1789a]/i.test(letter) ? decodeURIComponent(letter) : letter.toUpperCase(),
  )
}

interface Saved {
  url?: string
  source_specific_data?: { saved_link?: string }
}

/** Of the page, and of the link that has led to it. */
export const listAddresses = ({ url, source_specific_data }: Saved): string[] =>
  [url, source_specific_data?.saved_link].filter((it) => it !== undefined)

export const isSavedAs = (document: Saved, page: string): boolean =>
  listAddresses(document).some((it) => identifyPage(it) === page)
