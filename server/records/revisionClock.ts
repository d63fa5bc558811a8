/** How far the written time may lag behind: the clock is asked with every request. */
const MINUTE = 60_000

/**
 * Times for "what changed since": every stamp is later than every time handed out before it, also
 * within one millisecond and when the machine's clock is set back.
 */
export class RevisionClock {
  private last: number

  /**
   * @param written What `write` was last given in an earlier run.
   * @param write Keeps a time for the next run.
   */
  constructor(
    private written: number,
    private readonly write: (time: number) => void,
  ) {
    this.last = Date.now() < written ? written + MINUTE : 0
  }

  /** For a change. */
  stamp(): number {
    return this.handOut(Math.max(Date.now(), this.last + 1))
  }

  /** For a reader: later changes carry later stamps. */
  now(): number {
    return this.handOut(Math.max(Date.now(), this.last))
  }

  private handOut(time: number): number {
    this.last = time
    if (time > this.written + MINUTE) {
      this.written = time
      this.write(time)
    }
    return time
  }
}
