import type { AskBeforeClosing } from './types'

export const askBeforeClosing: AskBeforeClosing = () => {}
