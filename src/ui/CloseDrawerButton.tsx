import { DrawerActions } from '@react-navigation/native'
import { StyleSheet, TouchableOpacity } from 'react-native'
import { Haptics } from '#/foundations/haptics'
import { CloseIcon } from '#/ui/icons/icons'
import { SvgIcon } from '#/ui/SvgIcon'
import { useTheme } from '#/ui/theming'
import { HEADER_BUTTON_TOUCH } from '#/ui/touchArea'

export function CloseDrawerButton({
  navigation,
}: {
  navigation?: { dispatch(action: ReturnType<typeof DrawerActions.closeDrawer>): void }
}) {
  const theme = useTheme()
  return (
    <TouchableOpacity
      role="button"
      aria-label="Close"
      style={styles.button}
      {...HEADER_BUTTON_TOUCH}
      onPress={() => {
        void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)
        navigation?.dispatch(DrawerActions.closeDrawer())
      }}
    >
      <SvgIcon svg={CloseIcon} color={theme.iconSecondary} />
    </TouchableOpacity>
  )
}

const styles = StyleSheet.create({
  button: { height: 44, marginBottom: 16, alignSelf: 'flex-start', justifyContent: 'center' },
})
