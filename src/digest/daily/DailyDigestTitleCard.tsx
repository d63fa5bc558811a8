/*
 * Plays a short sequence on the card between the feed and the library's documents: one message
 * rises in, gives way to a second in the same spot, and a button to go on fades in beneath. A
 * single animated value, `stage`, drives it all; each style is a mapping of that value, so the
 * parts can't drift apart. Starting and resetting hang on `animate` alone, which the list sets
 * while this card is the current page.
 */
import { useEffect, useRef, useState } from 'react'
import { Animated, Easing, StyleSheet, TouchableOpacity, View } from 'react-native'
import { ITEM_BOTTOM_MARGIN } from '#/digest/pager/pageGeometry'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { digestClockCheckAnimation } from '#/ui/animations/digestClockCheckAnimation'
import { ChevronDownIcon } from '#/ui/icons/icons'
import { LottieAnimation, type LottieAnimationHandle } from '#/ui/motion/LottieAnimation'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { SvgIcon } from '#/ui/SvgIcon'
import { ThemedText } from '#/ui/text/ThemedText'
import { LIGHT_THEME } from '#/ui/themes/themes'

interface DailyDigestTitleCardProps {
  height: number
  onContinuePress: () => void
  /** Starts the card from its beginning; without it the card is empty. */
  animate: boolean
  /**
   * Only 1 draws the clock; with the default the ref stays null and `play` is skipped.
   */
  currentStep?: number
}

/** Says that the feed is done, and then what to do with the documents that follow. */
export function DailyDigestTitleCard({
  height,
  onContinuePress,
  animate,
  currentStep = 0,
}: DailyDigestTitleCardProps) {
  const clock = useRef<LottieAnimationHandle>(null)
  // 1 is the first message, 2 the second.
  const [stage] = useState(() => new Animated.Value(0))
  useEffect(() => {
    if (animate) {
      const goTo = (toValue: number, duration: number, delay = 0) =>
        qvAnimatedTiming(stage, { toValue, duration, delay, easing: Easing.ease, useNativeDriver })
      // The first message is in after 267 ms, rests for 600, and the change to the second takes
      // 400: 1267 ms in all.
      const messages = Animated.sequence([goTo(1, 267), goTo(2, 400, 600)])
      messages.start()
      clock.current?.play()
      return () => {
        messages.stop()
        // Back at 0 everything is transparent, so the card is empty when left and plays from the
        // start on the next visit.
        stage.setValue(0)
      }
    }
  }, [animate, stage])

  // Clamping holds the end values outside each range. Without it the second message, which reaches
  // 0 at stage 1.5, would run on to -30 at stage 2.
  const follow = (inputRange: number[], outputRange: number[]) =>
    stage.interpolate({ inputRange, outputRange, extrapolate: 'clamp' })
  const fadeIn = { opacity: follow([0, 1], [0, 1]) }
  // At stage 1.2 it has vanished while only 20 of its 50 points up; the rest of the way is unseen.
  const firstMessage = {
    opacity: follow([0, 1, 1.2], [0, 1, 0]),
    transform: [{ translateY: follow([0, 1, 1.5], [50, 0, -50]) }],
  }
  // It appears over the same stretch in which the first one fades, from 1 to 1.2, and then glides
  // the last 18 points into place.
  const secondMessage = {
    opacity: follow([1, 1.2], [0, 1]),
    transform: [{ translateY: follow([1, 1.5], [30, 0]) }],
  }

  return (
    <View style={[styles.card, { height }]}>
      {currentStep === 1 ? (
        <Animated.View style={[styles.clockPlace, fadeIn]}>
          <LottieAnimation ref={clock} source={digestClockCheckAnimation} style={styles.clock} />
        </Animated.View>
      ) : null}
      <Animated.View style={[styles.message, firstMessage]}>
        <ThemedText style={styles.title}>You're all caught up!</ThemedText>
      </Animated.View>
      <Animated.View style={[styles.message, secondMessage]}>
        <ThemedText style={styles.title}>Revisit items to review later</ThemedText>
        <ThemedText style={[styles.quiet, styles.advice]}>
          Keep the items you want to read, archive the rest
        </ThemedText>
      </Animated.View>
      <Animated.View style={[styles.foot, fadeIn]}>
        <TouchableOpacity role="button" style={styles.continue} onPress={onContinuePress}>
          <ThemedText style={styles.quiet}>Continue</ThemedText>
          <SvgIcon svg={ChevronDownIcon} color={LIGHT_THEME.neutral100} />
        </TouchableOpacity>
      </Animated.View>
    </View>
  )
}

/**
 * The clock's top lies 52 + 54 above the middle of the card, which puts its centre 52 above it and
 * its lower edge 2 below. Both messages start 36 below the middle, clear of the clock.
 */
const styles = StyleSheet.create({
  card: { marginBottom: ITEM_BOTTOM_MARGIN, alignItems: 'center' },
  clockPlace: { position: 'absolute', top: '50%', marginTop: -52 - 108 / 2 },
  clock: { width: 108, height: 108 },
  message: {
    position: 'absolute',
    top: '50%',
    left: 30,
    right: 30,
    marginTop: 36,
    alignItems: 'center',
  },
  title: {
    fontSize: 20,
    lineHeight: 22,
    fontWeight: '500',
    textAlign: 'center',
    color: LIGHT_THEME.neutral100,
  },
  quiet: { fontSize: 17, lineHeight: 22, textAlign: 'center', color: LIGHT_THEME.secondaryText },
  advice: { marginTop: 8, maxWidth: 220 },
  foot: { position: 'absolute', bottom: 14 },
  continue: { alignItems: 'center', paddingHorizontal: 32, paddingVertical: 12 },
})
