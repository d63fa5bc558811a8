/*
 * Slides its children down from above the screen, and out again after a swipe to the left, right
 * or top or a call of hideModal on the ref. Both ways out go through leaveTo, which raises
 * isLeaving, animates one of the two offsets and at the end calls setVisible(false) on the React
 * Native thread. isLeaving is not lowered again, so the parent has to unmount the popup once it
 * has left and mount a new one for the next showing.
 */
import { type ReactNode, type Ref, useEffect, useImperativeHandle, useMemo } from 'react'
import { type StyleProp, useWindowDimensions, type ViewStyle } from 'react-native'
import { Gesture, GestureDetector } from 'react-native-gesture-handler'
import Animated, { useAnimatedStyle, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { withQVTiming } from '#/store/window/animationTiming'

export interface SwipeablePopupHandle {
  /** Takes the card back up. */
  hideModal(): void
}

interface SwipeablePopupProps {
  visible: boolean
  setVisible: (isVisible: boolean) => void
  style?: StyleProp<ViewStyle>
  children?: ReactNode
  ref?: Ref<SwipeablePopupHandle>
}

const ABOVE_SCREEN = -200
const SWIPE_DISTANCE = 20

/** A card that comes down from the top and can be swiped away to either side or up. */
export function SwipeablePopup({ visible, setVisible, style, children, ref }: SwipeablePopupProps) {
  const { width } = useWindowDimensions()
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  const x = useSharedValue(0)
  const y = useSharedValue(ABOVE_SCREEN)
  const isLeaving = useSharedValue(false)

  const { leaveTo, hideModal } = useMemo(() => {
    const onLeft = () => setVisible(false)
    function leaveTo(offset: typeof x, target: number) {
      'worklet'
      isLeaving.value = true
      offset.value = withQVTiming(areAnimationsDisabled, target, undefined, (isFinished) => {
        'worklet'
        // Only an exit that ran to its end reports the popup as hidden.
        if (isFinished) {
          scheduleOnRN(onLeft)
        }
      })
    }
    return { leaveTo, hideModal: () => leaveTo(y, ABOVE_SCREEN) }
  }, [areAnimationsDisabled, setVisible])

  useEffect(() => {
    if (visible) {
      y.value = withQVTiming(areAnimationsDisabled, 0)
    }
  }, [visible, areAnimationsDisabled])
  useImperativeHandle(ref, () => ({ hideModal }), [hideModal])

  const pan = useMemo(
    () =>
      Gesture.Pan()
        .activeOffsetX([-SWIPE_DISTANCE, SWIPE_DISTANCE])
        .activeOffsetY(-SWIPE_DISTANCE)
        .onUpdate(({ translationX, translationY }) => {
          // Updates go on while the finger moves, so the first direction to pass the threshold
          // wins.
          if (isLeaving.value) {
            return
          }
          // Sideways is tested before upwards: a move of 25 to the right and 30 up sends the card
          // one window width to the right.
          if (Math.abs(translationX) > SWIPE_DISTANCE) {
            leaveTo(x, translationX > 0 ? width : -width)
          } else if (translationY < -SWIPE_DISTANCE) {
            leaveTo(y, ABOVE_SCREEN)
          }
        }),
    [leaveTo, width],
  )
  const offsetStyle = useAnimatedStyle(() => ({
    transform: [{ translateX: x.value }, { translateY: y.value }],
  }))
  return (
    <GestureDetector gesture={pan}>
      <Animated.View style={[style, offsetStyle]}>{children}</Animated.View>
    </GestureDetector>
  )
}
