type ErrorClass<E extends Error> = new (message: string) => E

/** The JSON text of any value; a text stays as it is. */
export function stringifySafe(value: unknown): string {
  return typeof value === 'string' ? value : JSON.stringify(value)
}

/** Makes an error of whatever was thrown or received, plain records of errors included. */
export function createError(value: unknown): Error
export function createError<E extends Error>(value: unknown, ErrorClass: ErrorClass<E>): E
export function createError(value: unknown, ErrorClass: ErrorClass<Error> = Error): Error {
  if ((typeof value === 'object' && value !== null) || typeof value === 'function') {
    if (value instanceof ErrorClass) {
      return value
    }
    if ('message' in value && typeof value.message === 'string') {
      return Object.assign(new ErrorClass(value.message), value)
    }
  }
  return new ErrorClass(stringifySafe(value))
}

/** A promise that somebody else settles later. */
export class DeferredPromise<T = void> implements Promise<T> {
  readonly [Symbol.toStringTag] = 'Promise'
  status: 'pending' | 'resolved' | 'rejected' = 'pending'

  readonly resolve: (value: T | PromiseLike<T>) => void
  readonly reject: (reason?: unknown) => void
  // biome-ignore lint/suspicious/noThenProperty: it is awaited like a promise
  readonly then: Promise<T>['then']
  readonly catch: Promise<T>['catch']
  readonly finally: Promise<T>['finally']

  constructor() {
    let resolve!: (value: T | PromiseLike<T>) => void
    let reject!: (reason?: unknown) => void
    const promise = new Promise<T>((resolvePromise, rejectPromise) => {
      resolve = resolvePromise
      reject = rejectPromise
    })
    // biome-ignore lint/suspicious/noThenProperty: it is awaited like a promise
    this.then = promise.then.bind(promise)
    this.catch = promise.catch.bind(promise)
    this.finally = promise.finally.bind(promise)
    this.resolve = (value) => {
      this.assertIsPending()
      resolve(value)
      this.status = 'resolved'
    }
    this.reject = (reason) => {
      this.assertIsPending()
      reject(reason)
      this.status = 'rejected'
    }
  }

  private assertIsPending(): void {
    if (this.status === 'rejected') {
      throw new Error('Already rejected')
    }
    if (this.status === 'resolved') {
      throw new Error('Already resolved')
    }
  }
}

class CorvalenFetchResponseError extends Error {
  readonly response: Response

  constructor(response: Response) {
    super(`[${response.status}] ${response.url}`)
    this.response = response
  }
}

/** The server refused the request: its status is 400 to 499. */
export class CorvalenFetchClientError extends CorvalenFetchResponseError {
  override name = 'CorvalenFetchClientError'
}

/** The server failed: its status is 500 to 599. */
export class CorvalenFetchServerError extends CorvalenFetchResponseError {
  override name = 'CorvalenFetchServerError'
}

/** The request never reached the server: the device is offline, or its network answered with a page of its own. */
export class CorvalenFetchNetworkConnectivityError extends Error {
  override name = 'CorvalenFetchNetworkConnectivityError'
}
