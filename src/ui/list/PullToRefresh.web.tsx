/*
 * Wraps a scroll view and turns a downward finger drag that begins at its top into a refresh. The
 * start of a touch is noted without claiming it, so presses and scrolls still reach the child.
 * Later moves are compared with that start, and only a clear downward one takes the gesture over.
 * The pull then places the disc until the release or a termination sets it back to 0.
 */
import { useRef, useState } from 'react'
import {
  type GestureResponderEvent,
  type RefreshControlProps,
  StyleSheet,
  View,
} from 'react-native'
import { Spinner } from '#/ui/progress/Spinner'
import { useTheme } from '#/ui/theming'

const SIZE = 36
/** A finger that has moved less may still mean to press. */
const SLOP = 12
/** The disc follows at half the finger's way; released here or further down, it refreshes. */
const RESTING_PLACE = 56
const MAX_PULL = 90

/** The browser's own control does nothing. A scroll view hands itself in as the child. */
export function PullToRefresh({ refreshing, onRefresh, style, children }: RefreshControlProps) {
  const theme = useTheme()
  const frame = useRef<View>(null)
  const start = useRef<{ x: number; y: number }>(null)
  const [pull, setPull] = useState(0)

  const noteStart = ({ nativeEvent }: GestureResponderEvent) => {
    // The child is drawn before the disc, so the first element is the scroller.
    const scroller = (frame.current as unknown as HTMLElement).firstElementChild
    const isFinger = (nativeEvent as { type?: string }).type === 'touchstart'
    const canPull = isFinger && !refreshing && (scroller?.scrollTop ?? 0) < 1
    start.current = canPull ? { x: nativeEvent.pageX, y: nativeEvent.pageY } : null
    return false
  }
  const isPull = ({ nativeEvent: { pageX, pageY } }: GestureResponderEvent) => {
    if (!start.current) {
      return false
    }
    const across = Math.abs(pageX - start.current.x)
    const down = pageY - start.current.y
    if (Math.max(across, Math.abs(down)) < SLOP) {
      return false
    }
    // From 12 pixels on the direction decides: 10 across and 20 down is a pull, while 20 across
    // and 10 down, or a move upwards, clears `start` until another touch begins.
    if (down <= across) {
      // A swipe or a scroll stays one.
      start.current = null
    }
    return start.current !== null
  }
  // Half the way, kept within 0 and 90: 100 down gives 50 and doesn't refresh, 112 gives 56 and
  // does, 180 or more gives 90.
  const getPull = ({ nativeEvent }: GestureResponderEvent) =>
    Math.min(Math.max((nativeEvent.pageY - (start.current?.y ?? 0)) / 2, 0), MAX_PULL)

  // This is where the disc's lower edge lies: at 20 its top is at -16, and the frame clips that
  // part.
  const place = refreshing ? RESTING_PLACE : pull
  return (
    <View
      ref={frame}
      style={[styles.frame, style]}
      onStartShouldSetResponderCapture={noteStart}
      onMoveShouldSetResponderCapture={isPull}
      onResponderMove={(event) => setPull(getPull(event))}
      onResponderTerminate={() => setPull(0)}
      onResponderRelease={(event) => {
        setPull(0)
        if (getPull(event) >= RESTING_PLACE) {
          onRefresh?.()
        }
      }}
    >
      {children}
      {place > 0 ? (
        <View
          role="progressbar"
          aria-label="Refreshing"
          style={[
            styles.disc,
            theme.shadow200,
            { backgroundColor: theme.backgroundElevated, top: place - SIZE },
            place < RESTING_PLACE && styles.faint,
          ]}
        >
          <Spinner size={22} />
        </View>
      ) : null}
    </View>
  )
}

const styles = StyleSheet.create({
  frame: { flex: 1, overflow: 'hidden' },
  disc: {
    position: 'absolute',
    alignSelf: 'center',
    width: SIZE,
    height: SIZE,
    borderRadius: SIZE / 2,
    alignItems: 'center',
    justifyContent: 'center',
    pointerEvents: 'none',
  },
  faint: { opacity: 0.6 },
})
