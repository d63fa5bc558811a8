/*
 * Draws a random landscape behind the pager and fades it with `isRevealed`. The number picked at
 * mount settles everything: the palette, the place of the sun and the shape of the ridges, so the
 * same number gives the same picture. The drawing is put off until the first reveal and then kept,
 * which leaves later fades with only the opacity to change.
 */
import { random, range } from 'lodash-es'
import { memo, useEffect, useState } from 'react'
import { Animated, Easing, StyleSheet } from 'react-native'
import Svg, { Circle, Defs, LinearGradient, Path, Rect, Stop } from 'react-native-svg'
import { qvAnimatedTiming } from '#/store/window/animationTiming'
import { useNativeDriver } from '#/ui/motion/nativeDriver'

/** Ten evenings and mornings: the top of the sky, the horizon, the sun, and the land. */
const PALETTES = [
  ['#1b1f4b', '#f2946b', '#ffe3b3', '#1a1230'],
  ['#06283d', '#47b5c9', '#f3fbff', '#03161f'],
  ['#2d1b4e', '#e2619a', '#ffd9e0', '#190c2b'],
  ['#0d2b2a', '#a9c97a', '#fbf6cf', '#071a16'],
  ['#3a1620', '#f0a33c', '#fff1c4', '#210b10'],
  ['#0a1030', '#5a6fd1', '#eef1ff', '#060920'],
  ['#27384a', '#e6c2a0', '#fff8ea', '#121c26'],
  ['#40122e', '#ee5d4a', '#ffd29b', '#1f0818'],
  ['#10304d', '#8fd3b6', '#fffbe0', '#08202b'],
  ['#221a3d', '#a98be0', '#fdeeff', '#120d24'],
] as const

/**
 * The side of the square that the picture is drawn in; `slice` scales it to cover the screen and
 * crops what juts out.
 */
const SIZE = 1000
const RIDGES = 5

/** Fades in behind the pages as their end comes near. It is drawn only then. */
export function EndPicture({ isRevealed }: { isRevealed: boolean }) {
  // The upper bound is included, so this is an index from 0 to 9.
  const [number] = useState(() => random(PALETTES.length - 1))
  const [opacity] = useState(() => new Animated.Value(isRevealed ? 0.6 : 0))
  const [isDrawn, setIsDrawn] = useState(isRevealed)
  // Set while rendering, so the picture is there as the fade begins. It isn't unset again: the
  // picture must last through the fade-out.
  if (isRevealed && !isDrawn) {
    setIsDrawn(true)
  }
  useEffect(() => {
    const fade = isRevealed ? { toValue: 0.6, duration: 100 } : { toValue: 0, duration: 200 }
    qvAnimatedTiming(opacity, { ...fade, easing: Easing.ease, useNativeDriver }).start()
  }, [isRevealed, opacity])
  return (
    <Animated.View style={[styles.picture, { opacity }]} aria-hidden>
      {isDrawn ? <Landscape number={number} /> : null}
    </Animated.View>
  )
}

const Landscape = memo(function Landscape({ number }: { number: number }) {
  const [sky, horizon, sun, land] = PALETTES[number]!
  // The sun stays near the middle, where cropping the sides of a tall screen spares it: `cx` lies
  // from 380 to 619. Number 3 gives 389 and 231.
  const sunPlace = { cx: 380 + ((number * 83) % 240), cy: 190 + ((number * 37) % 70) }
  return (
    <Svg
      width="100%"
      height="100%"
      viewBox={`0 0 ${SIZE} ${SIZE}`}
      preserveAspectRatio="xMidYMid slice"
    >
      <Defs>
        <LinearGradient id="digest-sky" x1="0" y1="0" x2="0" y2="1">
          <Stop offset="0.3" stopColor={sky} />
          <Stop offset="0.8" stopColor={horizon} />
        </LinearGradient>
      </Defs>
      <Rect width={SIZE} height={SIZE} fill="url(#digest-sky)" />
      <Circle {...sunPlace} r={70} fill={sun} opacity={0.1} />
      <Circle {...sunPlace} r={38} fill={sun} />
      {range(RIDGES).map((ridge) => (
        <Path key={ridge} d={traceRidge(number, ridge)} fill={land} opacity={0.25 + ridge * 0.15} />
      ))}
    </Svg>
  )
})

/** Waves laid over each other; the far ridges are the rugged ones. */
function traceRidge(picture: number, ridge: number): string {
  const shift = picture * 7.3 + ridge * 2.9
  // In picture 2 it falls from 15 on the farthest ridge to 3 on the nearest.
  const roughness = (RIDGES - ridge) * (1 + (picture % 3))
  // 201 points, from 0 to 1000; `range` leaves out its end, hence the 1.
  const points = range(0, SIZE + 1, 5).map((x) => {
    const wave = (length: number) => Math.sin(x / length + shift * length)
    const y = 680 + ridge * 60 + 30 * wave(110) + roughness * (wave(37) + 0.3 * wave(13))
    return `${x},${y.toFixed(1)}`
  })
  // From the lower left corner up to the line, along it, down the right side and closed along the
  // bottom, so that the fill is land.
  return `M0,${SIZE} L${points.join(' ')} V${SIZE} Z`
}

const styles = StyleSheet.create({
  picture: { position: 'absolute', inset: 0, pointerEvents: 'none' },
})
