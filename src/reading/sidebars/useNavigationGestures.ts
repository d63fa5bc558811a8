import { useCallback, useEffect, useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import { Gesture } from 'react-native-gesture-handler'
import type { SharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { useLiveValueRef } from '#/foundations/hooks'
import { beginInteraction } from '#/foundations/interactions'
import { isRTL } from '#/foundations/text/isRTL'
import { useDidNavigateFromExternalApp } from '#/reading/opening/openDocumentState'
import {
  stackCardSlideAnimation,
  useDocumentOmbrelCurrentlyAnimatingStatusContext,
  useDocumentOmbrelGestureInteractionHandleContext,
} from '#/reading/opening/overlay'

/** Width of the strip at the edge where the finger has to start. */
const EDGE = 50
/** Seconds for which the finger would go on at its last speed. */
const MOMENTUM = 0.3

/** Swiping from the edge drags the open document away; past the middle of the window it closes. */
export function useNavigationGestures(
  offset: SharedValue<number>,
  onClosed: () => void,
  enabled: boolean,
) {
  const { width } = useWindowDimensions()
  const isSliding = useDocumentOmbrelCurrentlyAnimatingStatusContext()
  const endInteraction = useDocumentOmbrelGestureInteractionHandleContext()
  const latestOnClosed = useLiveValueRef(onClosed)
  useClosedOverlayOutOfSight(offset, isSliding, width)

  const onAnimationEnd = useCallback(
    (closing: boolean, isFinished: boolean) => {
      endInteraction.current?.()
      endInteraction.current = null
      if (closing) {
        latestOnClosed.current()
      }
      if (!isFinished) {
        offset.value = closing ? width : 0
      }
    },
    [width],
  )

  return useMemo(() => {
    const begin = () => {
      endInteraction.current ??= beginInteraction()
    }
    const end = () => {
      if (!isSliding.value) {
        endInteraction.current?.()
        endInteraction.current = null
      }
    }
    const direction = isRTL ? -1 : 1
    return Gesture.Pan()
      .enabled(enabled)
      .hitSlop({ left: 0, width: EDGE })
      .activeOffsetX([-30, 30])
      .failOffsetY([-25, 25])
      .onBegin(() => {
        scheduleOnRN(begin)
      })
      .onChange(({ translationX }) => {
        offset.value = translationX
      })
      .onEnd(({ translationX, velocityX }) => {
        const closing = (translationX + velocityX * MOMENTUM) * direction > width / 2
        stackCardSlideAnimation(closing, closing ? width : 0, offset, isSliding, onAnimationEnd)
      })
      .onFinalize((_event, isSuccess) => {
        if (!isSuccess) {
          scheduleOnRN(end)
        }
      })
  }, [enabled, width, onAnimationEnd])
}

/** After the window has changed its width, the closed overlay would peep in. */
function useClosedOverlayOutOfSight(
  offset: SharedValue<number>,
  isSliding: SharedValue<boolean>,
  width: number,
): void {
  const isFromOutside = useDidNavigateFromExternalApp()
  useEffect(() => {
    if (offset.value === 0) {
      return
    }
    const moveAway = () => {
      if (offset.value !== 0 && !isSliding.value && !isFromOutside) {
        offset.value = width
      }
    }
    const timers = [10, 100].map((ms) => setTimeout(moveAway, ms))
    return () => timers.forEach(clearTimeout)
  }, [width, isFromOutside])
}
