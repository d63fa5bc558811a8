/**
 * Places in a reading page, as they are stored: a position is "3/0/12:40", the node indices from
 * the deepest to the top level and an offset; a range is two positions joined by ","; a location is
 * one or more ranges joined by "|".
 */

export interface ParsedPosition {
  nodeIndices: number[]
  offset: number
}

export function parseSerializedPosition(position: string): ParsedPosition {
  const [indices = '', offset = ''] = position.split(':')
  return {
    nodeIndices:
      indices === '' ? [] : indices.split('/').map((index) => Number.parseInt(index, 10)),
    offset: Number.parseInt(offset, 10),
  }
}

export const unparseSerializedPosition = (nodeIndices: number[], offset: number): string =>
  `${nodeIndices.join('/')}:${offset}`

export function splitSerializedRange(range: string): { start: string; end: string } {
  const [, start, end] = /^([^,]+),([^,{]+)(?:\{[^}]+\})?$/.exec(range) ?? []
  if (start === undefined || end === undefined) {
    throw new Error('Failed to parse serialized location')
  }
  return { start, end }
}

/** Which child of the page's root holds the position; nothing when it lies in the root itself. */
export const extractTopLevelNodeIndex = (position: string): number | undefined =>
  parseSerializedPosition(position).nodeIndices.at(-1)

/** For sorting by place in the document; nothing when either has no place. */
export function compareSerializedLocations(
  a: string | null | undefined,
  b: string | null | undefined,
): number | undefined {
  const pathA = toAbsolutePath(a)
  const pathB = toAbsolutePath(b)
  if (pathA.length === 0 || pathB.length === 0) {
    return undefined
  }
  for (let i = 0; i < Math.max(pathA.length, pathB.length); i++) {
    const difference = (pathA[i] ?? 0) - (pathB[i] ?? 0)
    if (difference !== 0) {
      return difference
    }
  }
  return 0
}

/** The indices of a location's start from the root down, then its offset. */
function toAbsolutePath(location: string | null | undefined): number[] {
  const start = location?.split(',')[0]
  if (!start) {
    return []
  }
  const { nodeIndices, offset } = parseSerializedPosition(start)
  return [...nodeIndices.reverse(), offset].filter((entry) => !Number.isNaN(entry))
}
