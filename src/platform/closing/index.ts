import type { AskBeforeClosing, IsClosing } from './types'

/** A phone doesn't ask either. */
export const askBeforeClosing: AskBeforeClosing = () => {}

export const isClosing: IsClosing = () => false
