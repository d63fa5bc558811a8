/*
 * Checks which kind `getStartUpFailure` gives for errors in the forms in which they arrive: plain
 * objects, a real `Error`, and no error at all.
 */
import { expect, test } from 'vitest'
import { getStartUpFailure } from '#/syncing/foreground/startUp/startUpFailure'

// The status counts wherever it stands: the second row has 401 in `response`, the third only in
// its text, before " for ". A 404 is neither 401, 429 nor at least 500, and without a `reason` it
// ends as "other".
test.each([
  [{ message: 'Could not establish connection. Receiving end does not exist.' }, 'backgroundGone'],
  [{ message: '[401] https://corvalen.example/state', response: { status: 401 } }, 'signedOut'],
  [{ message: '401 for https://corvalen.example/state Reason: expired' }, 'signedOut'],
  [{ message: '[503] https://corvalen.example/state', response: { status: 503 } }, 'unreachable'],
  [{ message: '[429] https://corvalen.example/state', response: { status: 429 } }, 'unreachable'],
  [{ message: '502 for https://corvalen.example/state' }, 'unreachable'],
  [{ message: 'Failed to fetch' }, 'unreachable'],
  [{ message: 'x', name: 'CorvalenFetchNetworkConnectivityError' }, 'unreachable'],
  // A copy, as errors of the background arrive.
  [{ message: 'database or disk is full', name: 'DiskFullError' }, 'full'],
  [{ message: 'file is not a database', name: 'DiskImageMalformedError' }, 'damaged'],
  [{ message: 'The form of the data changed', reason: 'schema' }, 'database'],
  [{ message: '[404] https://corvalen.example/state', response: { status: 404 } }, 'other'],
  [new Error('no such table: documents'), 'other'],
  [undefined, 'other'],
])('%j is of the kind "%s"', (error, kind) => {
  expect(getStartUpFailure(error).kind).toBe(kind)
})
