import { DrawerActions, type NavigationProp, type ParamListBase } from '@react-navigation/native'
import { StyleSheet, TouchableOpacity } from 'react-native'
import { MenuIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

/** Fills the left of a page header. */
export function OpenDrawerButton({ navigation }: { navigation?: NavigationProp<ParamListBase> }) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label="Open menu"
      {...HEADER_BUTTON_TOUCH}
      style={styles.button}
      onPress={() => navigation?.dispatch(DrawerActions.openDrawer())}
    >
      <SvgIcon svg={MenuIcon} color={theme.iconSecondary} />
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: { height: 44, justifyContent: 'center', alignItems: 'flex-start', flexGrow: 1 },
})
