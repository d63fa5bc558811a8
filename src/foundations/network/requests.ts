import { accountWork } from '#/foundations/accountWork'
import {
  CorvalenFetchClientError,
  CorvalenFetchNetworkConnectivityError,
  CorvalenFetchServerError,
  createError,
} from '#/foundations/errors'
import { networkDetector } from '#/foundations/network/networkDetector'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'
import { withTimeLimit } from '#/foundations/network/withTimeLimit'

export { getServerBaseUrl } from '#/foundations/network/serverBaseUrl'

/** What the HTTP clients of phones and browsers say when a request got no answer. */
const CONNECTIVITY_MESSAGES = [
  'connection was lost',
  'could not be loaded',
  'failed to fetch',
  'fetch failed',
  'load failed',
  'network',
  'request failed',
  'timed out',
]

/** For the beginning of any answer; the assistant may think for minutes. Most callers wait less. */
const LONGEST_WAIT_MS = 5 * 60_000

/** For the rest of an answer in JSON, which may fall silent midway. */
const READING_LIMIT_MS = 60_000

/**
 * A request in the name of the signed-in user. Its answer is for them alone: no cache keeps it, and it
 * is given up when their data goes. Only what changes something on the server is heard to its end.
 * Who brings a signal for anything else aborts it also when all has been read: until then it is
 * listened to.
 */
export async function requestWithAuth(url: string, init: RequestInit = {}): Promise<Response> {
  const authorized = await accountWork.run(() => authorize(init))
  const isChange = (init.method ?? 'GET') !== 'GET'
  return isChange
    ? request(url, authorized)
    : accountWork.run((ending) => {
        const signal = init.signal ? endWithFirst(init.signal, ending) : ending
        return request(url, { ...authorized, signal }, !init.signal)
      })
}

/** `AbortSignal.any` is missing in older browsers, and on phones it would go on listening to both. */
function endWithFirst(...signals: AbortSignal[]): AbortSignal {
  const joined = new AbortController()
  const end = () => {
    for (const signal of signals) {
      signal.removeEventListener('abort', end)
    }
    joined.abort(signals.find(({ aborted }) => aborted)?.reason)
  }
  for (const signal of signals) {
    signal.addEventListener('abort', end)
  }
  if (signals.some(({ aborted }) => aborted)) {
    end()
  }
  return joined.signal
}

async function authorize(init: RequestInit): Promise<RequestInit> {
  const headers = new Headers(init.headers)
  headers.delete('MOBILESESSION')
  const sessionId = await sessionIdStore.get()
  if (sessionId) {
    headers.set('MOBILESESSION', sessionId)
  }
  if (init.body instanceof FormData) {
    // The HTTP client names the boundary between the form's parts itself.
    headers.delete('Content-Type')
  } else {
    headers.set('Content-Type', 'application/json')
  }
  if (!globalThis.navigator?.languages) {
    headers.set('Accept-Language', nameLanguages())
  }
  return { cache: 'no-store', ...init, headers }
}

/** Pages are saved in the language of the device, but the HTTP client of phones doesn't say which that is. */
function nameLanguages(): string {
  const { locale } = Intl.DateTimeFormat().resolvedOptions()
  return `${locale},${locale.split('-')[0]};q=0.9,*;q=0.5`
}

function isJson(text: string): boolean {
  try {
    JSON.parse(text)
    return true
  } catch {
    return false
  }
}

/** What stands before the server may say so with a page, and would say it again. */
const TOO_LARGE = 413

/**
 * The networks of hotels and trains answer everything with a page of their own until somebody has signed in there:
 * what was asked for has been neither done nor refused. The server has only data to tell, or nothing, whatever it
 * calls that.
 */
export async function refusePage(response: Response): Promise<Response> {
  const isPage = response.headers.get('Content-Type')?.includes('html')
  if (isPage && response.status !== TOO_LARGE) {
    const text = await withTimeLimit(READING_LIMIT_MS, () => response.clone().text())
    if (text.trim() && !isJson(text)) {
      throw new CorvalenFetchNetworkConnectivityError('A page answers in place of the server')
    }
  }
  return response
}

/**
 * Fails for a refused request and for one without an answer; any other response is the caller's. Who
 * brings a signal decides how long the answer may be read.
 */
export async function request(
  url: string,
  init?: RequestInit,
  isReadingLimited = !init?.signal,
): Promise<Response> {
  let response: Response
  try {
    response = await withTimeLimit(LONGEST_WAIT_MS, () => fetch(url, init))
  } catch (error) {
    throw modifyCaughtError(error)
  }
  if (isReadingLimited) {
    const { json } = response
    response.json = () => withTimeLimit(READING_LIMIT_MS, () => json.call(response))
  }
  return processUnparsedResponse(await refusePage(response))
}

export function processUnparsedResponse(response: Response): Response {
  if (response.status >= 400 && response.status < 500) {
    throw new CorvalenFetchClientError(response)
  }
  if (response.status >= 500 && response.status < 600) {
    throw new CorvalenFetchServerError(response)
  }
  return response
}

/** Whether an error's message says that a request got no answer. */
export const tellsOfMissingNetwork = (message: string): boolean =>
  CONNECTIVITY_MESSAGES.some((text) => message.toLowerCase().includes(text))

export function modifyCaughtError(error: unknown): unknown {
  const isForWantOfNetwork =
    error instanceof Error && !networkDetector.isOnline && tellsOfMissingNetwork(error.message)
  return isForWantOfNetwork ? createError(error, CorvalenFetchNetworkConnectivityError) : error
}
