/*
 * Draws the onboarding's artwork as vector shapes, so it needs no image files. Each picture has
 * its own viewBox, and the shapes use that box's units, whatever size it gets on the screen. The
 * extension and share pictures are built from the same parts: bars for text, the umbrella, and a
 * mask that lets the lower end vanish. All of them are hidden from screen readers, as the pages'
 * texts say what matters.
 */
import type { ReactNode } from 'react'
import Svg, {
  Circle,
  Defs,
  G,
  LinearGradient,
  Mask,
  Path,
  RadialGradient,
  Rect,
  Stop,
} from 'react-native-svg'

const YELLOW = '#ffd54a'
const PAPER = '#f5f6f8'
const INK = '#2b2f36'
const LINE = '#c7ccd4'
/**
 * Colours also serve as React keys in the rows of dots and tiles, so those within one row have to
 * differ.
 */
const BLUE = '#5b8def'

/** Lines of text, as one sees them from afar. */
const TextLines = ({
  x,
  y,
  widths,
  thickness = 8,
}: {
  /**
   * Round caps reach half the thickness beyond both ends. A start at 60 with thickness 8 shows
   * from 56, flush with the heading bar in ExtensionPicture; 120 with thickness 30 shows from 105.
   */
  x: number
  /**
   * The middle of the first line. The next ones follow at thickness plus 10: from 114 with
   * thickness 8 they lie at 114, 132 and 150.
   */
  y: number
  /**
   * One line for each entry, without its caps: 262 with thickness 8 is seen as 270.
   */
  widths: number[]
  thickness?: number
}) => (
  <Path
    d={widths.map((width, index) => `M${x} ${y + index * (thickness + 10)}h${width}`).join('')}
    stroke={LINE}
    strokeWidth={thickness}
    strokeLinecap="round"
  />
)

/** Lets the lower part of a picture 400 wide go over into the dark; `from` and `to` are shares. */
const Fading = ({
  id,
  height,
  from,
  to,
  children,
}: {
  /**
   * Prefix of the gradient's and the mask's ids, which the references below are built from.
   */
  id: string
  /**
   * Has to match the viewBox's height: the shares are measured against it, and the mask hides what
   * is drawn below, such as the end of the phone in SharePicture.
   */
  height: number
  /**
   * Fully visible down to here: 0.23 of 350 is 80.5.
   */
  from: number
  /**
   * Gone from here on: 0.4 of 350 is 140, so the text line at 150 in ExtensionPicture no longer
   * shows.
   */
  to: number
  children: ReactNode
}) => (
  <>
    <Defs>
      <LinearGradient id={`${id}Fade`} x1="0" y1="0" x2="0" y2="1">
        <Stop offset={from} stopColor="white" />
        <Stop offset={to} stopColor="white" stopOpacity={0} />
      </LinearGradient>
      <Mask id={`${id}Mask`} x="0" y="0" width={400} height={height} maskUnits="userSpaceOnUse">
        <Rect width={400} height={height} fill={`url(#${id}Fade)`} />
      </Mask>
    </Defs>
    <G mask={`url(#${id}Mask)`}>{children}</G>
  </>
)

/** The app's umbrella on a square of 48. */
const umbrella = (
  <>
    <Path
      d="M8 25a16 15 0 0 1 32 0q-3.5-3.6-6.4-.4-3-3.8-5.6-.4h-8q-2.6-3.4-5.6.4-2.9-3.2-6.4.4z"
      fill={YELLOW}
    />
    <Path
      d="M24 8.5v2M24 24.5v11a3.5 3.5 0 0 0 7 0"
      stroke={PAPER}
      strokeWidth={2.4}
      strokeLinecap="round"
      fill="none"
    />
  </>
)

/**
 * Slice fills the whole screen and crops what sticks out. On 390 by 844 the scale is 1.055, which
 * makes the drawing 422 wide and cuts 16 from each side. The glow starts at the top edge and has
 * turned black at 600 of the 800 units.
 */
export const OnboardingBackground = () => (
  <Svg
    width="100%"
    height="100%"
    viewBox="0 0 400 800"
    preserveAspectRatio="xMidYMid slice"
    aria-hidden
  >
    <Defs>
      <RadialGradient id="onboardingGlow" cx="50%" cy="0%" r="75%">
        <Stop offset="0" stopColor="#3a3f63" />
        <Stop offset="1" stopColor="#000000" />
      </RadialGradient>
    </Defs>
    <Rect width={400} height={800} fill="url(#onboardingGlow)" />
    <G stroke={PAPER} strokeOpacity={0.05} strokeWidth={1.5} fill="none">
      {[120, 190, 260, 330, 400].map((radius) => (
        <Circle key={radius} cx={200} cy={20} r={radius} />
      ))}
    </G>
  </Svg>
)

const TILE = { width: 48, height: 48, viewBox: '0 0 48 48', 'aria-hidden': true }

/**
 * These strokes are straight and enclose nothing, so they can do without the fill of none that the
 * bent one in PocketTile needs.
 */
export const InstapaperTile = () => (
  <Svg {...TILE}>
    <Rect width={48} height={48} rx={11} fill={PAPER} />
    <Path d="M18 14h12M24 14v20M18 34h12" stroke={INK} strokeWidth={3.5} strokeLinecap="round" />
  </Svg>
)

/**
 * The angle has the tile's own colour, so it looks cut out of the pale shape. Without its fill of
 * none, the default black would fill the bend.
 */
export const PocketTile = () => (
  <Svg {...TILE}>
    <Rect width={48} height={48} rx={11} fill="#e0566b" />
    <Path d="M13 15h22v9a11 11 0 0 1-22 0z" fill={PAPER} />
    <Path
      d="M18.5 21.5 24 26.5l5.5-5"
      stroke="#e0566b"
      strokeWidth={3}
      strokeLinecap="round"
      strokeLinejoin="round"
      fill="none"
    />
  </Svg>
)

/** A desktop browser with the app's button among its own. */
export const ExtensionPicture = () => (
  <Svg
    width="100%"
    height={350}
    viewBox="0 0 400 350"
    preserveAspectRatio="xMidYMin meet"
    aria-hidden
  >
    <Fading id="extension" height={350} from={0.23} to={0.4}>
      <Path d="M0 0h380a20 20 0 0 1 20 20v330H0z" fill={PAPER} />
      <Path d="M0 0h380a20 20 0 0 1 20 20v36H0z" fill={INK} />
      {['#e0566b', YELLOW, '#57b98a'].map((color, index) => (
        <Circle key={color} cx={50 + index * 18} cy={28} r={6} fill={color} />
      ))}
      <Rect x={112} y={14} width={196} height={28} rx={14} fill="#454b55" />
      <Rect x={322} y={6} width={44} height={44} rx={12} fill="#454b55" />
      <G transform="translate(322 6) scale(0.92)">{umbrella}</G>
      <Rect x={56} y={80} width={210} height={14} rx={7} fill={INK} />
      <TextLines x={60} y={114} widths={[262, 242, 254]} />
    </Fading>
  </Svg>
)

/** A phone that shares an article with the app. */
export const SharePicture = () => (
  <Svg
    width="100%"
    height="100%"
    viewBox="0 0 400 500"
    preserveAspectRatio="xMidYMid meet"
    aria-hidden
  >
    <Fading id="share" height={500} from={0.33} to={0.7}>
      <Rect x={75} y={4} width={250} height={560} rx={34} fill={INK} />
      <Rect x={85} y={14} width={230} height={540} rx={25} fill={PAPER} />
      <Rect x={105} y={40} width={150} height={12} rx={6} fill={INK} />
      <TextLines x={109} y={70} widths={[178, 162]} />
      <Rect x={85} y={108} width={230} height={450} rx={18} fill="#dfe3e9" />
      <Rect x={180} y={116} width={40} height={4} rx={2} fill={LINE} />
      {[BLUE, INK, '#57b98a'].map((color, index) => (
        <Rect
          key={color}
          x={105 + index * 68}
          y={136}
          width={52}
          height={52}
          rx={14}
          fill={color}
        />
      ))}
      <G transform="translate(175 138)">{umbrella}</G>
      <TextLines x={120} y={229} widths={[160, 160, 160]} thickness={30} />
    </Fading>
  </Svg>
)
