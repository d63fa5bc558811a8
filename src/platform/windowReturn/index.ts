import type { OnWindowReturn } from './types'

/** A phone's app is left, or it is in front. */
export const onWindowReturn: OnWindowReturn = () => () => {}
