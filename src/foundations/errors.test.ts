/*
 * Pins how thrown or received values of several shapes become errors, what message a refused
 * request carries, and that a `DeferredPromise` can be awaited but not settled twice.
 */
import { expect, test } from 'vitest'
import {
  CorvalenFetchClientError,
  CorvalenFetchNetworkConnectivityError,
  createError,
  DeferredPromise,
} from '#/foundations/errors'

test.each([
  ['a text', 'broken', { name: 'Error', message: 'broken' }],
  ['null', null, { name: 'Error', message: 'null' }],
  ['a record', { code: 7 }, { name: 'Error', message: '{"code":7}' }],
  [
    'a record of an error',
    { message: 'gone', name: 'HttpError', response: { status: 404 } },
    { name: 'HttpError', message: 'gone', response: { status: 404 } },
  ],
])('%s becomes an error', (_, value, expected) => {
  const error = createError(value)
  expect(error).toBeInstanceOf(Error)
  expect(error).toMatchObject(expected)
})

test('an error of another class keeps its message, one of the same class stays itself', () => {
  // The TypeError is no instance of the wanted class, so a new error is built from its message.
  // Its name sits on the prototype, which `Object.assign` doesn't copy, so the new class keeps its
  // own.
  const error = createError(new TypeError('no way out'), CorvalenFetchNetworkConnectivityError)
  expect(error).toMatchObject({
    name: 'CorvalenFetchNetworkConnectivityError',
    message: 'no way out',
  })
  expect(createError(error, CorvalenFetchNetworkConnectivityError)).toBe(error)
})

test('a refused request tells its status and address', () => {
  const response = { status: 404, url: 'https://a.example/b' } as Response
  expect(new CorvalenFetchClientError(response)).toMatchObject({
    message: '[404] https://a.example/b',
    response,
  })
})

test('a deferred promise settles once', async () => {
  const resolved = new DeferredPromise<number>()
  resolved.resolve(1)
  // The status changes within `resolve` itself, so a second settling throws at once, before
  // anything was awaited.
  expect(() => resolved.reject()).toThrow('Already resolved')
  expect(await resolved).toBe(1)

  const rejected = new DeferredPromise()
  // Nothing may be awaited between this and the `rejects` check below: that check attaches the
  // first handler, and a rejection left without one would be reported as unhandled.
  rejected.reject(new Error('no'))
  expect(() => rejected.resolve()).toThrow('Already rejected')
  await expect(rejected).rejects.toThrow('no')
  expect(rejected.status).toBe('rejected')
})
