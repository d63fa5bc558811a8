import {
  type ReactNode,
  type Ref,
  useCallback,
  useEffect,
  useImperativeHandle,
  useMemo,
  useRef,
  useState,
} from 'react'
import {
  Keyboard,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, {
  ReduceMotion,
  useAnimatedReaction,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
  withDecay,
  withSpring,
} from 'react-native-reanimated'
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets'
import { useLiveValueRef } from '#/foundations/hooks'
import { DisplayTheme } from '#/foundations/screenEnums'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { BottomSheetWrapper } from '#/ui/sheet/BottomSheetWrapper'
import {
  chooseMove,
  getBackdropOffset,
  getBackdropStrength,
  getDrawnTop,
  getHighestPoint,
  getKeyboardLift,
  getOpenPoint,
  getScrollRange,
} from '#/ui/sheet/geometry'
import { MultiShadow } from '#/ui/sheet/MultiShadow'
import { BottomSheetStyles } from '#/ui/sheet/styles'
import { useMouseOnSheet } from '#/ui/sheet/useMouseOnSheet'
import { useStyleWithTheme, useThemeType } from '#/ui/theming'
import { useHeldFocus } from '#/ui/window/focus'
import { passOverTouches } from '#/ui/window/TouchGuard'
import { useBackPress } from '#/ui/window/useBackPress'
import { useIsScreenInFront } from '#/ui/window/useIsScreenInFront'
import { useKeyboardHeight } from '#/ui/window/useKeyboardHeight'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

const SPRING_CONFIG = {
  damping: 30,
  stiffness: 400,
  mass: 1,
  overshootClamping: false,
}
const CLOSING_TIME = 250

export interface BottomSheetProps {
  isOpen: boolean
  /** What a screen reader calls the sheet. */
  label?: string
  /** The visible height of the sheet at rest. A change shows at the next opening ... */
  openHeight: number
  /** ... or at once. */
  followsOpenHeight?: boolean
  /** May come more than once per close, and comes once when the sheet is mounted closed. */
  onClose?: () => void
  onOpen?: () => void
  topRowComponent?: ReactNode
  children?: ReactNode
  /** How far the sheet can be drawn up above its open height; the sign doesn't count. */
  scrollAllowance?: number
  /** When it changes, the content is shown from its start again. */
  contentKey?: string
  backdrop?: boolean
  /** No backdrop: what lies behind the sheet can be touched. */
  allowDocumentScrolling?: boolean
  shadow?: boolean
  showGrabber?: boolean
  /** Draws the empty surface only. */
  disabled?: boolean
  disablePanHandlers?: boolean
  disableKeyboardDismissal?: boolean
  style?: StyleProp<ViewStyle>
  topRowStyle?: StyleProp<ViewStyle>
  onLayout?: (event: LayoutChangeEvent) => void
  /** The view that holds the inside of the sheet. */
  ref?: Ref<View>
}

/**
 * The panel that every sheet is built on. It is its own scroller: one gesture moves the panel and,
 * once it stands at its highest, the content. All of that runs on the UI thread.
 */
export function BottomSheet({
  isOpen,
  label,
  openHeight,
  followsOpenHeight = false,
  onClose,
  onOpen,
  topRowComponent,
  children,
  scrollAllowance = 0,
  contentKey,
  backdrop = true,
  allowDocumentScrolling = false,
  shadow = false,
  showGrabber = true,
  disabled = false,
  disablePanHandlers = false,
  disableKeyboardDismissal = false,
  style,
  topRowStyle,
  onLayout,
  ref,
}: BottomSheetProps) {
  const styles = useStyleWithTheme(BottomSheetStyles)
  const themeType = useThemeType()
  const screenHeight = useWindowHeight()
  const keyboardHeight = useKeyboardHeight()

  const openPoint = useSharedValue(getOpenPoint(screenHeight, openHeight))
  const bottomPoint = useSharedValue(screenHeight)
  const keyboardOffset = useSharedValue(0)
  const topRowHeight = useSharedValue(0)
  const contentHeight = useSharedValue(0)
  const position = useSharedValue(screenHeight)
  const drag = useSharedValue(0)
  const isContentOverscrolled = useSharedValue(false)
  const grabberScale = useSharedValue(1)

  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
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
  const points = useDerivedValue(() => ({
    openPoint: openPoint.value,
    highestPoint: highestPoint.value,
    scrollEnd: highestPoint.value + scrollRange.value,
    bottomPoint: bottomPoint.value,
  }))

  // The contents of a closed sheet are not even mounted.
  const [isDrawn, setIsDrawn] = useState(false)
  const drawnTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const callbacks = useLiveValueRef({
    onOpen,
    onClose,
    disableKeyboardDismissal,
    allowDocumentScrolling,
    isDrawn,
  })

  const opened = useCallback(() => callbacks.current.onOpen?.(), [])
  const closing = useCallback(() => {
    const { onClose, disableKeyboardDismissal, allowDocumentScrolling, isDrawn } = callbacks.current
    // A sheet that isn't shown has no say over the keyboard.
    if (isDrawn && !disableKeyboardDismissal) {
      Keyboard.dismiss()
    }
    if (!allowDocumentScrolling) {
      passOverTouches()
    }
    onClose?.()
    clearTimeout(drawnTimer.current)
    drawnTimer.current = setTimeout(() => setIsDrawn(false), CLOSING_TIME)
  }, [])
  useEffect(() => () => clearTimeout(drawnTimer.current), [])

  // The order counts: on its way to the UI thread a function takes those it calls along.
  const moves = useMemo(() => {
    function isScrolled() {
      'worklet'
      return position.value + drag.value < highestPoint.value && scrollRange.value !== 0
    }
    function springTo(point: number, velocity: number, mustArrive: boolean) {
      'worklet'
      position.value = withSpring(point, { ...spring.value, velocity }, (isFinished) => {
        if (isFinished || !mustArrive) {
          scheduleOnRN(opened)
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
      if (position.value < openPoint.value) {
        position.value = openPoint.value
      }
      scheduleOnRN(closing)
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
          if (isBackToTop) {
            isContentOverscrolled.value = isScrolled()
          }
        },
      )
    }
    function release(translation: number, velocity: number) {
      'worklet'
      drag.value = 0
      position.value += translation
      switch (chooseMove(position.value, translation, points.value, isContentOverscrolled.value)) {
        case 'scrollEnd':
          return springTo(points.value.scrollEnd, velocity, false)
        case 'highest':
          isContentOverscrolled.value = false
          return springTo(highestPoint.value, translation < 0 ? velocity : 0, false)
        case 'open':
          return open()
        case 'closed':
          return close(position.value > bottomPoint.value ? velocity : undefined)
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
        scheduleOnRN(opened)
      }
    }
    return { open, close, release, isScrolled, scrollBackTo }
  }, [])

  useAnimatedReaction(
    () => points.value.scrollEnd,
    (scrollEnd, before) => {
      const hasShrunk = before !== null && scrollEnd > before
      if (hasShrunk) {
        moves.scrollBackTo(scrollEnd)
      }
    },
  )
  useEffect(() => {
    if (contentKey !== undefined) {
      scheduleOnUI(moves.scrollBackTo, highestPoint.value)
    }
  }, [contentKey])

  const pan = useMemo(
    () =>
      Gesture.Pan()
        .enabled(!disablePanHandlers)
        .shouldCancelWhenOutside(false)
        .activeOffsetY([-8, 8])
        .failOffsetX([-20, 20])
        .onUpdate(({ translationY }) => {
          drag.value = translationY
          if (moves.isScrolled()) {
            isContentOverscrolled.value = true
          }
        })
        .onEnd(({ translationY, velocityY }) => moves.release(translationY, 1.1 * velocityY)),
    [disablePanHandlers, moves],
  )

  useEffect(() => {
    if (screenHeight > 0) {
      openPoint.value = getOpenPoint(screenHeight, openHeight)
      if (followsOpenHeight && isOpen && isDrawn) {
        scheduleOnUI(moves.open)
      }
    }
  }, [screenHeight, openHeight])
  useEffect(() => {
    keyboardOffset.value = withSpring(keyboardHeight, spring.value)
  }, [keyboardHeight])
  useEffect(() => {
    if (screenHeight === 0) {
      return
    }
    bottomPoint.value = screenHeight
    if (isOpen) {
      position.value = screenHeight
      clearTimeout(drawnTimer.current)
      setIsDrawn(true)
      scheduleOnUI(moves.open)
    } else if (callbacks.current.isDrawn) {
      moves.close()
    } else {
      position.value = screenHeight
      onClose?.()
    }
  }, [isOpen, screenHeight])

  // While it goes down, a sheet still shows what it held.
  const held = useRef({ topRowComponent, children })
  if (isOpen) {
    held.current = { topRowComponent, children }
  }

  const isInFront = useIsScreenInFront() && isOpen
  useBackPress(isInFront, () => moves.close())
  const inside = useRef<View>(null)
  useImperativeHandle(ref, () => inside.current as View, [isDrawn, disabled])
  useHeldFocus(inside, isInFront && isDrawn && !allowDocumentScrolling)
  const mouseRef = useMouseOnSheet({
    isEnabled: isDrawn && !disablePanHandlers,
    position,
    points,
    topRowHeight,
    isContentOverscrolled,
  })

  const sheetStyle = useAnimatedStyle(() => ({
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
  const backdropOpacity = themeType === DisplayTheme.Dark ? 0.4 : 0.1
  const backdropStyle = useAnimatedStyle(() => ({
    opacity: backdropOpacity * getBackdropStrength(position.value + drag.value, points.value),
    transform: [{ translateY: getBackdropOffset(position.value + drag.value, bottomPoint.value) }],
  }))

  if (!isDrawn) {
    return null
  }
  return (
    <>
      {backdrop && !allowDocumentScrolling ? (
        <Animated.View style={[styles.backdrop, backdropStyle]}>
          {onClose ? (
            <View
              style={styles.backdropTouch}
              onStartShouldSetResponder={() => true}
              onResponderRelease={(event) => {
                // Or a browser would send a click after it, to what has lain beneath.
                event.preventDefault()
                onClose()
              }}
            />
          ) : null}
        </Animated.View>
      ) : null}
      <GestureDetector gesture={pan} touchAction={disablePanHandlers ? 'auto' : 'pan-x'}>
        <Animated.View
          ref={mouseRef}
          role="dialog"
          aria-label={label}
          style={[styles.container, style, sheetStyle]}
          onLayout={onLayout}
        >
          {disabled ? null : (
            <MultiShadow
              styles={[StyleSheet.absoluteFill, styles.commonShadowStyles]}
              shadowStyles={shadow ? [styles.shadow1, styles.shadow2, styles.shadow3] : []}
            >
              <View style={styles.expandedDrawer} ref={inside}>
                <BottomSheetWrapper
                  topRowComponent={held.current.topRowComponent}
                  topRowStyle={topRowStyle}
                  showGrabber={showGrabber}
                  grabberScale={grabberScale}
                  currentPosition={position}
                  panDeltaY={drag}
                  maxMainSheetPoint={highestPoint}
                  maxScrollDeltaFromInternalWrapper={scrollRange}
                  currentTopRowHeight={topRowHeight}
                  currentInternalContainerHeight={contentHeight}
                >
                  {held.current.children}
                </BottomSheetWrapper>
              </View>
            </MultiShadow>
          )}
        </Animated.View>
      </GestureDetector>
    </>
  )
}
