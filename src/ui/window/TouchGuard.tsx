import { useEffect, useState } from 'react'
import {
  Dimensions,
  type GestureResponderEvent,
  StyleSheet,
  View,
  type ViewProps,
} from 'react-native'
import { create } from 'zustand'
import { fromStart } from '#/foundations/layout/sides'
import {
  afterQuiet,
  getTouchedSpot,
  lastTouch,
  noteTouchAt,
  SECOND_TOUCH_MS,
  SLOW_TOUCH_MS,
} from '#/platform/alerts/secondTouch'

const useGuard = create<{ isUp: boolean; spot?: ReturnType<typeof getTouchedSpot> }>(() => ({
  isUp: false,
}))
let guards = 0
let stopFreeing: (() => void) | undefined

/** For the outermost view, which sees each touch before the others and leaves it to them. */
export function noteTouch({ nativeEvent }: GestureResponderEvent): boolean {
  noteTouchAt(fromStart(nativeEvent.pageX, Dimensions.get('window').width), nativeEvent.pageY)
  return false
}

/** A browser keeps touches on a page in a frame from the views around it. */
export function noteTouchInPage({ clientX, clientY }: { clientX: number; clientY: number }): void {
  noteTouchAt(clientX, clientY)
}

/**
 * A second touch belongs to what was there at the first. Whoever puts something else under the finger calls
 * this, and touches reach nothing for a moment.
 */
export function passOverTouches(duration = SECOND_TOUCH_MS): void {
  guards++
  useGuard.setState({ isUp: true })
  afterQuiet(duration, () => {
    guards--
    useGuard.setState({ isUp: guards > 0 })
  })
}

/**
 * For what nobody presses at once where it was opened; who closes something may mean what lay beneath.
 *
 * @returns Frees the place again, for when what was opened is gone before.
 */
export function passOverSlowTouch(): () => void {
  const spot = getTouchedSpot()
  const free = () => useGuard.setState((guard) => (guard.spot === spot ? { spot: undefined } : {}))
  stopFreeing?.()
  stopFreeing = afterQuiet(SLOW_TOUCH_MS, free)
  useGuard.setState({ spot })
  return free
}

/** Lies over the whole app, or over one place, while touches are passed over. */
export function TouchGuard() {
  const { isUp, spot } = useGuard()
  if (isUp) {
    return <TouchCover />
  }
  return spot ? <TouchCover style={spot} /> : null
}

/**
 * Among buttons that have just come beneath a finger, from `top` on: a second touch on the same place was meant for what
 * was there.
 */
export function SettlingSpot({ top }: { top: number }) {
  // biome-ignore lint/correctness/useExhaustiveDependencies(top): only their coming counts
  useEffect(() => {
    return lastTouch.isNew && lastTouch.y >= top ? passOverSlowTouch() : undefined
  }, [])
  return null
}

/**
 * Lies over what has just come beneath a finger, until the second touch is over that was meant for what
 * was there before. What came without a touch is free at once.
 */
export function SettlingCover() {
  const [isSettling, setIsSettling] = useState(() => lastTouch.isNew)
  useEffect(() => afterQuiet(SLOW_TOUCH_MS, () => setIsSettling(false)), [])
  return isSettling ? <TouchCover /> : null
}

/** Keeps touches from what it lies over. */
export const TouchCover = ({ style = StyleSheet.absoluteFill }: Pick<ViewProps, 'style'>) => (
  <View testID="touchCover" style={[styles.cover, style]} />
)

const styles = StyleSheet.create({
  cover: {
    position: 'absolute',
    zIndex: 1,
    // Nobody sees it, but without a colour Android would let touches through.
    backgroundColor: 'rgba(0, 0, 0, 0.004)',
  },
})
