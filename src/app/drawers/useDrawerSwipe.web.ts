/*
 * Recognizes a swipe from the edge of the window and opens the drawer for it. A touch that begins
 * near the edge is remembered in a ref, so following it causes no render, and later moves are
 * measured against it.
 */
import { DrawerActions } from '@react-navigation/native'
import { type TouchEvent, useRef } from 'react'
import type { DrawerNavigation } from '#/app/drawers/drawerNavigation'
import { fromStart } from '#/foundations/layout/sides'
import { DRAWER_EDGE } from '#/ui/touchArea'

const SWIPE_DISTANCE = 40

const locate = ({ touches: [touch] }: { touches: ArrayLike<Touch> & Iterable<Touch> }) => ({
  x: fromStart(touch!.clientX, window.innerWidth),
  y: touch!.clientY,
})

/** A browser's drawer has no gestures. These props let a view open it by a swipe from the edge. */
export function useDrawerSwipe(navigation: DrawerNavigation, isEnabled: boolean): object {
  const start = useRef<{ x: number; y: number }>(null)
  return {
    onTouchStart({ nativeEvent }: TouchEvent) {
      const point = locate(nativeEvent)
      // A touch that starts elsewhere clears the earlier start, so its moves are ignored.
      start.current = isEnabled && point.x < DRAWER_EDGE ? point : null
    },
    onTouchMove({ nativeEvent }: TouchEvent) {
      if (!start.current) {
        return
      }
      const { x, y } = locate(nativeEvent)
      // The way across must exceed both 40 and the way up or down. Moving 50 across and 20 down
      // opens the drawer; 50 across and 60 down counts as scrolling.
      if (x - start.current.x > Math.max(SWIPE_DISTANCE, Math.abs(y - start.current.y))) {
        // Forgetting the start lets one swipe open the drawer just once, however far the finger
        // goes on.
        start.current = null
        navigation.dispatch(DrawerActions.openDrawer())
      }
    },
  }
}
