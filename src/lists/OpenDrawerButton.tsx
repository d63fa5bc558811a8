/*
 * Renders a menu button that dispatches the action to open the drawer on the navigation object it
 * is given. Without such an object a press does nothing.
 */
import { DrawerActions, type NavigationProp, type ParamListBase } from '@react-navigation/native'
import { StyleSheet } from 'react-native'
import { HeaderButton } from '#/ui/header/headerButtons'
import { MenuIcon } from '#/ui/icons/icons'

/** Fills the left of a page header. */
export function OpenDrawerButton({ navigation }: { navigation?: NavigationProp<ParamListBase> }) {
  return (
    <HeaderButton
      label="Open menu"
      icon={MenuIcon}
      style={styles.button}
      onPress={() => navigation?.dispatch(DrawerActions.openDrawer())}
    />
  )
}

const styles = StyleSheet.create({
  button: { height: 44, justifyContent: 'center', alignItems: 'flex-start', flexGrow: 1 },
})
