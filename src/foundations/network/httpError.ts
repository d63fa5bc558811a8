/** A request that the server refused, with the reason that its answer gives. */
export class HttpError extends Error {
  override name = 'HttpError'
  readonly response: Response
  reason: string | undefined

  constructor(response: Response, reason = '') {
    super(`${response.status} for ${response.url}${reason && ` Reason: ${reason}`}`)
    this.response = response
    this.reason = reason
  }

  /** Only the message survives the way from the background to the foreground, so it holds the reason. */
  async getReasonFromJson(): Promise<void> {
    try {
      const { reason } = await this.response.json()
      this.reason = reason
      if (reason) {
        this.message += ` Reason: ${reason}`
      }
    } catch {
      // An answer without JSON gives no reason; the status still tells what happened.
    }
  }
}
