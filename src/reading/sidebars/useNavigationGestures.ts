/*
 * Turns a swipe from the edge into movement of the open document. Swipes come from two sources,
 * the native pan gesture and the page's own edge-swipe events, and both run through the same drag
 * and release worklets, which write the shared offset. Release decides between closing and sliding
 * back, while the sliding flag keeps a finger from interfering with a running slide. The pan also
 * holds an interaction handle from the first touch, and a separate effect parks a closed overlay
 * beyond the window's edge.
 */
import { useEffect, useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import { Gesture } from 'react-native-gesture-handler'
import type { SharedValue } from 'react-native-reanimated'
import { scheduleOnRN, scheduleOnUI } from 'react-native-worklets'
import { SWIPE_BACK } from '#/content-frame/messages'
import { useLiveValueRef } from '#/foundations/hooks'
import { beginInteraction } from '#/foundations/interactions'
import { useContentFrameEventListener } from '#/page-channel/contentFrameChannel'
import { useDocumentNavigation } from '#/reading/opening/documentNavigation'
import {
  documentOmbrelNavigationState,
  useDidNavigateFromExternalApp,
} from '#/reading/opening/openDocumentState'
import {
  stackCardSlideAnimation,
  useDocumentOmbrelCurrentlyAnimatingStatusContext,
  useDocumentOmbrelGestureInteractionHandleContext,
} from '#/reading/opening/overlay'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'

/** Seconds for which the finger would go on at its last speed. */
const MOMENTUM = 0.3

type Swipe = Record<'translationX' | 'velocityX', number>

/** Swiping from the edge drags the open document away; past the middle of the window it closes. */
export function useNavigationGestures(offset: SharedValue<number>, enabled: boolean) {
  const { width } = useWindowDimensions()
  const isSliding = useDocumentOmbrelCurrentlyAnimatingStatusContext()
  const endInteraction = useDocumentOmbrelGestureInteractionHandleContext()
  // Through this ref the memoized worklets reach the latest navigation functions without the
  // gesture being rebuilt.
  const navigation = useLiveValueRef(useDocumentNavigation())
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  useClosedOverlayOutOfSight(offset, isSliding, width)

  const { drag, release } = useMemo(() => {
    const leave = () => navigation.current.navigateAwayFromDoc()
    const onSlideEnd = (closing: boolean) => navigation.current.onSlideEnd(closing)
    return {
      drag: ({ translationX }: Swipe) => {
        'worklet'
        // Writing the offset now would break off the slide that is under way.
        if (!isSliding.value) {
          offset.value = translationX
        }
      },
      release: ({ translationX, velocityX }: Swipe) => {
        'worklet'
        // In a window 400 wide, a finger let go at 80 with a speed of 500 counts as 80 + 150 =
        // 230, which is past 200 and closes. At 150 with a speed of -100 it counts as 120, and the
        // document stays.
        const closing = translationX + velocityX * MOMENTUM > width / 2
        if (!areAnimationsDisabled) {
          stackCardSlideAnimation(closing, closing ? width : 0, offset, isSliding, onSlideEnd)
        } else if (!closing) {
          // Without a slide there is no animation to report its end, so a swipe that stays reports
          // it here.
          scheduleOnRN(onSlideEnd, false)
        }
        // Leaving is scheduled at once and doesn't wait for the slide to end.
        if (closing) {
          scheduleOnRN(leave)
        }
      },
    }
  }, [offset, width, areAnimationsDisabled])

  // Drag and release are worklets, so events that arrive on the JS side are handed over to the UI
  // thread.
  useContentFrameEventListener(
    'edge-swipe',
    (swipe) => scheduleOnUI(swipe.isOver ? release : drag, swipe),
    // The system may take the touch away with the screen.
    { isIgnored: !enabled, evenWhenInactive: true },
  )

  return useMemo(() => {
    const begin = () => {
      // A handle that is still held is kept; a second one would replace it and leave the first
      // without an end.
      endInteraction.current ??= beginInteraction()
    }
    const end = () => {
      // During a slide the interaction is still going on, so the handle is left in place.
      if (!isSliding.value) {
        endInteraction.current?.()
        endInteraction.current = null
      }
    }
    return Gesture.Pan()
      .enabled(enabled)
      .hitSlop({ left: 0, width: SWIPE_BACK.edge })
      .activeOffsetX([-SWIPE_BACK.start, SWIPE_BACK.start])
      .failOffsetY([-SWIPE_BACK.fail, SWIPE_BACK.fail])
      .onBegin(() => {
        // This comes with the touch itself, before the pan is recognised, so even a tap takes a
        // handle. That is why a pan that fails has to give it back below.
        scheduleOnRN(begin)
      })
      .onChange(drag)
      .onEnd(release)
      .onFinalize((_event, isSuccess) => {
        if (!isSuccess) {
          scheduleOnRN(end)
        }
      })
  }, [enabled, drag, release])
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
      // Not by the offset: on a phone, what was just written there can't be read back at once.
      const isOpen = documentOmbrelNavigationState.getState().currentlyReadingId !== null
      if (!isOpen && !isSliding.value && !isFromOutside) {
        // A closed overlay parked at 400 would cover the right half of a window that has grown to
        // 800. Both timers may write this, with the same result.
        offset.value = width
      }
    }
    const timers = [10, 100].map((ms) => setTimeout(moveAway, ms))
    return () => timers.forEach(clearTimeout)
  }, [offset, isSliding, width, isFromOutside])
}
