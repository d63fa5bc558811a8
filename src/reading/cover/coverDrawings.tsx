/*
 * Draws the two vector parts of a cover: a translucent spine to lay over a picture or a binding,
 * and a cloth binding for a book whose picture can't be shown yet. Both fill their parent and
 * scale with it.
 */
import { StyleSheet } from 'react-native'
import Svg, { Defs, LinearGradient, Rect, Stop } from 'react-native-svg'
import { BASE_COLORS } from '#/ui/themes/palette'

/** From the edge inwards: the rounded back, the groove, and the light on the board beside it. */
const SPINE_STOPS = [
  [0, BASE_COLORS.black, 0.28],
  [0.16, BASE_COLORS.neutral100, 0.3],
  [0.34, BASE_COLORS.neutral100, 0.04],
  [0.48, BASE_COLORS.black, 0.22],
  [0.6, BASE_COLORS.neutral100, 0.18],
  [1, BASE_COLORS.neutral100, 0],
] as const

/**
 * The square view box is scaled to cover the parent from its top left corner, so on an upright
 * cover the height sets the scale. At a height of 513 that is 0.855, and the strip of 30 is about
 * 26 wide.
 */
export const BookSpine = () => (
  <Svg
    width="100%"
    height="100%"
    viewBox="0 0 600 600"
    preserveAspectRatio="xMinYMin slice"
    style={StyleSheet.absoluteFill}
  >
    <Defs>
      <LinearGradient id="bookSpine" x1="0" y1="0" x2="1" y2="0">
        {SPINE_STOPS.map(([offset, color, opacity]) => (
          <Stop key={offset} offset={offset} stopColor={color} stopOpacity={opacity} />
        ))}
      </LinearGradient>
    </Defs>
    <Rect width="30" height="600" fill="url(#bookSpine)" />
  </Svg>
)

const CLOTH = {
  light: { top: '#F4F1EA', bottom: '#E2DDD1', rule: '#C9C2B2' },
  dark: { top: '#2E353F', bottom: '#1D2229', rule: '#48515E' },
}

/** A plain binding. */
export function EmptyCover({ isDark }: { isDark: boolean }) {
  const { top, bottom, rule } = isDark ? CLOTH.dark : CLOTH.light
  // Stretched to the parent without keeping the ratio, so the two lines near the foot stay at the
  // same share of the height. They begin at 48 of 400, to the right of the spine on a 2:3 cover.
  return (
    <Svg
      width="100%"
      height="100%"
      viewBox="0 0 400 600"
      preserveAspectRatio="none"
      style={StyleSheet.absoluteFill}
    >
      <Defs>
        <LinearGradient id="emptyCover" x1="0" y1="0" x2="1" y2="1">
          <Stop offset={0} stopColor={top} />
          <Stop offset={1} stopColor={bottom} />
        </LinearGradient>
      </Defs>
      <Rect width="400" height="600" fill="url(#emptyCover)" />
      <Rect x="48" y="556" width="328" height="2" fill={rule} />
      <Rect x="48" y="563" width="328" height="1" fill={rule} />
    </Svg>
  )
}
