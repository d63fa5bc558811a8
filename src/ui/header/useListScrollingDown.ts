import { useFocusEffect } from '@react-navigation/native'
import { useCallback, useRef, useState } from 'react'
import type { Animated } from 'react-native'
import { useAnimatedValueListener } from '#/ui/motion/useAnimatedValueListener'

/** So far a finger may slip up before the list counts as scrolled up. */
const TOLERANCE = 2

interface ScrollDirection {
  isDown: boolean
  /** The point that the next offset is compared with. */
  reference: number
}

export function followScroll(current: ScrollDirection, offset: number): ScrollDirection {
  if (offset < 0) {
    return current
  }
  if (offset > current.reference) {
    return { isDown: true, reference: offset }
  }
  return offset < current.reference - TOLERANCE ? { isDown: false, reference: offset } : current
}

/** True while the list is being scrolled down, for bars that make room then. */
export function useListScrollingDown(scrollValue: Animated.Value, shouldResetOnFocus = true) {
  const [isDown, setIsDown] = useState(false)
  const direction = useRef<ScrollDirection>({ isDown: false, reference: 0 })

  useFocusEffect(
    useCallback(() => {
      if (shouldResetOnFocus) {
        direction.current = { ...direction.current, isDown: false }
        setIsDown(false)
      }
    }, [shouldResetOnFocus]),
  )

  useAnimatedValueListener(
    scrollValue,
    useCallback(({ value }) => {
      direction.current = followScroll(direction.current, value)
      setIsDown(direction.current.isDown)
    }, []),
  )
  return isDown
}
