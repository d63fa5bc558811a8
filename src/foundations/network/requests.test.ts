/*
 * Sends requests through a mocked fetch and checks what callers get: the response, or an error
 * sorted by status, body or failure message. Later tests look at the headers sent, at what the end
 * of the account stops, and at the time limits, for which they use fake timers. The mock, the
 * network status, the stored session and the account's state are shared by the whole file. Hooks
 * restore the status and the session, but a test that ends the account has to begin it again
 * itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { accountWork } from '#/foundations/accountWork'
import { NetworkStatus, networkDetector } from '#/foundations/network/networkDetector'
import { request, requestWithAuth } from '#/foundations/network/requests'
import { sessionIdStore } from '#/foundations/network/sessionIdStore'

const fetchMock = vi.fn<typeof fetch>()

beforeEach(() => {
  vi.stubGlobal('fetch', fetchMock)
  networkDetector.status = NetworkStatus.Online
})
afterEach(async () => {
  vi.unstubAllGlobals()
  await sessionIdStore.clear()
})

test.each([
  [200, undefined],
  [302, undefined],
  [404, 'CorvalenFetchClientError'],
  [503, 'CorvalenFetchServerError'],
])('an answer with status %i', async (status, errorName) => {
  const response = new Response(null, { status })
  fetchMock.mockResolvedValue(response)
  const result = await request('https://a.example/').catch((error: unknown) => error)
  if (errorName) {
    expect(result).toMatchObject({ name: errorName, response: { status } })
  } else {
    expect(result).toBe(response)
  }
})

// The HTML label only causes the body to be looked at. Text that is neither blank nor JSON then
// counts as a foreign page, whatever the status, except for 413.
test.each([
  [200, '<!DOCTYPE html><h1>Sign in</h1>', 'no answer'],
  [200, '<script>location.href = "http://hotel.example/login"</script>', 'no answer'],
  [200, 'Please sign in at the desk', 'no answer'],
  [200, '', 'taken'],
  [200, '{"exists": true}', 'taken'],
  [401, '<html><h1>Sign in</h1></html>', 'no answer'],
  [403, 'This site is blocked', 'no answer'],
  [511, '<html><h1>Sign in</h1></html>', 'no answer'],
  [401, '{"error": "Please sign in."}', 'refused'],
  [403, '', 'refused'],
  // Also by what stands before the server, which would refuse the same again.
  [413, '<html><h1>Request Entity Too Large</h1></html>', 'refused'],
])('%i with "%s", called a page, is %s', async (status, text, outcome) => {
  const headers = { 'Content-Type': 'text/html; charset=utf-8' }
  fetchMock.mockResolvedValue(new Response(text, { status, headers }))
  const [answer] = await Promise.allSettled([request('https://a.example/')])
  expect(answer).toMatchObject(
    {
      taken: { value: { status } },
      refused: { reason: { name: 'CorvalenFetchClientError', response: { status } } },
      'no answer': { reason: { name: 'CorvalenFetchNetworkConnectivityError' } },
    }[outcome]!,
  )
  const { value, reason } = answer as { value?: Response; reason?: { response?: Response } }
  // The check for a page reads a clone, so the body must still be readable here. A connectivity
  // error carries no response, which gives undefined.
  expect(await (value ?? reason?.response)?.text()).toBe(outcome === 'no answer' ? undefined : text)
})

// Both conditions are needed for a connectivity error: the detector says offline, and the message
// holds a known phrase in any case of letters.
test.each([
  ['NETWORK request broke', NetworkStatus.Offline, 'CorvalenFetchNetworkConnectivityError'],
  ['NETWORK request broke', NetworkStatus.Online, 'TypeError'],
  [
    'fetch failed: Unable to resolve host "a.example"',
    NetworkStatus.Offline,
    'CorvalenFetchNetworkConnectivityError',
  ],
  ['certificate expired', NetworkStatus.Offline, 'TypeError'],
])('"%s" while %s is a %s', async (message, status, name) => {
  networkDetector.status = status
  fetchMock.mockRejectedValue(new TypeError(message))
  await expect(request('https://a.example/')).rejects.toMatchObject({ name, message })
})

async function sentHeaders(init?: RequestInit) {
  fetchMock.mockResolvedValue(new Response())
  await requestWithAuth('https://a.example/', init)
  // Headers lists its names in lower case, so the expectations below are written that way.
  return Object.fromEntries(fetchMock.mock.lastCall![1]!.headers as Headers)
}

test('a phone names its language, as a browser does by itself', async () => {
  // For "en-US" the header is "en-US,en;q=0.9,*;q=0.5"; \1 demands that the second entry repeat
  // the bare language.
  expect(await sentHeaders({})).toMatchObject({
    'accept-language': expect.stringMatching(/^(\w+)(-\w+)*,\1;q=0.9,\*;q=0.5$/),
  })
  vi.stubGlobal('navigator', { languages: ['de'] })
  expect(await sentHeaders({})).not.toHaveProperty('accept-language')
})

test('the session goes with a request, and the body is JSON unless it is a form', async () => {
  vi.stubGlobal('navigator', { languages: ['de'] })
  // The caller's session header must vanish even when no session is stored, and its content type
  // must give way.
  const headers = { 'Content-Type': 'text/plain', MOBILESESSION: 'forged', 'X-Own': '1' }
  expect(await sentHeaders({ headers })).toEqual({
    'content-type': 'application/json',
    'x-own': '1',
  })

  await sessionIdStore.set('abc')
  expect(await sentHeaders({ headers })).toMatchObject({ mobilesession: 'abc' })
  expect(await sentHeaders({ headers, body: new FormData() })).toEqual({
    mobilesession: 'abc',
    'x-own': '1',
  })
})

test('once the account goes, nothing more is asked or read; a change under way is heard out', async () => {
  let answer = (_response: Response) => {}
  // The reset drops earlier calls, so the counts and indexes below refer to this test alone. Both
  // requests share one promise, so a single answer settles them.
  fetchMock.mockReset().mockReturnValue(new Promise((resolve) => (answer = resolve)))
  const reading = requestWithAuth('https://a.example/')
  const change = requestWithAuth('https://a.example/', { method: 'POST' })
  // Each request reads the session id before it calls fetch. The account may end only after both
  // are sent, or the change would be refused too.
  await vi.waitFor(() => expect(fetchMock).toHaveBeenCalledTimes(2))

  accountWork.end()
  answer(new Response('{}'))
  const isGone = { name: 'AccountGoneError' }
  await expect(reading).rejects.toMatchObject(isGone)
  // An answer that has begun to arrive ends too.
  expect(fetchMock.mock.calls[0]![1]?.signal?.aborted).toBe(true)
  expect((await change).status).toBe(200)
  await expect(requestWithAuth('https://a.example/')).rejects.toMatchObject(isGone)

  accountWork.begin()
  expect((await requestWithAuth('https://a.example/')).status).toBe(200)
  // Two calls came before the end and one after the new beginning; the request made in between
  // never reached fetch.
  expect(fetchMock).toHaveBeenCalledTimes(3)
})

test('a request with a signal of its own ends by that one as well as with the account', async () => {
  accountWork.begin()
  fetchMock.mockReset().mockImplementation(async () => new Response())
  const controllers = [new AbortController(), new AbortController()]
  for (const { signal } of controllers) {
    await requestWithAuth('https://a.example/', { signal })
  }
  // These are the joined signals that fetch received, not the callers' own.
  const [first, second] = fetchMock.mock.calls.map(([, init]) => init!.signal!)
  controllers[0]!.abort()
  expect([first!.aborted, second!.aborted]).toEqual([true, false])
  accountWork.end()
  expect(second!.reason).toMatchObject({ name: 'AccountGoneError' })
  // Later tests need a running account, or their requests would be refused.
  accountWork.begin()
})

test('an answer that never begins is waited for no longer than five minutes', async () => {
  vi.useFakeTimers()
  fetchMock.mockReturnValue(new Promise(() => {}))
  // Catching at once turns the failure into text and keeps it from being an unhandled rejection
  // while the clock moves.
  const failure = request('https://a.example/').catch(String)
  await vi.advanceTimersByTimeAsync(5 * 60_000)
  vi.useRealTimers()
  // A settled failure wins the race because it stands first; otherwise the plain text does, so the
  // test cannot hang.
  expect(await Promise.race([failure, 'still waiting'])).toMatch('timed out')
})

test('an answer that stops midway is read no longer than a minute, unless its caller gives it up', async () => {
  vi.useFakeTimers()
  // A body can be read only once, so each call gets its own. It delivers one brace and never
  // closes.
  fetchMock.mockImplementation(
    async () =>
      new Response(new ReadableStream({ start: (body) => body.enqueue(Buffer.from('{')) })),
  )
  // The first two bring no signal and get the reading limit; the third brings one, so its caller
  // decides how long to read.
  const inits = [{}, { method: 'POST' }, { signal: new AbortController().signal }]
  const failures = inits.map(async (init) => {
    const response = await requestWithAuth('https://a.example/', init)
    return response.json().catch(String)
  })
  await vi.advanceTimersByTimeAsync(60_000)
  vi.useRealTimers()
  const outcomes = failures.map((failure) => Promise.race([failure, 'still waiting']))
  const timedOut = expect.stringContaining('timed out')
  expect(await Promise.all(outcomes)).toEqual([timedOut, timedOut, 'still waiting'])
})
