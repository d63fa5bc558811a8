/*
 * Offers sign-in by email or by Amazon in a bottom sheet whose open state lives in the store.
 * Either button hands its path to `openAuthBrowserSafe`, with `finish` as the callback for a
 * completed login. `finish` closes the sheet and then enters the app. It also runs without a press
 * when the profile in the store is marked as impersonated.
 */
import { useNavigation } from '@react-navigation/native'
import { useEffect } from 'react'
import { StyleSheet, View } from 'react-native'
import { SubMenu } from '#/foundations/screenEnums'
import { AMAZON_YELLOW, AuthButton } from '#/sign-in/AuthButton'
import { AuthSheetHeader } from '#/sign-in/AuthSheetHeader'
import { ParcelIcon } from '#/sign-in/drawings'
import { enterApp } from '#/sign-in/session/enterApp'
import { openAuthBrowserSafe, SIGN_IN_PATHS } from '#/sign-in/session/signInFlow'
import { setMobileSubmenuOpen, useMobileSubmenuOpen } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { SvgIcon } from '#/ui/SvgIcon'
import { BottomSheet } from '#/ui/sheet/BottomSheet'
import { DARK_THEME, LIGHT_THEME } from '#/ui/themes/themes'

const close = () => void setMobileSubmenuOpen(SubMenu.Login, false)

export function LoginSheet() {
  const navigation = useNavigation()
  const isOpen = useMobileSubmenuOpen(SubMenu.Login)
  // A profile that has not loaded yet gives false, so nothing happens until one arrives with the
  // mark.
  const isImpersonating = globalState(({ client }) => client.profile?.is_i === true)

  // Leaving the screen does not itself reset the sheet's stored open state, so it is closed here
  // first.
  const finish = () => {
    close()
    navigation.dispatch(enterApp)
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies(finish): once is enough
  useEffect(() => {
    // Runs on mount and when the flag changes, not on each render; otherwise `enterApp` would be
    // dispatched again with every redraw.
    if (isImpersonating) {
      finish()
    }
  }, [isImpersonating])

  const signIn = (path: string) =>
    void openAuthBrowserSafe(path, navigation, { onLoggedIn: finish })

  return (
    <BottomSheet
      isOpen={isOpen}
      label="Welcome back!"
      openHeight={350}
      onClose={close}
      style={styles.sheet}
      topRowStyle={styles.sheet}
      topRowComponent={
        <AuthSheetHeader
          title="Welcome back!"
          subtitle="Sign in with your Corvalen account"
          onClose={close}
        />
      }
    >
      <View style={styles.body}>
        <AuthButton
          text="Sign in with your email address"
          size={16}
          color={DARK_THEME.text}
          backgroundColor={LIGHT_THEME.bgInteractive}
          onPress={() => signIn(SIGN_IN_PATHS.email)}
        />
        <AuthButton
          text="Sign in with Amazon"
          size={16}
          color={LIGHT_THEME.black}
          backgroundColor={AMAZON_YELLOW}
          icon={<SvgIcon svg={ParcelIcon} color="black" />}
          onPress={() => signIn(SIGN_IN_PATHS.amazon)}
        />
      </View>
    </BottomSheet>
  )
}

const styles = StyleSheet.create({
  sheet: { backgroundColor: LIGHT_THEME.backgroundPrimary },
  body: { width: '100%', padding: 16, gap: 12, backgroundColor: LIGHT_THEME.backgroundPrimary },
})
