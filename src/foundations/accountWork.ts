/** Nobody needs to hear of it: what was asked for belongs to an account whose data is gone. */
export class AccountGoneError extends Error {
  override name = 'AccountGoneError'

  constructor() {
    super("The account's data has been removed")
  }
}

let ending = new AbortController()

/**
 * What the app does for the account on this device. Once the account's data begins to go, whatever is
 * still on its way ends here, in place of being written, shown or reported.
 */
export const accountWork = {
  /** A start finds it open, and so does whoever signs in after a sign-out in the same run. */
  begin(): void {
    if (ending.signal.aborted) {
      ending = new AbortController()
    }
  },

  end(): void {
    ending.abort(new AccountGoneError())
  },

  get hasEnded(): boolean {
    return ending.signal.aborted
  },

  /** Fails with an `AccountGoneError` when the data is gone before, or has gone meanwhile. */
  async run<T>(work: (signal: AbortSignal) => Promise<T>): Promise<T> {
    const { signal } = ending
    if (!signal.aborted) {
      try {
        const result = await work(signal)
        if (!signal.aborted) {
          return result
        }
      } catch (error) {
        if (!signal.aborted) {
          throw error
        }
      }
    }
    throw new AccountGoneError()
  },
}

/** Takes an error, or its text. */
export const followsFromAccountEnd = (error: unknown): boolean =>
  /^AccountGoneError/.test(String(error)) ||
  (accountWork.hasEnded && /^DatabaseClosedError/.test(String(error)))
