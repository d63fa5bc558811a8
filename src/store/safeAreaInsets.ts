import { globalState } from '#/store/globalState'
import type { SafeAreaInsets } from '#/store/stateTree'

/** What the device's edges cover, as last reported by `useSafeAreaInsetsProvider`. */
export function getSafeAreaInsets(): SafeAreaInsets {
  return globalState.getState().client.mobileSafeAreaInsets
}

export function useSafeAreaInsets(): SafeAreaInsets {
  return globalState(({ client }) => client.mobileSafeAreaInsets)
}
