import { isUtf8 } from 'node:buffer'
import querystring from 'node:querystring'
import { CookieJar } from 'tough-cookie'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { findRefresh } from './findRefresh'
import { kindOfFile, LARGEST_FILE } from './kindOfFile'

/** Of a whole page, and of the silence while a PDF or a book comes. */
const TIME_LIMIT = 15_000
const PAGE_LIMIT = 30_000_000
const FILE_TIME_LIMIT = 1_800_000
/** Of asking whether a site speaks HTTPS. */
const PROBE_LIMIT = 4000
const MOST_REDIRECTS = 20
const MOST_REFRESHES = 3
const LONGEST_PAUSE = 600_000
const MOVED_FOR_GOOD = [301, 308]
/** Many sites refuse whoever doesn't begin as browsers do. */
const AS_BROWSER = { 'user-agent': 'Mozilla/5.0 (compatible; Ombrel)' }

export interface FetchedFile {
  /** After redirects, without a name and a password. */
  url: string
  /** The same with them, for asking again. */
  privateUrl: string
  /** Where the site wants to be asked from now on. */
  movedTo?: string
  /** Without parameters, lower case. */
  contentType: string
  charset?: string
  /** What the answer says of where to go on. */
  refresh?: string
  /** As the site calls it, or else its address. */
  name: string
  bytes: Buffer
}

/** Says what a person can do about it; `message` may be shown. */
export class FetchError extends Error {}

/** The same request may well be answered later. */
export class PassingError extends FetchError {
  /** 0 if the site asks for none. */
  readonly pauseMs: number
  /** It wants fewer requests, whatever they ask for. */
  readonly isOfSite: boolean
  /** It can't answer now, or some sites say so to whoever asks too often. */
  readonly isOverloaded: boolean

  constructor(
    message: string,
    { pauseMs = 0, isOfSite = false, isOverloaded = false, ...options }: Partial<PassingError> = {},
  ) {
    super(message, options)
    this.pauseMs = pauseMs
    this.isOfSite = isOfSite
    this.isOverloaded = isOverloaded
  }
}

/**
 * Gets what stands at an address that a user saved or subscribed to. Addresses of this machine and
 * of its network are allowed: the server runs on the user's own machine and listens only there.
 *
 * @param languages Many sites show the same address in several.
 */
export async function fetchFromWeb(
  address: string,
  { languages = '*', refreshes = 0 } = {},
): Promise<FetchedFile> {
  const file = await fetchFile(address, languages)
  const next = refreshes < MOST_REFRESHES && findRefresh(file)
  return next
    ? fetchFromWeb(keepLogin(new URL(next), new URL(file.privateUrl)).href, {
        languages,
        refreshes: refreshes + 1,
      })
    : file
}

/**
 * Of a picture or a sound. Only where the site says so, or has a page in its place: it may refuse the server, or have no
 * answer for now, and show a reader all the same.
 */
export async function isGone(address: string): Promise<boolean> {
  try {
    const request = {
      method: 'HEAD',
      signal: AbortSignal.timeout(PROBE_LIMIT),
      headers: AS_BROWSER,
    }
    const { response } = await follow(await findWebAddress(address), request)
    const isPage = response.ok && /^text\/html/i.test(response.headers.get('content-type') ?? '')
    return isPage || response.status === 404 || response.status === 410
  } catch {
    return false
  }
}

/** @param cutAt Where the last answer broke off. */
async function fetchFile(address: string, languages: string, cutAt?: number): Promise<FetchedFile> {
  const url = await findWebAddress(address)
  const ending = new AbortController()
  const timer = setTimeout(() => ending.abort(), TIME_LIMIT)
  try {
    const { response, lastUrl, movedTo } = await follow(url, {
      signal: ending.signal,
      headers: {
        accept: 'text/html,application/xhtml+xml,application/xml;q=0.9,*/*;q=0.8',
        'accept-language': languages,
        ...AS_BROWSER,
      },
    })
    if (!response.ok) {
      await response.body?.cancel()
      const message = `${url.host} answered ${response.status}.`
      const isOfSite = response.status === 429
      const isOverloaded = response.status === 503
      throw isOfSite || response.status >= 500
        ? new PassingError(message, {
            pauseMs: readPause(response.headers),
            isOfSite,
            isOverloaded,
          })
        : new FetchError(message)
    }
    const [contentType = '', ...parameters] = (response.headers.get('content-type') ?? '')
      .toLowerCase()
      .split(';')
    const foundAt = response.url || withoutLogin(lastUrl.href)
    return {
      url: foundAt,
      privateUrl: keepLogin(new URL(foundAt), lastUrl).href,
      movedTo,
      contentType: contentType.trim(),
      charset: parameters
        .join(';')
        .match(/charset="?([^";\s]+)/)
        ?.at(1),
      refresh: response.headers.get('refresh') ?? undefined,
      name: findName(response.headers, foundAt),
      bytes: await readLimited(response, timer, cutAt),
    }
  } catch (error) {
    if (error instanceof CutOffError && cutAt === undefined) {
      return await fetchFile(address, languages, error.size)
    }
    if (error instanceof FetchError) {
      throw error
    }
    const reason = ending.signal.aborted ? 'did not answer in time' : 'could not be reached'
    throw new PassingError(`${url.host} ${reason}.`, { cause: error })
  } finally {
    clearTimeout(timer)
  }
}

/** The site gives it in seconds, or as a date. */
function readPause(headers: Headers): number {
  const text = headers.get('retry-after') ?? ''
  const pauseMs = /^\d+$/.test(text) ? Number(text) * 1000 : Date.parse(text) - Date.now()
  return pauseMs > 0 ? Math.min(pauseMs, LONGEST_PAUSE) : 0
}

/** Sites write it in UTF-8, too. */
function readHeader(headers: Headers, name: string): string {
  const sent = Buffer.from(headers.get(name) ?? '', 'latin1')
  return sent.toString(isUtf8(sent) ? 'utf8' : 'latin1')
}

function findName(headers: Headers, url: string): string {
  const given = readHeader(headers, 'content-disposition')
  const encoded = /filename\*=utf-8''([^;]+)/i.exec(given)?.[1]
  const plain = /filename="?([^";]+)/i.exec(given)?.[1]
  const name = encoded ?? plain ?? new URL(url).pathname.split('/').at(-1)!
  try {
    return decodeURIComponent(name).normalize()
  } catch {
    return name
  }
}

async function follow(
  url: URL,
  request: RequestInit,
): Promise<{ response: Response; lastUrl: URL; movedTo?: string }> {
  let movedTo: string | undefined
  let isForGood = true
  // Some sites show nothing to who doesn't bring back what they have just set.
  const cookies = new CookieJar()
  for (let redirects = 0; ; redirects++) {
    const response = await ask(url, request, await cookies.getCookieString(url.href))
    for (const cookie of response.headers.getSetCookie()) {
      await cookies.setCookie(cookie, url.href, { ignoreError: true })
    }
    const location = readHeader(response.headers, 'location')
    if (!/^3/.test(String(response.status)) || !location || redirects === MOST_REDIRECTS) {
      return { response, lastUrl: url, movedTo }
    }
    await response.body?.cancel()
    url = keepLogin(new URL(location, url), url)
    isForGood &&= MOVED_FOR_GOOD.includes(response.status)
    if (isForGood) {
      movedTo = url.href
    }
  }
}

/** As it may be shown. */
export const withoutLogin = (address: string): string =>
  address.replace(/^(https?:\/\/)[^/?#]*@/i, '$1')

/**
 * `fetch` refuses addresses with a name and a password, as those of paid feeds. Node reads headers as long as browsers do
 * only because `package.json` starts the server so.
 */
function ask(address: URL, request: RequestInit, cookies = ''): Promise<Response> {
  const url = new URL(address)
  url.username = ''
  url.password = ''
  const login = [address.username, address.password].map((it) => querystring.unescape(it)).join(':')
  const headers = new Headers(request.headers)
  if (login !== ':') {
    headers.set('authorization', `Basic ${Buffer.from(login).toString('base64')}`)
  }
  if (cookies) {
    headers.set('cookie', cookies)
  }
  return fetch(url, { ...request, headers, redirect: 'manual' })
}

/** Whoever is let in at one address of a site is so at the next, but no other site hears the password. */
export function keepLogin(next: URL, from: URL): URL {
  const isSameSite = next.host === from.host && [from.protocol, 'https:'].includes(next.protocol)
  if (isSameSite && !next.username) {
    next.username = from.username
    next.password = from.password
  }
  return next
}

/**
 * People type addresses without their beginning, and old lists of feeds have "feed:" there. Then it is HTTPS,
 * unless the site speaks only HTTP.
 *
 * @throws FetchError
 */
export async function findWebAddress(address: string): Promise<URL> {
  const text = address.trim().replace(/^feed:(?!\d)(\/\/)?/i, '')
  const isWhole = /^[a-z][a-z0-9+.-]*:(?!\d)/i.test(text)
  const full = isWhole ? text : `https://${text}`
  const url = parseUrl(full)
  if (!url || (url.protocol !== 'http:' && url.protocol !== 'https:') || url.host === '') {
    throw new FetchError('Only addresses of web pages can be saved.')
  }
  // Copied along from the sentence that named it.
  url.hostname = url.hostname.replace(/[!"'),;]+$/, '')
  if (isWhole || (await isInReach(url))) {
    return url
  }
  const plain = new URL(url.href.replace('https', 'http'))
  return (await isInReach(plain)) ? plain : url
}

const isInReach = (url: URL): Promise<boolean> =>
  ask(url, {
    method: 'HEAD',
    signal: AbortSignal.timeout(PROBE_LIMIT),
  }).then(
    () => true,
    () => false,
  )

class CutOffError extends Error {
  constructor(readonly size: number) {
    super(`The answer broke off after ${size} bytes.`)
  }
}

/**
 * A PDF or a book may be as large as an upload, and takes its time; all else is read as a page. Of one that breaks off
 * at the same place twice there is no more: its site names a wrong length.
 */
async function readLimited(
  response: Response,
  timer: NodeJS.Timeout,
  cutAt?: number,
): Promise<Buffer> {
  const start = performance.now()
  const parts: Uint8Array[] = []
  let size = 0
  let isFile = false
  try {
    for await (const part of response.body ?? []) {
      parts.push(part)
      isFile ||= size < 1024 && kindOfFile(Buffer.concat(parts)) !== undefined
      size += part.length
      if (size > (isFile ? LARGEST_FILE : PAGE_LIMIT)) {
        throw new FetchError('The file is too large.')
      }
      if (performance.now() - start > FILE_TIME_LIMIT) {
        throw new FetchError('The file takes too long to come.')
      }
      if (isFile) {
        timer.refresh()
      }
    }
  } catch (error) {
    const isCutOff = error instanceof TypeError && size > 0 && !isFile
    if (!isCutOff || size !== cutAt) {
      throw isCutOff ? new CutOffError(size) : error
    }
  }
  return Buffer.concat(parts)
}
