/*
 * Sorts an error into the kinds that start-up acts on, by its fields and not its class. The first
 * check that fits wins, so a full disk is "full" even if the error also has a `reason`.
 */
import { tellsOfMissingNetwork } from '#/foundations/network/requests'

/** What a person can do about a failed start. */
export type StartUpFailure =
  | { kind: 'backgroundGone' }
  | { kind: 'signedOut' }
  | { kind: 'unreachable' }
  | { kind: 'full' }
  | { kind: 'damaged' }
  | { kind: 'database'; reason: string }
  | { kind: 'other' }

interface ErrorFields {
  message?: string
  name?: string
  reason?: string
  response?: { status?: number }
}

export function getStartUpFailure(error: unknown): StartUpFailure {
  // Null and undefined pass as an object without fields and end as "other".
  const { message = '', name, reason, response } = (error ?? {}) as ErrorFields
  if (message === 'Could not establish connection. Receiving end does not exist.') {
    return { kind: 'backgroundGone' }
  }
  // Errors of the background arrive as copies; some keep their status in the message only.
  const status = response?.status ?? Number(/\b(\d{3}) for /.exec(message)?.[1] ?? 0)
  if (status === 401) {
    return { kind: 'signedOut' }
  }
  // Other statuses from 400 to 499 fall through: asking again wouldn't change the answer to a 404.
  if (
    status >= 500 ||
    status === 429 ||
    name === 'CorvalenFetchNetworkConnectivityError' ||
    tellsOfMissingNetwork(message)
  ) {
    return { kind: 'unreachable' }
  }
  if (name === 'DiskFullError') {
    return { kind: 'full' }
  }
  if (name === 'DiskImageMalformedError') {
    return { kind: 'damaged' }
  }
  // An empty `reason` counts as none.
  return reason ? { kind: 'database', reason } : { kind: 'other' }
}
