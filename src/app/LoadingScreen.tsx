/*
 * Draws a full-size layer in the theme's background colour and, during a first download, an
 * animation with a title and a detail on it. The texts come from `getLoadingTexts`, which reads
 * the progress in the global state. When loading is over, the bare layer stays as a backdrop.
 */
import { StyleSheet, View } from 'react-native'
import { getLoadingTexts } from '#/app/downloadProgress'
import { DisplayTheme } from '#/foundations/screenEnums'
import { globalState } from '#/store/state/globalState'
import {
  startupLoadingAnimationDark,
  startupLoadingAnimationLight,
} from '#/ui/animations/startupLoadingAnimation'
import { LottieAnimation } from '#/ui/motion/LottieAnimation'
import { ThemedText } from '#/ui/text/ThemedText'
import { useTheme, useThemeType } from '#/ui/theming'

/** Lies beneath all screens, which are see-through where they draw no background. */
export function LoadingScreen() {
  const theme = useTheme()
  const themeType = useThemeType()
  const isLoaded = globalState((state) => state.persistentStateLoaded && state.clientStateLoaded)
  // Picks each string on its own: `getLoadingTexts` builds a new object at every call, which a
  // comparison by identity would always take for a change.
  const title = globalState((state) => getLoadingTexts(state).title)
  const detail = globalState((state) => getLoadingTexts(state).detail)
  // The title is empty in all states but downloading and indexing, so an ordinary start shows just
  // the background.
  return (
    <View style={[styles.layer, { backgroundColor: theme.backgroundPrimary }]}>
      {!isLoaded && title !== '' ? (
        <View style={styles.column}>
          <LottieAnimation
            source={
              themeType === DisplayTheme.Dark
                ? startupLoadingAnimationDark
                : startupLoadingAnimationLight
            }
            style={styles.animation}
            autoPlay
            loop
          />
          <ThemedText size={20} style={styles.title}>
            {title}
          </ThemedText>
          <ThemedText secondary size={15} style={styles.detail}>
            {detail}
          </ThemedText>
        </View>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  layer: {
    ...StyleSheet.absoluteFill,
    zIndex: 0,
    alignItems: 'center',
    justifyContent: 'center',
  },
  column: { alignItems: 'center' },
  animation: { width: 80, height: 80 },
  title: { marginTop: 14 },
  detail: { marginTop: 8 },
})
