let lastTimestamp = 0

/**
 * Changes are sent and replayed in the order of their timestamps. These therefore never go back,
 * even when the device's clock does; among equal ones the ids tell the order.
 */
export function takeTimestamp(): number {
  lastTimestamp = Math.max(lastTimestamp, Date.now())
  return lastTimestamp
}

/** For changes from an earlier start, whose ids may be ahead of this one's too. */
export function keepTimestampsAfter(timestamp: number): void {
  lastTimestamp = Math.max(lastTimestamp, timestamp + 1)
}
