import type { BecomeOnlyInstance } from './types'

/** The phone runs an app once. */
export const becomeOnlyInstance: BecomeOnlyInstance = async () => {}
