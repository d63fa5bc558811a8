/*
 * Draws the current toast and supplies the animations that `createToastSequence` asks for. While
 * mounted, it offers the sequence to the rest of the app through `toastRef`. New content goes
 * through the sequence to `setContent` and `slideIn`, and the end of that slide starts the toast's
 * time. A fade or an upward swipe ends in `reset`, which empties the view. Touches and focus are
 * passed to `setHeld`, which puts off the end of the toast's time.
 */
import { isValidElement, useEffect, useMemo, useState } from 'react'
import { Animated, Pressable, StyleSheet, useWindowDimensions } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import { showEarlyToast, type ToastContent, toastRef } from '#/store/toasts'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { getSafeAreaInsets } from '#/store/window/safeAreaInsets'
import { useNativeDriver } from '#/ui/motion/nativeDriver'
import { SimpleToastComponent } from '#/ui/toast/SimpleToastComponent'
import { createToastSequence } from '#/ui/toast/toastSequence'
import { TouchCover } from '#/ui/window/TouchGuard'

/** The toast stands this far above the screen while it is hidden. */
const HIDDEN_HEIGHT = 40
const MIN_TOP_INSET = 16
const TOP_MARGIN = 20
const FADE_TIME = 300
const SWIPE_DISTANCE = 10

/** Where every toast is shown. Mounted once, above everything else. */
export function Toast() {
  const [content, setContent] = useState<ToastContent | null>(null)
  const [isFading, setIsFading] = useState(false)
  const { width } = useWindowDimensions()
  const offset = useMemo(() => new Animated.Value(0), [])
  const opacity = useMemo(() => new Animated.Value(0), [])

  // The sequence keeps its timer and held state in a closure, so it has to outlive a render; a new
  // one would know nothing of the toast on the screen.
  const toasts = useMemo(() => {
    // An animation that another one on the same value replaces ends with `finished` false, and its
    // `onEnd` is dropped. So a toast shown during a fade isn't cleared by the `reset` of that
    // fade.
    const animate = (value: Animated.Value, toValue: number, onEnd?: () => void) =>
      qvAnimatedTiming(value, { toValue, duration: FADE_TIME, useNativeDriver }).start(
        ({ finished }) => finished && onEnd?.(),
      )
    // After a fade the offset is still that of a visible toast. Without going back to 0, the next
    // one would appear in place instead of sliding in.
    const reset = () => {
      offset.setValue(0)
      opacity.setValue(0)
      setContent(null)
    }
    const sequence = createToastSequence({
      setContent,
      slideIn(onEnd) {
        setIsFading(false)
        const inset = Math.max(MIN_TOP_INSET, getSafeAreaInsets().top)
        // The host's top is at -40, so the toast comes to rest at inset + 20. With no inset, 16
        // counts: the offset is 40 + 16 + 20 = 76, and the toast stands 36 below the edge.
        animate(offset, HIDDEN_HEIGHT + inset + TOP_MARGIN, onEnd)
        // This takes as long as the slide, so `onEnd` is passed to one of the two and runs once.
        animate(opacity, 1)
      },
      fadeOut() {
        setIsFading(true)
        animate(opacity, 0, reset)
      },
    })
    return { ...sequence, swipeAway: () => animate(offset, 0, reset) }
  }, [offset, opacity])

  useEffect(() => {
    toastRef.current = toasts
    showEarlyToast()
    return () => {
      toastRef.current = null
    }
  }, [toasts])

  const swipe = useMemo(
    () =>
      Gesture.Pan()
        .runOnJS(true)
        .activeOffsetY(-SWIPE_DISTANCE)
        .onUpdate(({ translationY }) => {
          // Upward is negative: -11 sends the toast away, while -10 doesn't yet.
          if (translationY < -SWIPE_DISTANCE) {
            toasts.swipeAway()
          }
        }),
    [toasts],
  )

  return (
    <GestureDetector gesture={swipe}>
      <Animated.View
        aria-live="polite"
        onTouchStart={() => toasts.setHeld(true)}
        onTouchEnd={() => toasts.setHeld(false)}
        onTouchCancel={() => toasts.setHeld(false)}
        onFocus={() => toasts.setHeld(true)}
        onBlur={() => toasts.setHeld(false)}
        style={[
          styles.host,
          { maxWidth: width * 0.9, opacity, transform: [{ translateY: offset }] },
        ]}
      >
        {content ? (
          <Pressable onPress={() => toasts.hide()} tabIndex={-1}>
            {isValidElement(content) ? content : <SimpleToastComponent {...content} />}
          </Pressable>
        ) : null}
        {/* Its button would undo what came before, and take away the toast that comes next. */}
        {isFading ? <TouchCover /> : null}
      </Animated.View>
    </GestureDetector>
  )
}

const styles = StyleSheet.create({
  host: { position: 'absolute', top: -HIDDEN_HEIGHT, alignSelf: 'center', zIndex: 1000 },
})
