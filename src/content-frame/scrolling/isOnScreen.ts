/**
 * Whether the target's bounding box overlaps the viewport; merely touching an edge doesn't count.
 */
export function isOnScreen(target: Element | Range): boolean {
  const { top, bottom, left, right } = target.getBoundingClientRect()
  return bottom > 0 && top < innerHeight && right > 0 && left < innerWidth
}
