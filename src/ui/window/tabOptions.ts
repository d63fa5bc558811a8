import type { BottomTabNavigationOptions } from '@react-navigation/bottom-tabs'
import type { NavigationProp, ParamListBase, RouteProp } from '@react-navigation/native'

/** In a browser, neither keys nor fingers reach it, and it keeps its layout. A phone passes this over. */
export const HIDDEN = { visibility: 'hidden' } as object

/** For every group of tabs: one that was open before is shown again, not laid out again. */
export function getTabOptions({
  navigation,
  route,
}: {
  navigation: NavigationProp<ParamListBase>
  route: RouteProp<ParamListBase>
}): BottomTabNavigationOptions {
  const { routes, index } = navigation.getState()
  return {
    headerShown: false,
    title: '',
    sceneStyle: routes[index]?.key === route.key ? undefined : HIDDEN,
  }
}
