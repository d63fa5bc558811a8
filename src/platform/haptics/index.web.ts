import type { HapticEngine } from './types'

/** Browsers on a desk can't be felt. */
export const hapticEngine: HapticEngine = { selection: () => {} }
