import { createContext, type ReactNode, type RefObject, useContext, useMemo, useRef } from 'react'
import { useWindowDimensions } from 'react-native'
import { ReduceMotion, type SharedValue, useSharedValue, withSpring } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { documentOmbrelNavigationState } from '#/reading/opening/openDocumentState'

/**
 * The reading screen lies over the whole app and is slid in and out. These values say where it is;
 * gestures and animations on the UI thread read and write them without the app's thread.
 */
interface OverlayValues {
  /** 0 when a document is fully shown, the width of the window when none is. */
  offset: SharedValue<number>
  style: SharedValue<'normal' | 'digest'>
  isSliding: SharedValue<boolean>
  /** The route of the logged-in stack that is in front. Written by the reading screen. */
  activeRoute: SharedValue<string>
  /** Ends the interaction that lasts while the overlay moves. */
  endInteraction: RefObject<(() => void) | null>
}

const OverlayContext = createContext<OverlayValues | null>(null)

export function DocumentOmbrelAnimationContextProviders({ children }: { children: ReactNode }) {
  const { width } = useWindowDimensions()
  // A document that was open in the screen before this one still is.
  const isOpen = documentOmbrelNavigationState.getState().currentlyReadingId !== null
  const offset = useSharedValue(isOpen ? 0 : width)
  const style = useSharedValue<'normal' | 'digest'>('normal')
  const isSliding = useSharedValue(false)
  const activeRoute = useSharedValue('LoggedInRootContainerTabs')
  const endInteraction = useRef<(() => void) | null>(null)
  const values = useMemo(() => ({ offset, style, isSliding, activeRoute, endInteraction }), [])
  return <OverlayContext.Provider value={values}>{children}</OverlayContext.Provider>
}

function useOverlay(): OverlayValues {
  const values = useContext(OverlayContext)
  if (!values) {
    throw new Error('Outside DocumentOmbrelAnimationContextProviders there is no reading overlay')
  }
  return values
}

export const useDocumentOmbrelAnimatedValueContext = () => useOverlay().offset
export const useDocumentOmbrelAnimationStyleContext = () => useOverlay().style
export const useDocumentOmbrelCurrentlyAnimatingStatusContext = () => useOverlay().isSliding
export const useDocumentOmbrelCurrentActiveRouteContext = () => useOverlay().activeRoute
export const useDocumentOmbrelGestureInteractionHandleContext = () => useOverlay().endInteraction

const SPRING = { mass: 2, stiffness: 500, damping: 100, velocity: 1000 }
/** Slower than this, in pixels a second, nobody sees it move. */
const REST_SPEED = 10

/** Runs on the UI thread. While one slide runs, another is not begun. */
export function stackCardSlideAnimation(
  closing: boolean,
  toValue: number,
  gesture: SharedValue<number>,
  currentAnimationStatusValue: SharedValue<boolean>,
  onAnimationEnd: (closing: boolean, done: boolean) => void,
): void {
  'worklet'
  if (currentAnimationStatusValue.value) {
    return
  }
  currentAnimationStatusValue.value = true
  const distance = toValue - gesture.value
  const energyAtStart = SPRING.stiffness * distance ** 2 + SPRING.mass * SPRING.velocity ** 2
  const config = {
    ...SPRING,
    reduceMotion: ReduceMotion.Never,
    // On the way in the first push leads away from the goal, which would count as having overshot.
    overshootClamping: distance > 0,
    energyThreshold: (2 * SPRING.mass * REST_SPEED ** 2) / energyAtStart,
  }
  gesture.value = withSpring(toValue, config, (isFinished) => {
    currentAnimationStatusValue.value = false
    scheduleOnRN(onAnimationEnd, closing, isFinished ?? false)
  })
}
