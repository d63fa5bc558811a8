const TIME_LIMIT = 15_000
const SIZE_LIMIT = 30_000_000
/** Of asking whether a site speaks HTTPS. */
const PROBE_LIMIT = 4000
const MOST_REDIRECTS = 20
const MOVED_FOR_GOOD = [301, 308]

export interface FetchedFile {
  /** After redirects. */
  url: string
  /** Where the site wants to be asked from now on. */
  movedTo?: string
  /** Without parameters, lower case. */
  contentType: string
  charset?: string
  bytes: Buffer
}

/** Says what a person can do about it; `message` may be shown. */
export class FetchError extends Error {}

/**
 * Gets what stands at an address that a user saved or subscribed to. Addresses of this machine and
 * of its network are allowed: the server runs on the user's own machine and listens only there.
 */
export async function fetchFromWeb(address: string): Promise<FetchedFile> {
  const url = await findWebAddress(address)
  const signal = AbortSignal.timeout(TIME_LIMIT)
  try {
    const { response, movedTo } = await follow(url, {
      signal,
      headers: {
        accept: 'text/html,application/xhtml+xml,application/xml;q=0.9,*/*;q=0.8',
        // Many sites refuse whoever doesn't begin as browsers do.
        'user-agent': 'Mozilla/5.0 (compatible; Ombrel)',
      },
    })
    if (!response.ok) {
      await response.body?.cancel()
      throw new FetchError(`${url.host} answered ${response.status}.`)
    }
    const [contentType = '', ...parameters] = (response.headers.get('content-type') ?? '')
      .toLowerCase()
      .split(';')
    return {
      url: response.url || url.href,
      movedTo,
      contentType: contentType.trim(),
      charset: parameters
        .join(';')
        .match(/charset="?([^";\s]+)/)
        ?.at(1),
      bytes: await readLimited(response),
    }
  } catch (error) {
    if (error instanceof FetchError) {
      throw error
    }
    throw new FetchError(
      signal.aborted ? `${url.host} did not answer in time.` : `${url.host} could not be reached.`,
      { cause: error },
    )
  }
}

async function follow(
  url: URL,
  request: RequestInit,
): Promise<{ response: Response; movedTo?: string }> {
  let movedTo: string | undefined
  let isForGood = true
  for (let redirects = 0; ; redirects++) {
    const response = await fetch(url, { ...request, redirect: 'manual' })
    const location = response.headers.get('location')
    if (!/^3/.test(String(response.status)) || !location || redirects === MOST_REDIRECTS) {
      return { response, movedTo }
    }
    await response.body?.cancel()
    url = new URL(location, url)
    isForGood &&= MOVED_FOR_GOOD.includes(response.status)
    if (isForGood) {
      movedTo = url.href
    }
  }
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
  const url = URL.canParse(full) ? new URL(full) : undefined
  if (!url || (url.protocol !== 'http:' && url.protocol !== 'https:') || url.host === '') {
    throw new FetchError('Only addresses of web pages can be saved.')
  }
  if (isWhole || (await isInReach(url))) {
    return url
  }
  const plain = new URL(url.href.replace('https', 'http'))
  return (await isInReach(plain)) ? plain : url
}

const isInReach = (url: URL): Promise<boolean> =>
  fetch(url, {
    method: 'HEAD',
    redirect: 'manual',
    signal: AbortSignal.timeout(PROBE_LIMIT),
  }).then(
    () => true,
    () => false,
  )

async function readLimited(response: Response): Promise<Buffer> {
  const parts: Uint8Array[] = []
  let size = 0
  for await (const part of response.body ?? []) {
    size += part.length
    if (size > SIZE_LIMIT) {
      throw new FetchError('The file is too large.')
    }
    parts.push(part)
  }
  return Buffer.concat(parts)
}
