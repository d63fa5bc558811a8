import type { AskBeforeClosing } from './types'

/** A phone doesn't ask either. */
export const askBeforeClosing: AskBeforeClosing = () => {}
