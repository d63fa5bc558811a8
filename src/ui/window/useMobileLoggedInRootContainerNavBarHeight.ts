import { globalState } from '#/store/state/globalState'

/** What the tab bar covers at the bottom of every screen under it. */
export function useMobileLoggedInRootContainerNavBarHeight(): number {
  return globalState((state) => state.client.mobileHomeNavBarHeight)
}
