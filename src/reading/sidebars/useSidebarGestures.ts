import { useCallback, useEffect, useMemo } from 'react'
import { useWindowDimensions } from 'react-native'
import { Gesture } from 'react-native-gesture-handler'
import {
  Easing,
  Extrapolation,
  interpolate,
  useAnimatedStyle,
  useDerivedValue,
  useSharedValue,
} from 'react-native-reanimated'
import { isRTL } from '#/foundations/layout/sides'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { closeAllMobileSubmenus } from '#/store/sheets'
import { withQVTiming } from '#/store/window/animationTiming'
import { useAnimatedState } from '#/ui/motion/useAnimatedState'

type Side = 'none' | 'left' | 'right'

const MAX_WIDTH = 346
/** What stays visible of the text. */
const TEXT_STRIP = 44
const SLIDE_MS = 200
/** A pull of this length decides which side is meant. */
const PULL_THRESHOLD = 20
/** Slower than this, the finger has come to rest and the sidebar goes back. */
const SPEED_THRESHOLD = 10

/** Edges where a pan means something else: going back, and the menu below the text. */
const LEFT_EDGE = 60
const RIGHT_EDGE_OF_WIDE_WINDOW = 80
const WIDE_WINDOW = 720
const BOTTOM_EDGE = 200

/**
 * The two sidebars of the reading screen: positions and what moves them. Offsets are positive while
 * the left one comes in, negative for the right one.
 */
export function useSidebarGestures({
  enabled = true,
  canPullIn = true,
}: {
  enabled?: boolean
  /** Off where a finger that moves sideways moves the text. An open sidebar can still be pushed out. */
  canPullIn?: boolean
}) {
  const { width } = useWindowDimensions()
  const sidebarWidth = Math.min(MAX_WIDTH, width - TEXT_STRIP)
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  /** Of the pan that is going on. */
  const dragOffset = useSharedValue(0)
  /** Where the sidebars rest. */
  const restingOffset = useSharedValue(0)
  const openSide = useSharedValue<Side>('none')
  const sideAtStart = useSharedValue<Side>('none')
  const isSlidingByItself = useSharedValue(false)
  const totalDragOffset = useDerivedValue(() => restingOffset.value + dragOffset.value)

  const visibleSide = useAnimatedState<Side>(() => {
    'worklet'
    return totalDragOffset.value === 0 ? 'none' : totalDragOffset.value > 0 ? 'left' : 'right'
  }, 'none')
  const isAnyOpen = useAnimatedState(() => {
    'worklet'
    return restingOffset.value !== 0
  }, false)
  const isPanned = enabled && (canPullIn || isAnyOpen)

  // biome-ignore lint/correctness/useExhaustiveDependencies(enabled): a document that is closed or opened has no open sidebar
  useEffect(() => {
    dragOffset.value = 0
    restingOffset.value = 0
    openSide.value = 'none'
    sideAtStart.value = 'none'
  }, [enabled])

  // The window was turned: an open sidebar has another width now.
  useEffect(() => {
    restingOffset.value = getRestingOffset(openSide.value, sidebarWidth)
  }, [sidebarWidth])

  const slideTo = useCallback(
    (side: Side, easing: (progress: number) => number) => {
      const target = getRestingOffset(side, sidebarWidth)
      isSlidingByItself.value = true
      openSide.value = side
      restingOffset.value = withQVTiming(
        areAnimationsDisabled,
        target,
        { duration: SLIDE_MS, easing },
        () => {
          'worklet'
          if (side === 'none') {
            restingOffset.value = 0
          }
          isSlidingByItself.value = false
        },
      )
    },
    [sidebarWidth, areAnimationsDisabled],
  )
  const open = useCallback(
    (side: Side) => {
      void closeAllMobileSubmenus()
      slideTo(side, Easing.in(Easing.quad))
    },
    [slideTo],
  )

  const panResponder = useMemo(
    () =>
      Gesture.Pan()
        .enabled(isPanned)
        .hitSlop({
          left: -LEFT_EDGE,
          right: width > WIDE_WINDOW ? -RIGHT_EDGE_OF_WIDE_WINDOW : 0,
          bottom: -BOTTOM_EDGE,
        })
        .activeOffsetX([-30, 30])
        .failOffsetY([-25, 25])
        .onBegin(() => {
          sideAtStart.value = openSide.value
        })
        .onChange(({ translationX }) => {
          const pulled = dragOffset.value
          const pulledTo: Side =
            pulled < -PULL_THRESHOLD ? 'right' : pulled > PULL_THRESHOLD ? 'left' : 'none'
          if (sideAtStart.value === 'none') {
            openSide.value = pulledTo
            dragOffset.value = translationX
          } else if (sideAtStart.value === 'left') {
            openSide.value = pulledTo === 'right' ? 'none' : 'left'
            dragOffset.value = Math.max(translationX, -restingOffset.value)
          } else {
            openSide.value = pulledTo === 'left' ? 'none' : 'right'
            dragOffset.value = Math.min(translationX, -restingOffset.value)
          }
        })
        .onFinalize(({ velocityX }, isSuccess) => {
          if (!isSuccess) {
            if (dragOffset.value !== 0) {
              // The system took the touch away.
              dragOffset.value = 0
              openSide.value = sideAtStart.value
            }
            if (!isSlidingByItself.value) {
              restingOffset.value = getRestingOffset(openSide.value, sidebarWidth)
            }
            return
          }
          const isPulledOpen =
            (openSide.value === 'left' && velocityX > SPEED_THRESHOLD) ||
            (openSide.value === 'right' && velocityX < -SPEED_THRESHOLD)
          if (!isPulledOpen) {
            openSide.value = 'none'
          }
          restingOffset.value += dragOffset.value
          dragOffset.value = 0
          restingOffset.value = withQVTiming(
            areAnimationsDisabled,
            getRestingOffset(openSide.value, sidebarWidth),
            {
              duration: SLIDE_MS,
              easing: Easing.out(Easing.quad),
            },
          )
        }),
    [isPanned, width, sidebarWidth, areAnimationsDisabled],
  )

  // Both rest at the start edge of the screen, wherever that is.
  const shift = isRTL ? width - sidebarWidth : 0
  const leftSideBarAnimatedStyles = useAnimatedStyle(() => ({
    transform: [
      {
        translateX: interpolate(
          totalDragOffset.value,
          [0, sidebarWidth],
          [-sidebarWidth - shift, -shift],
          Extrapolation.CLAMP,
        ),
      },
    ],
  }))
  const rightSidebarAnimatedStyles = useAnimatedStyle(() => ({
    transform: [
      {
        translateX: interpolate(
          totalDragOffset.value,
          [-sidebarWidth, 0],
          [width - sidebarWidth - shift, width],
          Extrapolation.CLAMP,
        ),
      },
    ],
  }))

  const operations = useMemo(
    () => ({
      openLeftMenu: () => open('left'),
      openRightMenu: () => open('right'),
      closeSidePanels: () => slideTo('none', Easing.linear),
    }),
    [open, slideTo],
  )
  return {
    ...operations,
    panResponder,
    leftSideBarAnimatedStyles,
    rightSidebarAnimatedStyles,
    sidebarWidth,
    totalDragOffset,
    visibleSide,
    isAnyOpen,
  }
}

function getRestingOffset(side: Side, sidebarWidth: number): number {
  'worklet'
  return side === 'none' ? 0 : side === 'left' ? sidebarWidth : -sidebarWidth
}
