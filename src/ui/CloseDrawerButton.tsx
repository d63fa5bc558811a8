/*
 * Shows a header button that closes the drawer by dispatching an action to the navigation object
 * it is given. Without that object the button still appears, but pressing it does nothing.
 */
import { DrawerActions } from '@react-navigation/native'
import { StyleSheet } from 'react-native'
import { HeaderButton } from '#/ui/header/headerButtons'
import { CloseIcon } from '#/ui/icons/icons'

export function CloseDrawerButton({
  navigation,
}: {
  navigation?: { dispatch(action: ReturnType<typeof DrawerActions.closeDrawer>): void }
}) {
  return (
    <HeaderButton
      label="Close"
      icon={CloseIcon}
      style={styles.button}
      onPress={() => navigation?.dispatch(DrawerActions.closeDrawer())}
    />
  )
}

const styles = StyleSheet.create({
  button: { height: 44, marginBottom: 16, alignSelf: 'flex-start', justifyContent: 'center' },
})
