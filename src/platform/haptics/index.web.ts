import type { HapticEngine } from './types'

export { ImpactFeedbackStyle } from './types'

/** Browsers on a desk can't be felt. */
export const hapticEngine: HapticEngine = { impact: () => {}, selection: () => {} }
