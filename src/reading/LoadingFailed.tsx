/*
 * Covers its parent with a message and a button that asks for the page's assets again. It keeps no
 * state, so whoever renders it decides when it goes away.
 */
import { StyleSheet, TouchableOpacity, View } from 'react-native'
import { retryPageAssets } from '#/page-channel/pageAssets'
import { ThemedText } from '#/ui/text/ThemedText'
import { BASE_COLORS } from '#/ui/themes/palette'
import { useTheme } from '#/ui/theming'

/** In the document's place, until what its page is made of could be loaded. */
export function LoadingFailed() {
  const { backgroundPrimary } = useTheme()
  return (
    <View style={[StyleSheet.absoluteFill, styles.layer, { backgroundColor: backgroundPrimary }]}>
      <ThemedText size={17}>Ombrel couldn't be loaded completely.</ThemedText>
      <TouchableOpacity role="button" onPress={retryPageAssets}>
        <ThemedText size={17} style={styles.retry}>
          Try again
        </ThemedText>
      </TouchableOpacity>
    </View>
  )
}

/**
 * The background is missing here because it follows the theme and is added while rendering.
 */
const styles = StyleSheet.create({
  layer: { zIndex: 100, alignItems: 'center', justifyContent: 'center', gap: 16 },
  retry: { color: BASE_COLORS.blue70, fontWeight: '600' },
})
