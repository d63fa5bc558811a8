import { isEqual } from 'lodash-es'
import { useEffect } from 'react'
import { useSafeAreaInsets as useWindowInsets } from 'react-native-safe-area-context'
import { setMobileSafeAreaInsets } from '#/store/settings/settings'
import type { SafeAreaInsets } from '#/store/state/stateTree'
import { useSafeAreaInsets } from '#/store/window/safeAreaInsets'

/** Mounted once, by the root: keeps the stored insets in step with the window's. */
export function useSafeAreaInsetsProvider(): void {
  const windowInsets = useWindowInsets()
  const storedInsets = useSafeAreaInsets()
  useEffect(() => {
    if (shouldStoreInsets(windowInsets, storedInsets)) {
      void setMobileSafeAreaInsets(windowInsets)
    }
  }, [windowInsets, storedInsets])
}

/** A window that is still being laid out reports nothing but zeros. */
export function shouldStoreInsets(insets: SafeAreaInsets, stored: SafeAreaInsets): boolean {
  return Object.values(insets).some((inset) => inset !== 0) && !isEqual(insets, stored)
}
