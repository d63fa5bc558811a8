import { type NavigationContainerRefWithCurrent, StackActions } from '@react-navigation/native'
import { useBackPress } from '#/ui/window/useBackPress'

/** Escape goes back a screen where nothing on the screen takes it. */
export function useBackKey(
  container: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>,
): void {
  useBackPress(true, () => {
    if (container.canGoBack()) {
      // Going back in general would also change tabs.
      container.dispatch(StackActions.pop())
    }
  })
}
