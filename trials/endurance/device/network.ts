/*
 * Sends a client's requests through node:http and gives back standard `Response` objects, with the
 * waiting counted in virtual time. `setNetwork` replaces the connection state that every fetch
 * reads. A fetch fails at once while offline; otherwise it takes one step before asking and
 * another before handing over the answer, so the client can end on either side of the exchange.
 */
import { request } from 'node:http'
import type { Network } from '../protocol'
import { virtualTime } from '../virtualTime'
import { takeStep } from './steps'

/** Both ways together. */
const WAY_MS = 40

let network: Network = { isOnline: false }
let reportLateAnswer = () => {}

export function setNetwork(newNetwork: Network, onLateAnswer: () => void): void {
  // A copy, because `fetchThroughNetwork` clears `firstAnswerAfterMs` on it and must not change
  // the caller's object.
  network = { ...newNetwork }
  reportLateAnswer = onLateAnswer
}

interface Answer {
  status: number
  headers: Record<string, string>
  chunks: Buffer[]
  /** The connection ended before the answer did. */
  failure?: Error
}

/** The built-in `fetch` would wait for timers, which run only when this is over. */
const ask = (address: string, { method, headers, body }: RequestInit): Promise<Answer> =>
  new Promise((resolve, reject) => {
    const fields = Object.fromEntries(new Headers(headers))
    const asked = request(address, { method, agent: false, headers: fields }, (response) => {
      const answer: Answer = {
        status: response.statusCode!,
        headers: response.headers as Record<string, string>,
        chunks: [],
      }
      response.on('data', (chunk) => answer.chunks.push(chunk))
      response.on('end', () => resolve(answer))
      // Status and headers have already come, so this resolves: the caller gets a response whose
      // body breaks off after the chunks received so far.
      response.on('error', (failure) => resolve({ ...answer, failure }))
    })
    asked.on('error', () => reject(new TypeError('Failed to fetch')))
    asked.end(body)
  })

function toResponse({ status, headers, chunks, failure }: Answer): Response {
  const body = new ReadableStream({
    pull(controller) {
      const chunk = chunks.shift()
      if (chunk) {
        controller.enqueue(chunk)
      } else if (failure) {
        controller.error(failure)
      } else {
        controller.close()
      }
    },
  })
  // The `Response` constructor throws when a status such as 204 or 304 comes with a body, even an
  // empty stream.
  return new Response([101, 204, 205, 304].includes(status) ? null : body, { status, headers })
}

/** The client's way to the server, in its own time. */
export async function fetchThroughNetwork(
  input: string,
  init: RequestInit = {},
): Promise<Response> {
  if (!network.isOnline) {
    throw new TypeError('Failed to fetch')
  }
  takeStep()
  const lateMs = input.includes('/api/state/') ? network.firstAnswerAfterMs : undefined
  if (lateMs) {
    // Cleared before the first `await`, so that a second request begun meanwhile is not delayed as
    // well.
    network.firstAnswerAfterMs = undefined
    reportLateAnswer()
  }
  const answer = await virtualTime.during(ask(input, init))
  await virtualTime.wait(lateMs ?? WAY_MS)
  takeStep()
  return toResponse(answer)
}
