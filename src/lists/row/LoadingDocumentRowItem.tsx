/*
 * Draws grey bars and a square where the texts and the cover of a row will be, using the real
 * row's styles so that the proportions match. The whole row pulses as one, each a little later
 * than the one before it, unless animations are disabled. It is hidden from screen readers, as it
 * has nothing to tell.
 */
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { COVER_SIZE } from '#/lists/row/Cover'
import { makeRowStyles } from '#/lists/row/rowStyles'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { useFontScale } from '#/ui/text/fontScale'
import { useStyleWithThemeAndProps, useTheme } from '#/ui/theming'

/**
 * Begins and ends at full opacity, so that the endless repetition has no visible jump.
 */
const PULSE = {
  animationName: { from: { opacity: 1 }, '50%': { opacity: 0.1 }, to: { opacity: 1 } },
  animationDuration: 1600,
  animationIterationCount: 'infinite',
} as const

/** Takes the place of a row while a list is looked up. */
export function LoadingDocumentRowItem({ index }: { index: number }) {
  const fontScale = useFontScale()
  const styles = useStyleWithThemeAndProps(makeRowStyles, fontScale)
  const { backgroundTertiary } = useTheme()
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  // The delay used below is 120 ms for each place in the list: the row with index 2 starts its
  // pulse after 240 ms.
  const block = (width: number | `${number}%`, height: number) => (
    <View style={[ownStyles.block, { width, height, backgroundColor: backgroundTertiary }]} />
  )
  return (
    <Animated.View
      aria-hidden
      style={[
        styles.row,
        areAnimationsDisabled ? undefined : { ...PULSE, animationDelay: 120 * index },
      ]}
    >
      <View style={styles.sourceRow}>{block(110, 12)}</View>
      {block('92%', 18)}
      <View style={[styles.content, ownStyles.content]}>
        <View style={ownStyles.texts}>
          {block('100%', 12)}
          {block('96%', 12)}
          {block('60%', 12)}
          {block('45%', 12)}
        </View>
        {block(COVER_SIZE, COVER_SIZE)}
      </View>
      <View style={styles.progress} />
    </Animated.View>
  )
}

/**
 * The texts are as high as the cover, and space-between spreads the bars over that height: four
 * bars of 12 leave 32 of 80, shared by three gaps.
 */
const ownStyles = StyleSheet.create({
  block: { borderRadius: 4 },
  content: { marginTop: 8, alignItems: 'flex-end' },
  texts: { flex: 1, height: COVER_SIZE, justifyContent: 'space-between', marginRight: 16 },
})
