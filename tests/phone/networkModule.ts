/*
 * Carries out the app's requests with Node's own `fetch`. A request is made with the response
 * object it is to fill: `start` puts the answer there, and the getters and readers of the response
 * work from then on.
 */
import { buildSettings } from '#/foundations/build/buildSettings'
import { SharedObject } from './sharedObject'

class NativeResponse extends SharedObject {
  answer!: Response

  get _rawHeaders() {
    return [...this.answer.headers]
  }
  get status() {
    return this.answer.status
  }
  get statusText() {
    return this.answer.statusText
  }
  get url() {
    return this.answer.url
  }
  get redirected() {
    return this.answer.redirected
  }
  /**
   * Hands over the whole body at once. A body can be read a single time, so a response is either
   * streamed or read with `arrayBuffer` or `text`.
   */
  async startStreaming() {
    return new Uint8Array(await this.answer.arrayBuffer())
  }
  cancelStreaming() {}
  arrayBuffer() {
    return this.answer.arrayBuffer()
  }
  text() {
    return this.answer.text()
  }
}

interface RequestOptions {
  method: string
  headers: [string, string][]
}

/** The phone's network, on which the local server stands in for the one of releases. */
export function makeNetworkModule(serverAddress: string) {
  class NativeRequest extends SharedObject {
    private readonly cancellation = new AbortController()

    constructor(private readonly response: NativeResponse) {
      super()
    }

    async start(url: string, { method, headers }: RequestOptions, body: Uint8Array | null) {
      // Addresses outside the production origin stay as they are.
      const address = url.replace(buildSettings.productionServerOrigin, serverAddress)
      this.response.answer = await fetch(address, {
        method,
        headers,
        body: body && new Uint8Array(body),
        signal: this.cancellation.signal,
      })
    }

    cancel() {
      // Makes a `start` under way reject; one called afterwards rejects as well, since the signal
      // stays aborted.
      this.cancellation.abort()
    }
  }
  return { NativeRequest, NativeResponse }
}
