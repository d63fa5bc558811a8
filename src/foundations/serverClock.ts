let known: { time: number; at: number } | undefined

/**
 * How late it is at least. The device's own clock may be set to any day; the server's time comes with
 * every pull, and passes here by a measure that nobody can set.
 */
export const serverClock = {
  set(time: number | string): void {
    const ms = Number(time) || Date.parse(String(time))
    if (ms > (serverClock.now() ?? 0)) {
      known = { time: ms, at: performance.now() }
    }
  },

  /** Nothing before the first pull. */
  now: (): number | undefined => known && Math.floor(known.time + performance.now() - known.at),
}
