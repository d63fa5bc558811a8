/**
 * Times for "what changed since": every stamp is later than every time handed out before it, also
 * within one millisecond and when the machine's clock is set back.
 */
export class RevisionClock {
  constructor(private last = 0) {}

  /** For a change. */
  stamp(): number {
    this.last = Math.max(Date.now(), this.last + 1)
    return this.last
  }

  /** For a reader: later changes carry later stamps. */
  now(): number {
    this.last = Math.max(Date.now(), this.last)
    return this.last
  }
}
