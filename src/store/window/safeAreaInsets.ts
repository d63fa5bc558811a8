import { globalState } from '#/store/state/globalState'
import type { SafeAreaInsets } from '#/store/state/stateTree'

/** What the device's edges cover, as last reported by `useSafeAreaInsetsProvider`. */
export function getSafeAreaInsets(): SafeAreaInsets {
  return globalState.getState().client.mobileSafeAreaInsets
}

export function useSafeAreaInsets(): SafeAreaInsets {
  return globalState(({ client }) => client.mobileSafeAreaInsets)
}
