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
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { scheduleOnUI } from 'react-native-worklets'
import { useLiveValueRef } from '#/foundations/hooks'
import { DisplayTheme } from '#/foundations/screenEnums'
import { useHiddenBehind } from '#/ui/sheet/BehindSheets'
import { BottomSheetWrapper } from '#/ui/sheet/BottomSheetWrapper'
import { getBackdropOffset, getBackdropStrength } from '#/ui/sheet/geometry'
import { MultiShadow } from '#/ui/sheet/MultiShadow'
import { BottomSheetStyles } from '#/ui/sheet/styles'
import { useMouseOnSheet } from '#/ui/sheet/useMouseOnSheet'
import { useSheetMotion } from '#/ui/sheet/useSheetMotion'
import { useStyleWithTheme, useThemeType } from '#/ui/theming'
import { useHeldFocus } from '#/ui/window/focus'
import { passOverSlowTouch, passOverTouches } from '#/ui/window/TouchGuard'
import { useBackPress } from '#/ui/window/useBackPress'
import { useIsScreenInFront } from '#/ui/window/useIsScreenInFront'
import { useWindowHeight } from '#/ui/window/useWindowHeight'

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
  /** What was typed would be lost: a slip of the finger closes it no more, and a touch beside it ends the typing. */
  holdsTyped?: boolean
  disableKeyboardDismissal?: boolean
  style?: StyleProp<ViewStyle>
  topRowStyle?: StyleProp<ViewStyle>
  onLayout?: (event: LayoutChangeEvent) => void
  /** The view that holds the inside of the sheet. */
  ref?: Ref<View>
}

/**
 * The panel that every sheet is built on. It is its own scroller: one gesture moves the panel and,
 * once it stands at its highest, the content.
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
  holdsTyped = false,
  disableKeyboardDismissal = false,
  style,
  topRowStyle,
  onLayout,
  ref,
}: BottomSheetProps) {
  const styles = useStyleWithTheme(BottomSheetStyles)
  const themeType = useThemeType()
  const screenHeight = useWindowHeight()

  // The contents of a closed sheet are not even mounted.
  const [isDrawn, setIsDrawn] = useState(false)
  const drawnTimer = useRef<ReturnType<typeof setTimeout>>(undefined)
  const callbacks = useLiveValueRef({
    onOpen,
    onClose,
    disableKeyboardDismissal,
    allowDocumentScrolling,
    isDrawn,
    isOpen,
  })

  const opened = useCallback(() => callbacks.current.onOpen?.(), [])
  const dismissKeyboard = () => {
    if (!callbacks.current.disableKeyboardDismissal) {
      Keyboard.dismiss()
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies(dismissKeyboard): it reads nothing but references
  const closing = useCallback(() => {
    const { onClose, allowDocumentScrolling, isOpen } = callbacks.current
    if (isOpen) {
      dismissKeyboard()
    }
    if (!allowDocumentScrolling) {
      passOverTouches()
    }
    onClose?.()
    clearTimeout(drawnTimer.current)
    drawnTimer.current = setTimeout(() => setIsDrawn(false), CLOSING_TIME)
  }, [])
  useEffect(() => () => clearTimeout(drawnTimer.current), [])

  const motion = useSheetMotion({
    screenHeight,
    openHeight,
    scrollAllowance,
    onOpened: opened,
    onClosing: closing,
  })
  const { moves, position, drag, points } = motion
  const grabberScale = useSharedValue(1)

  // biome-ignore lint/correctness/useExhaustiveDependencies: only other content begins at its top
  useEffect(() => {
    if (contentKey !== undefined) {
      scheduleOnUI(moves.scrollBackTo, motion.highestPoint.value)
    }
  }, [contentKey])

  const pan = useMemo(
    () =>
      Gesture.Pan()
        .enabled(!disablePanHandlers)
        .shouldCancelWhenOutside(false)
        .activeOffsetY([-8, 8])
        .failOffsetX([-20, 20])
        .onUpdate(({ translationY }) => moves.follow(translationY))
        .onEnd(({ translationY, velocityY }) =>
          moves.release(translationY, 1.1 * velocityY, holdsTyped),
        ),
    [disablePanHandlers, holdsTyped, moves],
  )

  // biome-ignore lint/correctness/useExhaustiveDependencies: an open sheet moves when its height changes
  useEffect(() => {
    if (screenHeight > 0 && followsOpenHeight && isOpen && isDrawn) {
      scheduleOnUI(moves.open)
    }
  }, [screenHeight, openHeight])
  // biome-ignore lint/correctness/useExhaustiveDependencies: it moves when it is opened or closed, and when the window changes
  useEffect(() => {
    if (screenHeight === 0) {
      return
    }
    if (isOpen) {
      position.value = screenHeight
      clearTimeout(drawnTimer.current)
      setIsDrawn(true)
      scheduleOnUI(moves.open)
    } else if (callbacks.current.isDrawn) {
      // Not any later: a field of the sheet that takes its place may have the focus by then.
      dismissKeyboard()
      moves.close()
    } else {
      position.value = screenHeight
      onClose?.()
    }
  }, [isOpen, screenHeight])

  // biome-ignore lint/correctness/useExhaustiveDependencies(allowDocumentScrolling): only the opening has touches to pass over
  useEffect(() => {
    if (isOpen && !allowDocumentScrolling) {
      passOverTouches()
      passOverSlowTouch()
    }
  }, [isOpen])

  // While it goes down, a sheet still shows what it held.
  const held = useRef({ topRowComponent, children })
  if (isOpen) {
    held.current = { topRowComponent, children }
  }

  const isInFront = useIsScreenInFront() && isOpen
  useBackPress(isInFront, () => moves.close())
  const inside = useRef<View>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the view comes and goes with them
  useImperativeHandle(ref, () => inside.current as View, [isDrawn, disabled])
  const isAlone = isInFront && isDrawn && !allowDocumentScrolling
  useHeldFocus(inside, isAlone)
  useHiddenBehind(isAlone)
  const mouseRef = useMouseOnSheet({
    isEnabled: isDrawn && !disablePanHandlers,
    ...motion,
  })

  const backdropOpacity = themeType === DisplayTheme.Dark ? 0.4 : 0.1
  const backdropStyle = useAnimatedStyle(() => ({
    opacity: backdropOpacity * getBackdropStrength(position.value + drag.value, points.value),
    transform: [
      { translateY: getBackdropOffset(position.value + drag.value, points.value.bottomPoint) },
    ],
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
                if (holdsTyped) {
                  Keyboard.dismiss()
                } else {
                  onClose()
                }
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
          style={[styles.container, style, motion.style]}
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
                  maxMainSheetPoint={motion.highestPoint}
                  maxScrollDeltaFromInternalWrapper={motion.scrollRange}
                  currentTopRowHeight={motion.topRowHeight}
                  currentInternalContainerHeight={motion.contentHeight}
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
