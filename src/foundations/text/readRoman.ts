/**
 * Adds up the signs, taking away one before a larger: xiv is 10 - 1 + 5.
 */
const VALUES: Record<string, number> = { i: 1, v: 5, x: 10, l: 50 }

/** Of small letters, up to 89. */
export const readRoman = (number: string): number =>
  [...number]
    .map((sign) => VALUES[sign]!)
    .reduce((sum, value, index, all) => sum + (value < (all[index + 1] ?? 0) ? -value : value), 0)
