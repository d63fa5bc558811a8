import {
  CommonActions,
  DrawerActions,
  type NavigationAction,
  type NavigationProp,
} from '@react-navigation/native'
import { Keyboard } from 'react-native'

export interface DrawerNavigation {
  dispatch(action: NavigationAction): void
}

type Navigate = NavigationProp<ReactNavigation.RootParamList>['navigate']

/** Goes somewhere from a row of the drawer, which gives way to what was chosen. */
export function leaveDrawerFor(navigation: DrawerNavigation): { navigate: Navigate } {
  return {
    navigate: ((name: string, params?: object) => {
      Keyboard.dismiss()
      navigation.dispatch(DrawerActions.closeDrawer())
      navigation.dispatch(CommonActions.navigate(name, params))
    }) as Navigate,
  }
}
