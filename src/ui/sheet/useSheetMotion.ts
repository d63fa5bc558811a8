/*
 * Keeps one number, the position, that stands for both the sheet's place and its content's scroll:
 * below the highest point the sheet moves, above it the content does. The finger's way is held
 * apart in drag and added for drawing, until a release folds it into the position and picks a
 * spring or a glide. The limits are derived from the window, the keyboard and the measured
 * heights, so they follow when one of these changes. The title row and content heights start at 0
 * and are only read here; the caller has to set them.
 */
import { useEffect, useMemo } from 'react'
import {
  ReduceMotion,
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withDecay,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import {
  chooseMove,
  getDrawnTop,
  getHighestPoint,
  getKeyboardLift,
  getOpenPoint,
  getScrollRange,
} from '#/ui/sheet/geometry'
import { useKeyboardHeight } from '#/ui/window/useKeyboardHeight'

/**
 * Without swinging, this spring would need a damping of 2 * sqrt(400 * 1) = 40. At 30 it passes
 * its target slightly before it settles.
 */
const SPRING_CONFIG = {
  damping: 30,
  stiffness: 400,
  mass: 1,
  overshootClamping: false,
}

interface SheetMotionOptions {
  /** 0 until it is known. */
  screenHeight: number
  openHeight: number
  /**
   * Only its size counts, not its sign; 0 keeps the sheet from being raised above its open point.
   */
  scrollAllowance: number
  /** Both stay the same functions for the life of the sheet. */
  onOpened: () => void
  /**
   * Runs when the closing starts, not when the sheet is out of sight.
   */
  onClosing: () => void
}

/** Where a sheet and its content stand, and what moves them. All of that runs on the UI thread. */
export function useSheetMotion({
  screenHeight,
  openHeight,
  scrollAllowance,
  onOpened,
  onClosing,
}: SheetMotionOptions) {
  const openPoint = useSharedValue(getOpenPoint(screenHeight, openHeight))
  const bottomPoint = useSharedValue(screenHeight)
  const keyboardOffset = useSharedValue(0)
  const topRowHeight = useSharedValue(0)
  const contentHeight = useSharedValue(0)
  const position = useSharedValue(screenHeight)
  const drag = useSharedValue(0)
  const isContentOverscrolled = useSharedValue(false)

  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  // The app's own setting decides, whatever the device asks for.
  const spring = useDerivedValue(
    () => ({
      ...SPRING_CONFIG,
      reduceMotion: areAnimationsDisabled ? ReduceMotion.Always : ReduceMotion.Never,
    }),
    [areAnimationsDisabled],
  )
  const keyboardLift = useDerivedValue(() => getKeyboardLift(openPoint.value, keyboardOffset.value))
  const highestPoint = useDerivedValue(() =>
    getHighestPoint(openPoint.value, scrollAllowance, keyboardLift.value),
  )
  const scrollRange = useDerivedValue(() =>
    getScrollRange({
      screenHeight: bottomPoint.value,
      highestPoint: highestPoint.value,
      keyboardLift: keyboardLift.value,
      keyboardHeight: keyboardOffset.value,
      topRowHeight: topRowHeight.value,
      contentHeight: contentHeight.value,
    }),
  )
  // With a highest point of 500 and a scroll range of -300, the content's end is at 200.
  const points = useDerivedValue(() => ({
    openPoint: openPoint.value,
    highestPoint: highestPoint.value,
    scrollEnd: highestPoint.value + scrollRange.value,
    bottomPoint: bottomPoint.value,
  }))

  // The order counts: on its way to the UI thread a function takes those it calls along.
  // biome-ignore lint/correctness/useExhaustiveDependencies: both functions stay the same
  const moves = useMemo(() => {
    function isScrolled() {
      'worklet'
      // The second check is for content that fits: drawing such a sheet beyond its highest point
      // scrolls nothing.
      return position.value + drag.value < highestPoint.value && scrollRange.value !== 0
    }
    function springTo(point: number, velocity: number, mustArrive: boolean) {
      'worklet'
      // A spring that is replaced ends with isFinished false. The opening must arrive to count as
      // opened; the other springs report even when cut short.
      position.value = withSpring(point, { ...spring.value, velocity }, (isFinished) => {
        if (isFinished || !mustArrive) {
          scheduleOnRN(onOpened)
        }
      })
    }
    function open() {
      'worklet'
      isContentOverscrolled.value = false
      springTo(openPoint.value, 0, true)
    }
    function close(velocity = 2) {
      'worklet'
      isContentOverscrolled.value = false
      // Scrolled content goes back to its top at once. From 200 with an open point of 500, the
      // spring would otherwise spend its first 300 on the content while the sheet stood still.
      if (position.value < openPoint.value) {
        position.value = openPoint.value
      }
      scheduleOnRN(onClosing)
      position.value = withSpring(bottomPoint.value, { ...spring.value, velocity })
    }
    function glide(velocity: number, isBackToTop: boolean) {
      'worklet'
      position.value = withDecay(
        {
          velocity: 1.1 * velocity,
          deceleration: 0.998,
          clamp: [points.value.scrollEnd, points.value.highestPoint],
          rubberBandEffect: true,
          rubberBandFactor: 0.9,
          reduceMotion: ReduceMotion.Never,
        },
        () => {
          // Once the glide has ended at the top the flag falls, so the next pull down can close
          // the sheet. If it stopped midway, the flag stays.
          if (isBackToTop) {
            isContentOverscrolled.value = isScrolled()
          }
        },
      )
    }
    function follow(translation: number) {
      'worklet'
      drag.value = translation
      // The flag is set here but not cleared: a drag that started in scrolled content keeps it
      // after reaching the top, which holds the sheet back.
      if (isScrolled()) {
        isContentOverscrolled.value = true
      }
    }
    function release(translation: number, velocity: number, staysOpen: boolean) {
      'worklet'
      // The sum of both stays the same, so nothing jumps: 500 with a drag of -40 becomes 460 with
      // 0. The choice below needs the new position.
      drag.value = 0
      position.value += translation
      switch (chooseMove(position.value, translation, points.value, isContentOverscrolled.value)) {
        case 'scrollEnd':
          return springTo(points.value.scrollEnd, velocity, false)
        case 'highest':
          isContentOverscrolled.value = false
          // After a pull down the spring leads back up, and the finger's speed would first carry
          // the sheet further down.
          return springTo(highestPoint.value, translation < 0 ? velocity : 0, false)
        case 'open':
          return open()
        case 'closed':
          // Undefined lets close use its own starting velocity.
          return staysOpen
            ? open()
            : close(position.value > bottomPoint.value ? velocity : undefined)
        case 'glide':
          return glide(velocity, false)
        case 'scrollBack':
          return glide(velocity, true)
      }
    }
    /** Takes back what was scrolled beyond the point. */
    function scrollBackTo(point: number) {
      'worklet'
      if (position.value < point) {
        position.value = point
        isContentOverscrolled.value = isScrolled()
        // This may have cut the swing of the opening short.
        scheduleOnRN(onOpened)
      }
    }
    return { open, close, follow, release, scrollBackTo }
  }, [])

  useAnimatedReaction(
    () => points.value.scrollEnd,
    (scrollEnd, before) => {
      // Shorter content or a leaving keyboard moves the end down, say from 200 to 400; a position
      // of 250 would then lie beyond it. The first run has nothing to compare with.
      const hasShrunk = before !== null && scrollEnd > before
      if (hasShrunk) {
        moves.scrollBackTo(scrollEnd)
      }
    },
  )

  useEffect(() => {
    // While the height is unknown, the points stay as they are.
    if (screenHeight > 0) {
      openPoint.value = getOpenPoint(screenHeight, openHeight)
      bottomPoint.value = screenHeight
    }
  }, [screenHeight, openHeight])
  const keyboardHeight = useKeyboardHeight()
  useEffect(() => {
    // The keyboard's height is sprung too, so the lift and the points derived from it change
    // gradually.
    keyboardOffset.value = withSpring(keyboardHeight, spring.value)
  }, [keyboardHeight])

  const style = useAnimatedStyle(() => ({
    transform: [
      {
        translateY: getDrawnTop(
          position.value + drag.value,
          points.value,
          keyboardLift.value,
          isContentOverscrolled.value,
        ),
      },
    ],
  }))

  return {
    moves,
    style,
    position,
    drag,
    points,
    highestPoint,
    scrollRange,
    isContentOverscrolled,
    topRowHeight,
    contentHeight,
  }
}
