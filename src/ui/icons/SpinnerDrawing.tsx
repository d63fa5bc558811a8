import Svg, { Circle, Defs, LinearGradient, Path, Stop } from 'react-native-svg'
import type { Drawing } from '#/ui/SvgIcon'
import { BASE_COLORS } from '#/ui/themes/palette'

/** An arc that fades out at its tail, in colours that show on light and dark. */
export const SpinnerDrawing: Drawing = ({ width, height, style }) => (
  <Svg width={width} height={height} viewBox="0 0 52 52" fill="none" style={style}>
    <Defs>
      <LinearGradient
        id="spinner-tail"
        x1="45"
        y1="26"
        x2="7"
        y2="34"
        gradientUnits="userSpaceOnUse"
      >
        <Stop offset="0" stopColor={BASE_COLORS.indigo60} />
        <Stop offset="1" stopColor={BASE_COLORS.indigo60} stopOpacity="0" />
      </LinearGradient>
    </Defs>
    <Circle
      cx="26"
      cy="26"
      r="19"
      stroke={BASE_COLORS.indigo60}
      strokeOpacity="0.15"
      strokeWidth="4"
    />
    <Path
      d="M26 7a19 19 0 0 1 0 38A19 19 0 0 1 7 26"
      stroke="url(#spinner-tail)"
      strokeWidth="4"
      strokeLinecap="round"
    />
  </Svg>
)
