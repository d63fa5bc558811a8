/*
 * Lays out the welcome picture and two buttons, with the login and sign-up sheets mounted beside
 * them. The buttons do no signing in themselves: they open a sheet through the store, and the
 * sheet takes it from there. One animated value drives the whole entrance, the welcome part in its
 * first half and the buttons in its second.
 */
import { Animated, StyleSheet, View } from 'react-native'
import { AuthButton } from '#/sign-in/AuthButton'
import { Glow, Logo } from '#/sign-in/drawings'
import { earlyFade, lateFade, rise, slideIn, useEntrance } from '#/sign-in/entrance'
import { LoginSheet } from '#/sign-in/LoginSheet'
import { SignupSheet } from '#/sign-in/SignupSheet'
import { openLoginSheet, openSignupSheet } from '#/store/sheets'
import { BehindSheets } from '#/ui/sheet/BehindSheets'
import { ThemedText } from '#/ui/text/ThemedText'
import { BASE_COLORS } from '#/ui/themes/palette'
import { DARK_THEME } from '#/ui/themes/themes'
import { useTheme } from '#/ui/theming'
import { QVSafeAreaView } from '#/ui/window/QVSafeAreaView'

/** What a signed-out person sees. */
export function LoginScreen() {
  const theme = useTheme()
  // At 0.5 the logo and title are in place and fully visible, while the buttons still wait 300 to
  // either side at opacity 0. At 0.75 they are 150 away and half visible; at 1 they are in place.
  const entrance = useEntrance()
  return (
    <View style={styles.screen}>
      <BehindSheets style={styles.content}>
        <QVSafeAreaView style={styles.content}>
          <Animated.View style={[styles.welcome, earlyFade(entrance), rise(entrance)]}>
            <View>
              <Glow />
              <Logo height={200} />
            </View>
            <ThemedText role="heading" allowFontScaling={false} style={styles.title}>
              Welcome to Corvalen Ombrel
            </ThemedText>
          </Animated.View>
          <Animated.View style={[styles.buttons, lateFade(entrance)]}>
            <Animated.View style={slideIn(entrance, -300)}>
              <AuthButton
                text="Sign up for free"
                color={theme.black}
                backgroundColor={theme.white}
                onPress={openSignupSheet}
              />
            </Animated.View>
            <Animated.View style={slideIn(entrance, 300)}>
              <AuthButton
                text="Sign in"
                color={theme.black}
                backgroundColor={DARK_THEME.bgInteractive}
                onPress={openLoginSheet}
              />
            </Animated.View>
          </Animated.View>
        </QVSafeAreaView>
      </BehindSheets>
      <LoginSheet />
      <SignupSheet />
    </View>
  )
}

/**
 * `overflow: 'hidden'` clips the buttons while they are still off to the sides.
 */
const styles = StyleSheet.create({
  screen: { flex: 1, backgroundColor: BASE_COLORS.black, overflow: 'hidden' },
  content: { flex: 1 },
  welcome: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: 32 },
  title: { color: 'white', fontSize: 24, fontWeight: '600', width: 200, textAlign: 'center' },
  buttons: { width: '100%', maxWidth: 500, alignSelf: 'center', padding: 16, gap: 12 },
})
