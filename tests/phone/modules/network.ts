/*
 * Carries the app's requests to the device's fetch and hands the answers back as native objects.
 * The app makes a NativeResponse, passes it to a NativeRequest and calls start, which fills the
 * response in. After that the body can be read once, either as a stream of events or as a whole.
 */
import type { Device } from '../device'
import type { Run } from '../engine'
import { SharedObject } from './sharedObject'

class NativeResponse extends SharedObject {
  /**
   * These three are unset until NativeRequest.start gives them. The answer comes last, when the
   * fetch has resolved, and the getters below fail before that.
   */
  answer!: Response
  device!: Device
  run!: Run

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
    // Not awaited: the app gets null at once and the parts follow as events. Errors are caught
    // inside, so the loose promise can't reject.
    void this.stream()
    return null
  }
  private async stream() {
    try {
      // An answer without a body has no parts and goes straight to didComplete.
      for await (const part of this.answer.body ?? []) this.emit('didReceiveResponseData', part)
      this.emit('didComplete')
    } catch (error) {
      this.emit('didFailWithError', String(error))
    }
  }
  cancelStreaming() {}
  /** Of an answer that breaks off, what has come counts as the whole. */
  private async read() {
    const parts: Uint8Array[] = []
    try {
      for await (const part of this.answer.body ?? []) parts.push(part)
    } catch (error) {
      const { message, cause } = error as Error
      // The break is noted on the device instead of thrown, so a test can find it there although
      // the app sees a normal end.
      this.device.brokenAnswers.push(`${this.answer.url}: ${message}${cause ? ` (${cause})` : ''}`)
    }
    return Buffer.concat(parts)
  }
  async arrayBuffer() {
    // A Buffer may be a slice of a larger shared block. Copying it first gives an ArrayBuffer with
    // just these bytes.
    return new Uint8Array(await this.run.answer(this.read())).buffer
  }
  async text() {
    return (await this.run.answer(this.read())).toString()
  }
}

interface RequestOptions {
  method: string
  headers: [string, string][]
}

export function makeNetworkModule(device: Device, run: Run) {
  class NativeRequest extends SharedObject {
    private readonly cancellation = new AbortController()

    constructor(private readonly response: NativeResponse) {
      super()
    }

    async start(url: string, { method, headers }: RequestOptions, body: Uint8Array | null) {
      // The app made the response without a device or run, which its reading methods need later.
      Object.assign(this.response, { device, run })
      const answer = device.fetch(url, {
        method,
        headers,
        body: body && new Uint8Array(body),
        signal: this.cancellation.signal,
      })
      this.response.answer = await run.answer(answer)
    }

    cancel() {
      // The signal is the one that start passes to fetch, so this reaches a request that is under
      // way.
      this.cancellation.abort()
    }
  }
  return { NativeRequest, NativeResponse }
}
