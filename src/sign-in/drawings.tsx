/*
 * Holds the vector drawings of the signed-out screens: the logo, the glow behind it and a parcel
 * icon. The logo and the glow are hidden from screen readers, being decoration.
 */
import { StyleSheet } from 'react-native'
import Svg, { Circle, Defs, Path, RadialGradient, Stop } from 'react-native-svg'
import { drawing } from '#/ui/icons/drawing'

/** The umbrella of the app's icon, in its own colours or in one. */
export function Logo({ height, color }: { height: number; color?: string }) {
  // The factor keeps the proportions of the view box, 772 / 796 ≈ 0.97, so a height of 200 gives a
  // width of 194.
  return (
    <Svg width={height * 0.97} height={height} viewBox="126 100 772 796" fill="none" aria-hidden>
      <Path
        d="M144 532A369 349 0 0 1 881 532Q801 445 737 522Q645 425 614 512H410Q380 425 287 522Q222 445 144 532Z"
        fill={color ?? '#ffd54a'}
      />
      <Path
        d="M512 144v42M512 512v266a82 82 0 0 0 164 0"
        stroke={color ?? '#f5f6f8'}
        strokeWidth={51}
        strokeLinecap="round"
      />
    </Svg>
  )
}

/** Light around what it stands behind. */
export const Glow = () => (
  <Svg viewBox="0 0 100 100" style={styles.glow} aria-hidden>
    <Defs>
      <RadialGradient id="logoGlow" cx="50%" cy="50%" r="50%">
        <Stop offset="0" stopColor="#ffd54a" stopOpacity={0.22} />
        <Stop offset="1" stopColor="#ffd54a" stopOpacity={0} />
      </RadialGradient>
    </Defs>
    <Circle cx={50} cy={50} r={50} fill="url(#logoGlow)" />
  </Svg>
)

/**
 * Twice the parent's size and shifted back by half of it, which centres the glow. Around a logo of
 * 194 by 200 it measures 388 by 400.
 */
const styles = StyleSheet.create({
  glow: { position: 'absolute', top: '-50%', left: '-50%', width: '200%', height: '200%' },
})

export const ParcelIcon = drawing([
  'M12 3.8 19.5 8v8L12 20.2 4.5 16V8z',
  'M4.5 8 12 12.2 19.5 8M12 12.2v8M8.2 5.9l7.5 4.2',
])
