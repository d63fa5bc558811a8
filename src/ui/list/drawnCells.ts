/** Since when a browser has shown a list's cell at its present place. */
const drawnSince = new WeakMap<Element, number>()

export function noteNewPlace(cell: Element): void {
  drawnSince.set(cell, Number.POSITIVE_INFINITY)
  // The frame itself takes a while on a slow phone.
  requestAnimationFrame(() => setTimeout(() => drawnSince.set(cell, performance.now())))
}

/** A busy page hears of a touch late: what lies there by then may not be what the finger came down on. */
export const wasDrawnAt = (cell: Element | null, time: number): boolean =>
  !cell || time >= (drawnSince.get(cell) ?? 0)
