import type { NavigationBar } from './types'

/** A browser has its buttons outside the page. */
export const setNavigationBarButtons: NavigationBar['setNavigationBarButtons'] = () => {}
