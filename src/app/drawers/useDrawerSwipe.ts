import type { DrawerNavigation } from '#/app/drawers/drawerNavigation'

/** A phone's drawer follows the finger by itself. */
export function useDrawerSwipe(_navigation: DrawerNavigation, _isEnabled: boolean): object {
  return {}
}
