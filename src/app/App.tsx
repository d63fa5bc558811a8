/*
 * Starts the app's services when the module loads, then draws the providers with the navigator and
 * its companions inside. `App` holds back all of that until the login state is known.
 * `UnthemedApp` is a component of its own so that its hooks run beneath the providers.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { GestureHandlerRootView } from 'react-native-gesture-handler'
import { SafeAreaProvider } from 'react-native-safe-area-context'
import { FpsCounter } from '#/app/FpsCounter'
import { followAppState } from '#/app/followAppState'
import { LoadingScreen } from '#/app/LoadingScreen'
import { RootNavigator } from '#/app/RootNavigator'
import { start } from '#/app/start'
import { DisplayTheme } from '#/foundations/screenEnums'
import { setAlertColorScheme } from '#/platform/alerts'
import { setNavigationBarButtons } from '#/platform/navigationBar'
import { resetOmbrelContainerMounted } from '#/reading/opening/documentNavigation'
import { DocumentOmbrelAnimationContextProviders } from '#/reading/opening/overlay'
import { closeAllMobileSubmenus } from '#/store/sheets'
import { globalState } from '#/store/state/globalState'
import { useSafeAreaInsetsProvider } from '#/store/window/useSafeAreaInsetsProvider'
import { useStillTransitions } from '#/ui/motion/useStillTransitions'
import { ThemeProvider } from '#/ui/ThemeProvider'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useThemeType } from '#/ui/theming'
import { Toast } from '#/ui/toast/Toast'
import { setDefaultOrientation } from '#/ui/window/orientation'
import { noteTouch, TouchGuard } from '#/ui/window/TouchGuard'

// Comes before the first render, and not before the stores are loaded, because `Root` requires
// this module only then.
start()

export function App() {
  const isLoggedIn = globalState((state) => state.mobileLoggedIn)
  useEffect(followAppState, [])
  // `void` keeps the result from reaching React, which would take it for a cleanup function.
  useEffect(() => void setDefaultOrientation(), [])

  // Null means not known yet. The navigator takes its first route only once, when it mounts, so it
  // must not mount on a guess.
  if (isLoggedIn === null) {
    return <View style={styles.app} />
  }
  return (
    <SafeAreaProvider>
      <GestureHandlerRootView style={styles.app}>
        <DocumentOmbrelAnimationContextProviders>
          <ThemeProvider>
            <UnthemedApp isLoggedIn={isLoggedIn} />
          </ThemeProvider>
        </DocumentOmbrelAnimationContextProviders>
      </GestureHandlerRootView>
    </SafeAreaProvider>
  )
}

function UnthemedApp({ isLoggedIn }: { isLoggedIn: boolean }) {
  const isOnboarded = globalState(({ persistent }) => persistent.onboardedAt !== null)
  const themeType = useThemeType()
  // Before the reading screen, which is drawn further down, says that it is there.
  useState(beginScreen)
  useSafeAreaInsetsProvider()
  useStillTransitions()
  useEffect(() => {
    // Buttons stand out from the theme while alerts match it: `Default` gets dark buttons but
    // light alerts.
    setNavigationBarButtons(themeType === DisplayTheme.Default ? 'dark' : 'light')
    setAlertColorScheme(themeType === DisplayTheme.Default ? 'light' : 'dark')
  }, [themeType])
  // A capture handler is asked from the outermost view inwards, so `noteTouch` hears of a touch
  // before the views within do.
  return (
    <View style={styles.app} onStartShouldSetResponderCapture={noteTouch}>
      {isLoggedIn && isOnboarded ? <LoadingScreen /> : null}
      <Toast />
      <FpsCounter />
      <RootNavigator isLoggedIn={isLoggedIn} isOnboarded={isOnboarded} />
      <TouchGuard />
    </View>
  )
}

/** Android may end the app's screen and make a new one, which starts at the first tab, while the code runs on. */
function beginScreen(): void {
  // Called as the initialiser of a `useState`, so it runs during the first render of a mount,
  // ahead of the effects of all children.
  resetOmbrelContainerMounted()
  void closeAllMobileSubmenus()
}

const styles = StyleSheet.create({
  app: { flex: 1, backgroundColor: BASE_COLORS.black },
})
