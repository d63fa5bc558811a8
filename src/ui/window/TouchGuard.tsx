import { StyleSheet, View } from 'react-native'
import { create } from 'zustand'
import { SECOND_TOUCH_MS } from '#/platform/alerts/secondTouch'

const useGuard = create(() => ({ isUp: false }))
let end = 0
let timer: ReturnType<typeof setTimeout> | undefined

/**
 * A second touch belongs to what was there at the first. Whoever puts something else under the finger calls
 * this, and touches reach nothing for a moment.
 */
export function passOverTouches(duration = SECOND_TOUCH_MS): void {
  end = Math.max(end, performance.now() + duration)
  clearTimeout(timer)
  timer = setTimeout(() => useGuard.setState({ isUp: false }), end - performance.now())
  useGuard.setState({ isUp: true })
}

/** Lies over the whole app while touches are passed over. */
export function TouchGuard() {
  const isUp = useGuard((state) => state.isUp)
  return isUp ? <TouchCover /> : null
}

/** Keeps touches from what it lies over. */
export const TouchCover = () => <View style={styles.cover} />

const styles = StyleSheet.create({
  cover: {
    ...StyleSheet.absoluteFill,
    zIndex: 1,
    // Nobody sees it, but without a colour Android would let touches through.
    backgroundColor: 'rgba(0, 0, 0, 0.004)',
  },
})
