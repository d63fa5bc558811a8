import type { NavigationContainerRefWithCurrent } from '@react-navigation/native'

/** The navigation library itself follows the back button of the phone. */
export function useBackKey(
  _container: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>,
): void {}
