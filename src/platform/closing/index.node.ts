/*
 * Here nothing is ever asked, and closing is never reported.
 */
import type { AskBeforeClosing, IsClosing } from './types'

export const askBeforeClosing: AskBeforeClosing = () => {}

export const isClosing: IsClosing = () => false
