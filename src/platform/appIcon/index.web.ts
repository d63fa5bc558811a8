/*
 * A browser has no launcher, so choosing rejects and reading gives null.
 */
import type { DynamicAppIcon } from './types'

export const setAppIcon: DynamicAppIcon['setAppIcon'] = async () => {
  throw new Error('The choice of an app icon is not available in a browser')
}

export const getAppIcon: DynamicAppIcon['getAppIcon'] = () => null
