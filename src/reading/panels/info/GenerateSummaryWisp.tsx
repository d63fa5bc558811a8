/*
 * Shows a small looping animation, marked as a progress bar and labelled, since the moving picture
 * alone would tell a screen reader nothing.
 */
import { StyleSheet, View } from 'react-native'
import { summaryWispAnimation } from '#/ui/animations/summaryWispAnimation'
import { LottieAnimation } from '#/ui/motion/LottieAnimation'

/** In the place of a summary that is being written. */
export function GenerateSummaryWisp() {
  return (
    <View role="progressbar" aria-label="Summarizing" style={styles.row}>
      <LottieAnimation autoPlay loop source={summaryWispAnimation} style={styles.wisp} />
    </View>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'center' },
  wisp: { width: 32, height: 32 },
})
