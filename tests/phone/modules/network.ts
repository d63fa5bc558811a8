import type { Device } from '../device'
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

export function makeNetworkModule(device: Device) {
  class NativeRequest extends SharedObject {
    private readonly cancellation = new AbortController()

    constructor(private readonly response: NativeResponse) {
      super()
    }

    async start(url: string, { method, headers }: RequestOptions, body: Uint8Array | null) {
      this.response.answer = await device.fetch(url, {
        method,
        headers,
        body: body && new Uint8Array(body),
        signal: this.cancellation.signal,
      })
    }

    cancel() {
      this.cancellation.abort()
    }
  }
  return { NativeRequest, NativeResponse }
}
