/*
 * Shows a small pill that tells whether document counts are still being indexed, and removes it
 * two seconds after they are done. The parent's flag picks the text and starts the timer, and
 * local state decides whether anything is drawn.
 */
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { ThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme } from '#/ui/theming'
import { useMobileLoggedInRootContainerNavBarHeight } from '#/ui/window/useMobileLoggedInRootContainerNavBarHeight'

const SHOWN_AFTER_END_MS = 2000

/** Floats above the tab bar while the documents of views or feeds are counted, and a moment longer. */
export function BottomPillLoadingIndicator({
  hasFinishedLoadingStats,
}: {
  hasFinishedLoadingStats: boolean
}) {
  const styles = useStyleWithTheme(makeStyles)
  const tabBarHeight = useMobileLoggedInRootContainerNavBarHeight()
  // Starts true even if counting has already finished, so such a mount still shows "Index
  // complete" for two seconds. Nothing sets it back to true: once hidden, the pill stays hidden
  // until it is mounted anew.
  const [isShown, setIsShown] = useState(true)
  useEffect(() => {
    if (hasFinishedLoadingStats) {
      const timer = setTimeout(() => setIsShown(false), SHOWN_AFTER_END_MS)
      // Stops the timer on unmounting, or when counting starts again within the two seconds, so
      // the pill isn't hidden in the middle of a count.
      return () => clearTimeout(timer)
    }
  }, [hasFinishedLoadingStats])

  if (!isShown) {
    return null
  }
  return (
    <View style={[styles.place, { bottom: tabBarHeight + 4 }]}>
      <View role="status" style={styles.pill}>
        <ThemedText style={styles.text}>
          {hasFinishedLoadingStats ? 'Index complete' : 'Indexing document counts'}
        </ThemedText>
      </View>
    </View>
  )
}

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    place: { position: 'absolute', width: '100%', alignItems: 'center', pointerEvents: 'none' },
    pill: {
      height: 32,
      paddingHorizontal: 12,
      borderRadius: 28,
      justifyContent: 'center',
      backgroundColor: theme.backgroundElevated,
      ...theme.shadow100,
    },
    text: { color: theme.text, fontSize: 13, fontWeight: '500' },
  })
