import { useLayoutEffect, useMemo, useRef, useState } from 'react'
import { useWindowDimensions } from 'react-native'
import { Gesture, type PanGesture } from 'react-native-gesture-handler'
import { Easing, type SharedValue, useDerivedValue, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { Haptics } from '#/foundations/haptics'
import { isRTL } from '#/foundations/layout/sides'
import {
  getSlotOfZone,
  getSwipeThresholds,
  getSwipeZone,
  type SwipeSlot,
  type SwipeThresholds,
  type SwipeZone,
} from '#/lists/row/swipeZones'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { withQVTiming } from '#/store/window/animationTiming'
import { DRAWER_EDGE } from '#/ui/touchArea'

interface RowItemGestures {
  panResponder: PanGesture
  /** Where the finger has drawn the row, negative to the left. */
  totalDragOffset: SharedValue<number>
  /** What would be run if the finger left the row now. */
  gestureResult: SharedValue<SwipeZone | null>
  thresholds: SwipeThresholds
  /** From the moment when the row follows the finger until what that finger did is over. */
  isSwiping: boolean
  /** The same for a press, which may come before the row is drawn anew. */
  isSwipingNow: () => boolean
  /** The finger has done something else: what it goes on to do swipes nothing. */
  ignoreTouch: () => void
}

/** The row begins to follow a finger that has gone so far. */
const SLACK = 30

/** From there. The gesture's own measure begins with a frame, and a slow one may hold a whole swipe. */
function getDrag(from: number, to: number): number {
  'worklet'
  const way = to - from
  return Math.sign(way) * Math.max(0, Math.abs(way) - SLACK)
}

const giveFeedback = () => void Haptics.impactAsync(Haptics.ImpactFeedbackStyle.Light)

/**
 * A short and a long swipe to either side. Only what they do runs on the app's own thread, by the function that
 * came with what the row showed as the finger came down: by the end it may show something else.
 */
export function useRowItemGestures(onSwipe: (slot: SwipeSlot) => void): RowItemGestures {
  const { width } = useWindowDimensions()
  const thresholds = useMemo(() => getSwipeThresholds(width), [width])
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()

  const dragOffset = useSharedValue(0)
  /** What is left of earlier drags while the row springs back. */
  const dragOffsetSoFar = useSharedValue(0)
  const gestureResult = useSharedValue<SwipeZone | null>(null)
  const lastGestureResult = useSharedValue<SwipeZone | null>(null)
  const isTouchIgnored = useSharedValue(false)
  const startX = useSharedValue(0)
  // Kept in an object: a function alone would be taken for an animation.
  const shown = useSharedValue<{ onSwipe: typeof onSwipe } | null>(null)
  const touched = useSharedValue<{ onSwipe: typeof onSwipe } | null>(null)
  useLayoutEffect(() => {
    shown.value = { onSwipe }
  }, [onSwipe])
  const totalDragOffset = useDerivedValue(() => dragOffset.value + dragOffsetSoFar.value)

  const isSwipingNow = useRef(false)
  const [isSwiping, setIsSwiping] = useState(false)
  const panResponder = useMemo(() => {
    const setSwiping = (value: boolean) => {
      isSwipingNow.current = value
      setIsSwiping(value)
    }
    const start = () => setSwiping(true)
    const end = () => setTimeout(() => setSwiping(false))
    return Gesture.Pan()
      .hitSlop(isRTL ? { right: -DRAWER_EDGE } : { left: -DRAWER_EDGE })
      .activeOffsetX([-SLACK, SLACK])
      .failOffsetY([-25, 25])
      .onBegin(({ absoluteX }) => {
        startX.value = absoluteX
        touched.value = shown.value
        isTouchIgnored.value = false
        gestureResult.value = null
      })
      .onStart(() => {
        scheduleOnRN(start)
      })
      .onChange(({ absoluteX }) => {
        if (isTouchIgnored.value) {
          return
        }
        dragOffset.value = getDrag(startX.value, absoluteX)
        const zone = getSwipeZone(dragOffset.value + dragOffsetSoFar.value, thresholds)
        gestureResult.value = zone
        if (zone !== lastGestureResult.value) {
          lastGestureResult.value = zone
          if (zone) {
            scheduleOnRN(giveFeedback)
          }
        }
      })
      .onFinalize(({ absoluteX }, isSuccess) => {
        const offset = getDrag(startX.value, absoluteX) + dragOffsetSoFar.value
        const zone = isSuccess && !isTouchIgnored.value ? getSwipeZone(offset, thresholds) : null
        dragOffsetSoFar.value += dragOffset.value
        dragOffset.value = 0
        if (zone && touched.value) {
          dragOffsetSoFar.value = 0
          scheduleOnRN(touched.value.onSwipe, getSlotOfZone(zone, isRTL))
        } else {
          dragOffsetSoFar.value = withQVTiming(areAnimationsDisabled, 0, {
            duration: 100,
            easing: Easing.inOut(Easing.quad),
          })
        }
        gestureResult.value = null
        lastGestureResult.value = null
        scheduleOnRN(end)
      })
  }, [thresholds, areAnimationsDisabled])

  // A phone that is turned measures a finger's place anew: no panel could name what its lift would do.
  // biome-ignore lint/correctness/useExhaustiveDependencies(width): see above
  useLayoutEffect(() => {
    isTouchIgnored.value = true
    gestureResult.value = null
    dragOffset.value = 0
  }, [width])

  const ignoreTouch = () => {
    isTouchIgnored.value = true
  }
  return {
    panResponder,
    totalDragOffset,
    gestureResult,
    thresholds,
    isSwiping,
    isSwipingNow: () => isSwipingNow.current,
    ignoreTouch,
  }
}
