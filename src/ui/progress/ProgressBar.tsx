/*
 * Draws a track with two bars on it, one for the scroll position and one for what has been read,
 * and a dot at the scroll position. Both bars are as wide as the track and are slid along it
 * rather than resized, with a clipping box hiding the part that lies outside. Each depth can come
 * as a plain number or as an animated value, and the offsets are worked out from the measured
 * width in either form. The dot is drawn twice at the same place, in two colours, and opacity
 * decides which one is seen.
 */
import { useEffect, useMemo, useState } from 'react'
import { Animated, Easing, StyleSheet, View } from 'react-native'
import { moveAlong } from '#/foundations/layout/sides'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { getMarkerOpacities, MARKER_WIDTH } from '#/ui/progress/progressMarkers'
import { useTheme } from '#/ui/theming'

type AnimatedNumber = Animated.Value | Animated.AnimatedInterpolation<number>

/**
 * `moveAlong` takes a plain number, so an animated offset is multiplied by what it gives for 1.
 * The two branches agree as long as `moveAlong(x)` equals x times `moveAlong(1)`.
 */
const moveBar = (offset: number | AnimatedNumber) =>
  typeof offset === 'number' ? moveAlong(offset) : Animated.multiply(offset, moveAlong(1))

/** Until the bar is laid out. */
const UNKNOWN_WIDTH = 10000

/** Both bars begin left of the track, where nothing may show; above and below, a grown bar may. */
const CLIP_MARGIN = 5

export interface ProgressBarProps {
  /** How far the document has been read, 0 to 1. */
  readingDepth?: number
  /** Where the reader is now, 0 to 1. */
  scrollDepth?: number
  /** Animated forms, which replace the fixed ones. */
  readingDepthValue?: AnimatedNumber
  /**
   * Also decides how the dot changes colour: animated with this value, in one step at a render
   * without it.
   */
  scrollDepthValue?: AnimatedNumber
  /** Draws the scrolled part as if it were read. */
  fakeProgress?: boolean
  /**
   * Thin is a line of 1 with a dot of 3; otherwise a line of 2 with a dot of 4.
   */
  thin?: boolean
  /**
   * Without the dot, the scrolled bar takes the colour that the dot would have had.
   */
  disableCurrentPositionDot?: boolean
  /** Lets the reading bar grow about its middle. */
  animatedProgressBarHeightValue?: AnimatedNumber
}

export function ProgressBar({
  readingDepth = 0,
  scrollDepth = 0,
  readingDepthValue,
  scrollDepthValue,
  fakeProgress = false,
  thin = true,
  disableCurrentPositionDot = false,
  animatedProgressBarHeightValue,
}: ProgressBarProps) {
  const theme = useTheme()
  // Before the first layout the offsets count on a width of 10000. At a depth of 0.5 that puts
  // both bars about 5000 away from the track, where the clip hides them, instead of showing them
  // briefly at a wrong length.
  const [width, setWidth] = useState(UNKNOWN_WIDTH)
  const height = thin ? 1 : 2

  // 0 stands for the colour of the reading bar and 1 for the scrolled bar's own; the style below
  // blends between them.
  const scrolledColor = useMemo(() => new Animated.Value(0), [])
  useEffect(() => {
    qvAnimatedTiming(scrolledColor, {
      toValue: fakeProgress ? 0 : 1,
      duration: 250,
      easing: Easing.out(Easing.quad),
      useNativeDriver: false,
    }).start()
  }, [fakeProgress, scrolledColor])

  // At -width the bar is wholly left of the track, at 0 it covers it. With a width of 300 and a
  // depth of 0.25 the offset is 75 - 300 = -225, which leaves 75 in view.
  const scrollBarOffset = scrollDepthValue
    ? scrollDepthValue.interpolate({ inputRange: [0, 1], outputRange: [-width, 0] })
    : scrollDepth * width - width
  // This bar already starts one width to the left through `left: '-100%'`, so its offset runs from
  // 0 to width: 150 for a depth of 0.5 on 300. Without the clamp, a depth above 1 would pull its
  // left end away from the start of the track.
  const readingBarOffset = readingDepthValue
    ? readingDepthValue.interpolate({
        inputRange: [0, 1],
        outputRange: [0, width],
        extrapolate: 'clamp',
      })
    : readingDepth * width

  // The way is shorter by the marker's own width, so that at a depth of 1 it ends flush with the
  // track: 296 on a width of 300.
  const markerOffset = scrollDepthValue
    ? scrollDepthValue.interpolate({
        inputRange: [0, 1],
        outputRange: [0, width - MARKER_WIDTH],
        extrapolate: 'clamp',
      })
    : scrollDepth * (width - MARKER_WIDTH)
  // With fixed depths exactly one marker shows, the scroll one when the two are equal. The
  // animated form measures against the fixed `readingDepth`, so that has to be passed even beside
  // a `readingDepthValue`.
  const markerOpacities =
    typeof markerOffset === 'number'
      ? { scroll: scrollDepth >= readingDepth ? 1 : 0, reading: scrollDepth < readingDepth ? 1 : 0 }
      : getMarkerOpacities(markerOffset, readingDepth * width, width)

  return (
    <View
      style={[styles.bar, { height }]}
      onLayout={(event) => setWidth(event.nativeEvent.layout.width)}
    >
      <View style={styles.clip}>
        <Animated.View
          style={[
            styles.layer,
            {
              height,
              top: CLIP_MARGIN,
              transform: [{ translateX: moveBar(scrollBarOffset) }],
              backgroundColor: scrolledColor.interpolate({
                inputRange: [0, 1],
                outputRange: [
                  theme.progressBarBackground,
                  disableCurrentPositionDot
                    ? theme.progressBarScrollBackground
                    : theme.borderSecondary,
                ],
              }),
            },
          ]}
        />
        <Animated.View
          style={[
            styles.layer,
            styles.readingBar,
            {
              height: animatedProgressBarHeightValue ?? height,
              top: animatedProgressBarHeightValue
                ? animatedProgressBarHeightValue.interpolate({
                    inputRange: [2, 10],
                    outputRange: [CLIP_MARGIN, CLIP_MARGIN - 4],
                    extrapolate: 'clamp',
                  })
                : CLIP_MARGIN,
              transform: [{ translateX: moveBar(readingBarOffset) }],
              backgroundColor: theme.progressBarBackground,
            },
          ]}
        />
      </View>
      {disableCurrentPositionDot ? null : (
        <>
          <Animated.View
            style={[
              styles.marker,
              {
                transform: [{ translateX: moveBar(markerOffset) }],
                opacity: fakeProgress ? 0 : markerOpacities.scroll,
              },
            ]}
          >
            <ScrollIndicator
              thin={thin}
              indicatorColor={theme.progressBarScrollBackground}
              scroll
            />
          </Animated.View>
          <Animated.View
            style={[
              styles.marker,
              {
                transform: [{ translateX: moveBar(markerOffset) }],
                opacity: markerOpacities.reading,
              },
            ]}
          >
            <ScrollIndicator thin={thin} indicatorColor={theme.progressBarBackground} />
          </Animated.View>
        </>
      )}
    </View>
  )
}

/** The dot on the bar; while it lies within what has been read, it is joined to the bar's colour. */
function ScrollIndicator({
  thin,
  indicatorColor,
  scroll = false,
}: {
  thin: boolean
  indicatorColor: string
  scroll?: boolean
}) {
  const dotSize = thin ? 3 : 4
  // The two segments are each 2 wide and together fill the box of 4 behind the dot, closing the
  // gap that a thin dot of 3 leaves at its sides. In the scroll marker they are transparent, so
  // the dot stands alone.
  const segment = {
    height: thin ? 1 : 2,
    backgroundColor: scroll ? 'transparent' : indicatorColor,
  }
  return (
    <View style={styles.indicator}>
      <View style={[styles.segment, segment, { left: 0 }]} />
      <View style={[styles.segment, segment, { right: 0 }]} />
      <View
        style={{
          width: dotSize,
          height: dotSize,
          borderRadius: dotSize,
          backgroundColor: indicatorColor,
        }}
      />
    </View>
  )
}

/**
 * The clip begins CLIP_MARGIN above the bar, and the layers add the same margin to their `top` to
 * get back onto it. As the reading bar grows from 2 to 10 its `top` goes from 5 to 1, so its
 * middle stays at 6.
 */
const styles = StyleSheet.create({
  bar: { width: '100%', alignItems: 'flex-start', alignSelf: 'flex-end', overflow: 'visible' },
  clip: {
    position: 'absolute',
    left: 0,
    right: 0,
    top: -CLIP_MARGIN,
    bottom: -2 * CLIP_MARGIN,
    overflow: 'hidden',
  },
  layer: { position: 'absolute', width: '100%', zIndex: 1 },
  readingBar: { left: '-100%', borderTopRightRadius: 50, borderBottomRightRadius: 50 },
  marker: {
    position: 'absolute',
    left: 0,
    width: MARKER_WIDTH,
    height: MARKER_WIDTH,
    zIndex: 20,
  },
  indicator: {
    width: MARKER_WIDTH,
    top: -1,
    alignItems: 'center',
    justifyContent: 'center',
  },
  segment: { position: 'absolute', width: 2, borderRadius: 50 },
})
