import { makeLogger } from '#/foundations/logger'
import { TRACKING_QUERY_PARAMETERS } from '#/foundations/text/trackingQueryParameters'

const logger = makeLogger('urls')

/** Joins parts of an address with exactly one slash between them. */
export function urlJoin(parts: (string | null | undefined)[]): string {
  const present = parts.filter(Boolean)
  if (present.length === 0) {
    throw new Error('No non-empty URLs given')
  }
  return present
    .join('/')
    .replace(/:\/{3,}/g, '://')
    .split('://')
    .map((piece) => piece.replace(/\/{2,}/g, '/'))
    .join('://')
}

/** The host for display, its port included; empty for a text that is no address. */
export function getDomainFromUrl(url: string): string {
  try {
    return new URL(url).host.replace('www.', '')
  } catch (error) {
    if (error instanceof TypeError) {
      return ''
    }
    throw error
  }
}

/** An address for display: paid feeds have a name and a password in theirs. */
export const hideLogin = (address: string): string =>
  address.replace(/^([a-z]+:\/\/)[^/?#]*@/i, '$1')

/** People type addresses without their scheme. */
export function addDefaultProtocol(address: string): string {
  const text = address.trim()
  // What looks like a scheme before digits is a host with its port.
  return /^[a-z][a-z\d+.-]*:(?!\d)/i.test(text) ? text : `https://${text}`
}

/** Some browsers name their own reading view in place of the page that it shows. */
export function leaveReadingView(address: string): string {
  const [, page] = /^about:reader\?url=(.+)$/i.exec(address.trim()) ?? []
  return page ? safeDecodeURIComponent(page) : address
}

/** Whether the app can open a text as a page of the web. Hosts need a dot: "localhost" has none. */
export function isValidHttpUrl(url: string, shouldNormalize = true): boolean {
  let parsed: URL
  try {
    parsed = new URL(shouldNormalize ? addDefaultProtocol(url) : url)
  } catch {
    return false
  }
  const { hostname } = parsed
  const labels = hostname.split('.')
  // "1984" or the number of a paper would pass for the short form of an IP address.
  const isMadeOfNumber = /^[\d.]+$/.test(hostname) && !url.includes(hostname)
  return (
    !isMadeOfNumber &&
    labels.length >= 2 &&
    labels.every((label) => label !== '') &&
    (parsed.protocol === 'http:' || parsed.protocol === 'https:')
  )
}

/** Whether a typed or copied text is one address: two lines, or one followed by words, would parse too. */
export const isOneHttpUrl = (text: string, shouldNormalize = true): boolean =>
  !/\s/.test(text.trim()) && isValidHttpUrl(text, shouldNormalize)

/** Changes one component of an address and returns what has become of it. */
type NormalizationStep = (url: URL) => string

export const normalizeURLPathname: NormalizationStep = (url) => {
  if (!url.pathname.endsWith('/')) {
    url.pathname += '/'
  }
  return url.pathname
}

export const normalizeURLSearchParams: NormalizationStep = (url) => {
  for (const name of TRACKING_QUERY_PARAMETERS) {
    url.searchParams.delete(name)
  }
  url.searchParams.sort()
  url.search = url.searchParams.toString()
  return url.searchParams.toString()
}

export const normalizeURLHostname: NormalizationStep = (url) => {
  url.hostname = url.hostname.replace('www.', '')
  return url.hostname
}

/** A fragment with a slash names a page of its own; any other only a place in the page. */
export const normalizeURLHash: NormalizationStep = (url) => {
  url.hash = /\/|%2F/.test(url.hash) ? url.hash.replace(/#?:~:text.*$/is, '') : ''
  return url.hash
}

export const normalizeURLProtocol: NormalizationStep = (url) => {
  if (url.protocol === 'http:') {
    url.protocol = 'https:'
  }
  return url.protocol
}

export const normalizeURLAuthentication: NormalizationStep = (url) => {
  url.username = ''
  url.password = ''
  return ''
}

export const normalizeURLPort: NormalizationStep = (url) => {
  url.port = ''
  return url.port
}

const NORMALIZATION_STEPS = [
  normalizeURLPathname,
  normalizeURLSearchParams,
  normalizeURLHostname,
  normalizeURLHash,
  normalizeURLProtocol,
  normalizeURLAuthentication,
  normalizeURLPort,
]

/** Two ways of writing the same page's address give the same text. */
export function normalizeUrl(
  url: string,
  { shouldHalt }: { shouldHalt?: (step: NormalizationStep, component: string) => boolean } = {},
): string {
  const parsed = parseOrWarn(url)
  if (!parsed) {
    return url
  }
  for (const step of NORMALIZATION_STEPS) {
    const component = step(parsed)
    if (shouldHalt?.(step, component)) {
      break
    }
  }
  return parsed.href
}

export function parseOrWarn(url: string): URL | undefined {
  try {
    return new URL(url)
  } catch {
    logger.warn('could not parse url', { url })
    return undefined
  }
}

/** A text that only looks percent-encoded is left as it is. */
export function safeDecodeURIComponent(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    // A "%" of the text's own.
    return text
  }
}
