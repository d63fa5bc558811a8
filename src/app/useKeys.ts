import type { NavigationContainerRefWithCurrent } from '@react-navigation/native'

/** The navigation library itself follows the back button of the phone. */
export function useKeys(
  _container: NavigationContainerRefWithCurrent<ReactNavigation.RootParamList>,
): void {}
