/** The same numbers for the same seed, each from 0 to below 1. */
export function seededRandom(seed: number): () => number {
  // A seed of 0 works too: the state is stepped before its first use.
  let state = (seed * 2654435761) >>> 0
  return () => {
    state = (state + 0x6d2b79f5) >>> 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 4294967296
  }
}

/**
 * Takes whole coordinates, since Math.imul drops fractions. A corner gets the same value from each
 * cell around it, so the cells join up.
 */
function lattice(x: number, y: number, seed: number): number {
  let mixed = Math.imul(x, 374761393) + Math.imul(y, 668265263) + Math.imul(seed, 1274126177)
  mixed = Math.imul(mixed ^ (mixed >>> 13), 1274126177)
  return ((mixed ^ (mixed >>> 16)) >>> 0) / 4294967296
}

/**
 * The slope is 0 at both ends, so neighbouring cells meet without a crease; 0.25 gives 0.15625.
 */
const ease = (t: number) => t * t * (3 - 2 * t)

/** Smooth hills and valleys from 0 to 1 over the plane. */
export function noise(x: number, y: number, seed: number): number {
  // Rounds down, not towards zero, so negative places work: -0.3 lies in the cell from -1, 0.7
  // across.
  const left = Math.floor(x)
  const top = Math.floor(y)
  const across = ease(x - left)
  const down = ease(y - top)
  const above = lattice(left, top, seed) * (1 - across) + lattice(left + 1, top, seed) * across
  const below =
    lattice(left, top + 1, seed) * (1 - across) + lattice(left + 1, top + 1, seed) * across
  return above * (1 - down) + below * down
}

/** Noise with ever finer detail on it. */
export function roughNoise(x: number, y: number, seed: number, octaves = 4): number {
  let sum = 0
  let weight = 1
  let total = 0
  for (let octave = 0, scale = 1; octave < octaves; octave += 1, scale *= 2) {
    sum += noise(x * scale, y * scale, seed + octave) * weight
    total += weight
    weight /= 2
  }
  // Four octaves weigh 1.875 together; dividing by that keeps the result from 0 to 1. No octaves
  // would give 0 / 0.
  return sum / total
}
