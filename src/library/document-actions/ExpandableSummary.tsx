/*
 * Shows a summary cut to three lines and lets a press expand or collapse it. Whether it is
 * expanded lives in the global store, so one press changes it for all documents, while the
 * measured heights belong to this instance. Layout events supply the height of one line and of the
 * whole text, from which the collapsed height follows. Two animated values then drive the box, the
 * "More" label and the "Less" label.
 */
import { LinearGradient } from 'expo-linear-gradient'
import { useEffect, useState } from 'react'
import { StyleSheet, TouchableOpacity } from 'react-native'
import Animated, {
  interpolate,
  useAnimatedStyle,
  useSharedValue,
  withDelay,
} from 'react-native-reanimated'
import { getSummaries, type SummarizedDocument } from '#/foundations/documents/summaries'
import { hapticEngine } from '#/platform/haptics'
import { toggleDocumentListSummaryContainer } from '#/reading/page/summaryContainer'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { globalState } from '#/store/state/globalState'
import { withQVTiming } from '#/store/window/animationTiming'
import { SheetThemedText } from '#/ui/text/ThemedText'
import type { Theme } from '#/ui/themes/themes'
import { useStyleWithTheme, useTheme } from '#/ui/theming'

const COLLAPSED_LINES = 3
const TIMING = { duration: 150 }
/**
 * Milliseconds that "Less" waits on expanding. With a fade of 150 ms it ends at 240 ms, after the
 * box has finished growing at 150 ms.
 */
const LESS_DELAY = 90

/** The first lines of a document's summary; a press shows all, and so it stays for every document. */
export function ExpandableSummary({ doc }: { doc: SummarizedDocument }) {
  const styles = useStyleWithTheme(makeStyles)
  // The gradient below appends two hex digits of alpha to this colour, from 00 for clear to FF for
  // solid, so it has to be a six-digit hex colour. A named or rgb() colour would give an invalid
  // string.
  const { backgroundElevated } = useTheme()
  const { summary, generatedSummary } = getSummaries(doc)
  const isExpanded = globalState(({ client }) => client.isDocumentListSummaryContainerExpanded)
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  // Both heights are 0 until the first layout events arrive. They are measured and not computed
  // from the style, so they follow the text size that is really drawn.
  const [lineHeight, setLineHeight] = useState(0)
  const [fullHeight, setFullHeight] = useState(0)
  // With lines of 18 and a full height of 90, this is min(54, 90) = 54 and the text counts as
  // truncated. A text of two lines gives min(54, 36) = 36, which equals its full height, so there
  // is no "More" and the press is disabled.
  const collapsedHeight = Math.min(COLLAPSED_LINES * lineHeight, fullHeight)
  const isTruncated = fullHeight > collapsedHeight

  // Both values start at the end that matches the stored state, so a summary that mounts expanded
  // is open at once and doesn't grow into place.
  const expansion = useSharedValue(isExpanded ? 1 : 0)
  const lessOpacity = useSharedValue(isExpanded ? 1 : 0)
  useEffect(() => {
    const target = isExpanded ? 1 : 0
    expansion.value = withQVTiming(areAnimationsDisabled, target, TIMING)
    // The delay applies to expanding with animations on. Collapsing, or having animations
    // disabled, uses 0.
    lessOpacity.value = withDelay(
      isExpanded && !areAnimationsDisabled ? LESS_DELAY : 0,
      withQVTiming(areAnimationsDisabled, target, TIMING),
    )
  }, [isExpanded, areAnimationsDisabled])
  // The heights are listed as dependencies so that the style is rebuilt once they are measured.
  // Halfway between 54 and 90 the box is 72 high.
  const boxStyle = useAnimatedStyle(
    () => ({ height: interpolate(expansion.value, [0, 1], [collapsedHeight, fullHeight]) }),
    [collapsedHeight, fullHeight],
  )
  const moreStyle = useAnimatedStyle(() => ({ opacity: 1 - expansion.value }))
  const lessStyle = useAnimatedStyle(() => ({ opacity: lessOpacity.value }))

  // Until the full height is known, the text lies in the normal flow and gives the box its size.
  // Afterwards it turns absolute, so the box can shrink without squeezing the text and changing
  // the measured height. The hidden line holds a space, since an empty text might not give a
  // line's height, and is kept from screen readers.
  return (
    <TouchableOpacity
      role="button"
      aria-expanded={isExpanded}
      disabled={!isTruncated}
      style={styles.summary}
      onPress={() => {
        hapticEngine.selection()
        void toggleDocumentListSummaryContainer()
      }}
    >
      <Animated.View style={[styles.box, fullHeight > 0 && boxStyle]}>
        <SheetThemedText
          aria-hidden
          style={[styles.text, styles.measuredLine]}
          onLayout={({ nativeEvent }) => setLineHeight(nativeEvent.layout.height)}
        >
          {' '}
        </SheetThemedText>
        <SheetThemedText
          style={[styles.text, fullHeight > 0 && styles.clippedText]}
          onLayout={({ nativeEvent }) => setFullHeight(nativeEvent.layout.height)}
        >
          {summary}
        </SheetThemedText>
        {isTruncated ? (
          <Animated.View style={[styles.more, moreStyle]}>
            <LinearGradient
              colors={['00', '40', 'B3', 'FF'].map((alpha) => backgroundElevated + alpha) as Colors}
              locations={[0, 0.07, 0.14, 0.2]}
              start={{ x: 0, y: 0 }}
              end={{ x: 1, y: 0 }}
              style={styles.moreGradient}
            >
              <SheetThemedText style={[styles.text, styles.link]}>More</SheetThemedText>
            </LinearGradient>
          </Animated.View>
        ) : null}
      </Animated.View>
      {isTruncated && isExpanded ? (
        <Animated.View style={[styles.footer, lessStyle]}>
          <SheetThemedText tertiary style={styles.text}>
            {generatedSummary ? 'Summarized by Whisperkind' : ''}
          </SheetThemedText>
          <SheetThemedText style={[styles.text, styles.link]}>Less</SheetThemedText>
        </Animated.View>
      ) : null}
    </TouchableOpacity>
  )
}

/**
 * LinearGradient wants a tuple of colours, but `map` returns a plain string[]. The cast holds as
 * long as the list has four alphas, one for each of the four locations.
 */
type Colors = [string, string, string, string]

const makeStyles = (theme: Theme) =>
  StyleSheet.create({
    summary: { marginTop: 16 },
    box: { overflow: 'hidden' },
    text: { fontSize: 13, lineHeight: 18 },
    measuredLine: { position: 'absolute', opacity: 0 },
    // Keeps its full height in a lower box.
    clippedText: { position: 'absolute', left: 0, right: 0 },
    more: { position: 'absolute', right: 0, bottom: 0 },
    moreGradient: { paddingLeft: 16 },
    link: { color: theme.textInteractive, fontWeight: '500' },
    footer: { flexDirection: 'row', justifyContent: 'space-between', marginTop: 4 },
  })
