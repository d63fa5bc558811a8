/** Since when a browser has shown a list's cell at its present place. */
const drawnSince = new WeakMap<Element, number>()

export function noteNewPlace(cell: Element): void {
  drawnSince.set(cell, Number.POSITIVE_INFINITY)
  // No later: a busy page hears of touches before its timers, and those on what is drawn count.
  requestAnimationFrame((time) => drawnSince.set(cell, time))
}

/** A busy page hears of a touch late: what lies there by then may not be what the finger came down on. */
export const wasDrawnAt = (cell: Element | null, time: number): boolean =>
  !cell || time >= (drawnSince.get(cell) ?? 0)
