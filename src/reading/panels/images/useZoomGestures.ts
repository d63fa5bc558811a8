/*
 * Turns pinches, drags and taps into three shared values, x, y and scale, from which the picture's
 * transform and the viewer's opacity follow without a render. A pinch or drag first records where
 * the picture lay, and its updates are reckoned from that record, not from the frame before. When
 * the fingers leave, the picture glides to rest, flies on within its room or, dragged away while
 * not zoomed in, has the viewer closed.
 */
import { useEffect, useMemo } from 'react'
import { Gesture } from 'react-native-gesture-handler'
import { Easing, useAnimatedStyle, useSharedValue, withDecay } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import {
  CLOSING_DISTANCE,
  getRoom,
  getViewerOpacity,
  MAX_SCALE,
  MIN_SCALE,
  type PicturePlace,
  type Size,
  zoomAbout,
} from '#/reading/panels/images/zoom'
import { useMobileAreAnimationsDisabled } from '#/store/settings/displayModes'
import { withQVTiming } from '#/store/window/animationTiming'

const DOUBLE_TAP_SCALE = 3
const TIMING = { duration: 150, easing: Easing.ease }
const AT_REST: PicturePlace = { x: 0, y: 0, scale: 1 }

interface ZoomGesturesOptions {
  picture: Size
  window: Size
  onTap: () => void
  /** The picture was thrown out. */
  onClose: () => void
}

/** Moving and zooming a picture with the fingers. All of it runs on the UI thread. */
export function useZoomGestures({ picture, window, onTap, onClose }: ZoomGesturesOptions) {
  const areAnimationsDisabled = useMobileAreAnimationsDisabled()
  const x = useSharedValue(0)
  const y = useSharedValue(0)
  const scale = useSharedValue(1)
  const placeAtStart = useSharedValue(AT_REST)
  // Pinch and drag may run at the same time. While this is set, the drag leaves the place to the
  // pinch, or both would write x and y.
  const isPinching = useSharedValue(false)

  // The proportions to one decimal: 800 × 600 and 1600 × 1200 both give 1.3, so a larger copy
  // keeps the zoom, while 400 × 800 gives 0.5 and starts again at rest.
  const form = (picture.width / picture.height).toFixed(1)
  // biome-ignore lint/correctness/useExhaustiveDependencies(form): another picture begins at rest, but no larger copy
  useEffect(() => {
    x.value = 0
    y.value = 0
    scale.value = 1
  }, [form])

  const gesture = useMemo(() => {
    function glideTo(place: PicturePlace) {
      'worklet'
      x.value = withQVTiming(areAnimationsDisabled, place.x, TIMING)
      y.value = withQVTiming(areAnimationsDisabled, place.y, TIMING)
      scale.value = withQVTiming(areAnimationsDisabled, place.scale, TIMING)
    }
    function begin() {
      'worklet'
      placeAtStart.value = { x: x.value, y: y.value, scale: scale.value }
    }
    /** Flies on, and back to the edge when it flew too far. */
    function throwFrom(velocityX: number, velocityY: number) {
      'worklet'
      // The room grows with the zoom: a picture that fills a width of 400 can move 400 either way
      // at scale 3. Where it is smaller than the window the room is 0, and it returns to the
      // middle.
      const room = getRoom(picture, window, scale.value)
      const decay = { deceleration: 0.995, rubberBandEffect: true, rubberBandFactor: 0.9 } as const
      x.value = withDecay({ ...decay, velocity: velocityX, clamp: [-room.x, room.x] })
      y.value = withDecay({ ...decay, velocity: velocityY, clamp: [-room.y, room.y] })
    }

    const pinch = Gesture.Pinch()
      .onStart(() => {
        isPinching.value = true
        begin()
      })
      .onUpdate(({ scale: growth, focalX, focalY }) => {
        const { scale: scaleAtStart } = placeAtStart.value
        // A pinch that starts at 3 and spreads fourfold would give 12, and is held at 10.
        const newScale = Math.min(Math.max(scaleAtStart * growth, MIN_SCALE), MAX_SCALE)
        const place = zoomAbout(placeAtStart.value, { x: focalX, y: focalY }, newScale, window)
        x.value = place.x
        y.value = place.y
        scale.value = place.scale
      })
      .onEnd(() => {
        isPinching.value = false
        if (scale.value <= 1) {
          glideTo(AT_REST)
        } else {
          // Without any speed this only draws an edge that came too far into the window back to
          // its limit.
          throwFrom(0, 0)
        }
      })
    const pan = Gesture.Pan()
      .maxPointers(1)
      .onStart(begin)
      .onUpdate(({ translationX, translationY }) => {
        if (!isPinching.value) {
          x.value = placeAtStart.value.x + translationX
          y.value = placeAtStart.value.y + translationY
        }
      })
      .onEnd(({ velocityX, velocityY }) => {
        // The end of the pinch settles the picture.
        if (isPinching.value) {
          return
        }
        // Zoomed in, a drag only looks around. At rest, letting go at y = -80 closes, while at 75
        // the picture glides back.
        if (scale.value > 1) {
          throwFrom(velocityX, velocityY)
        } else if (Math.abs(y.value) > CLOSING_DISTANCE) {
          scheduleOnRN(onClose)
        } else {
          glideTo(AT_REST)
        }
      })
    const doubleTap = Gesture.Tap()
      .numberOfTaps(2)
      .onEnd((point) => {
        const place = { x: x.value, y: y.value, scale: scale.value }
        glideTo(scale.value > 1 ? AT_REST : zoomAbout(place, point, DOUBLE_TAP_SCALE, window))
      })
    const tap = Gesture.Tap().onEnd(() => scheduleOnRN(onTap))
    // Pinch and drag go together, and the single tap waits until a double tap is ruled out.
    // Between the two pairs, the first to become active cancels the other.
    return Gesture.Race(Gesture.Simultaneous(pinch, pan), Gesture.Exclusive(doubleTap, tap))
  }, [picture, window, areAnimationsDisabled, onTap, onClose])

  return {
    gesture,
    pictureStyle: useAnimatedStyle(() => ({
      transform: [{ translateX: x.value }, { translateY: y.value }, { scale: scale.value }],
    })),
    viewerStyle: useAnimatedStyle(() => ({
      opacity: getViewerOpacity({ x: x.value, y: y.value, scale: scale.value }),
    })),
  }
}
