/*
 * Draws line icons from SVG path data, on a grid whose middle is at 12, 12. Several are deliberate
 * counterparts of each other, so a change to one usually needs the same change in its partner.
 */
import { box, circle, drawing } from '#/ui/icons/drawing'

/** Icons that only the settings show, in the manner of `#/ui/icons/icons`. */

export const TypefaceIcon = drawing(['M5.5 8V5.5h13V8M12 5.5v13M9.3 18.5h5.4'])
export const FontSizeIcon = drawing(['M9.5 5.5h11M15 5.5v13M3.5 11.5h7M7 11.5v7'])
/**
 * The arrow runs from 5 to 19, a little beyond the outer text lines at 6.5 and 17.5.
 */
export const LineSpacingIcon = drawing([
  'M12 6.5h8M12 12h8M12 17.5h8',
  'M6 5v14M3.5 7.5 6 5l2.5 2.5M3.5 16.5 6 19l2.5-2.5',
])
export const TextWidthIcon = drawing([
  'M3.5 5.5v13M20.5 5.5v13',
  'M7 12h10M9.5 9.5 7 12l2.5 2.5M14.5 9.5 17 12l-2.5 2.5',
])
/**
 * The width icon with x and y swapped: the bars at 3.5 and 20.5 lie flat and the arrow between
 * them runs from 7 to 17 vertically.
 */
export const TextHeightIcon = drawing([
  'M5.5 3.5h13M5.5 20.5h13',
  'M12 7v10M9.5 9.5 12 7l2.5 2.5M9.5 14.5 12 17l2.5-2.5',
])
export const MinusIcon = drawing(['M5.5 12h13'])
/**
 * The last line is 9 long instead of 15, like the end of a justified paragraph.
 */
export const JustifyIcon = drawing(['M4.5 6h15M4.5 10h15M4.5 14h15M4.5 18h9'])
export const LeftToRightIcon = drawing(['M4.5 5.5h15M4.5 10h9', 'M4.5 16.5h15M16.5 13.5l3 3-3 3'])
/**
 * Mirror image of the left-to-right icon, each x becoming 24 minus x: the short line from 4.5 to
 * 13.5 turns into 10.5 to 19.5.
 */
export const RightToLeftIcon = drawing(['M4.5 5.5h15M10.5 10h9', 'M4.5 16.5h15M7.5 13.5l-3 3 3 3'])
/**
 * The sides have no top or bottom edge, so the page seems to run on, in contrast to the closed box
 * of the paged icon.
 */
export const ContinuousScrollIcon = drawing([
  'M5 3.5v17M19 3.5v17',
  'M8.5 6h7M8.5 10h7M8.5 14h7M8.5 18h4',
])
export const PagedScrollIcon = drawing([
  box(5, 3.5, 14, 12.5, 2.3),
  'M8.5 8h7M8.5 11.5h4',
  'M5 20.8a2 2 0 0 1 2-1.5h10a2 2 0 0 1 2 1.5',
])
export const RotateLeftIcon = drawing([
  box(4, 10.5, 10, 9.5, 2),
  'M20 13v-1.5A5.5 5.5 0 0 0 14.5 6h-3M14 3.5 11.5 6 14 8.5',
])
/**
 * The left rotation mirrored about x = 12: the box from 4 to 14 becomes 10 to 20. The arc's sweep
 * flag flips from 0 to 1 as well; without that the curve would bulge the wrong way.
 */
export const RotateRightIcon = drawing([
  box(10, 10.5, 10, 9.5, 2),
  'M4 13v-1.5A5.5 5.5 0 0 1 9.5 6h3M10 3.5 12.5 6 10 8.5',
])
export const MotionIcon = drawing([circle(15, 12, 5.25), 'M3.5 8h4M2.5 12h4M3.5 16h4'])
/**
 * Everything is centred on y = 12. The outer wave has twice the radius and height of the inner
 * one, 7.6 and 10.8 against 3.8 and 5.4.
 */
export const VolumeIcon = drawing([
  'M4 9.8h3l4.5-4v12.4l-4.5-4H4z',
  'M15 9.3a3.8 3.8 0 0 1 0 5.4M17.7 6.6a7.6 7.6 0 0 1 0 10.8',
])
/**
 * The dot is passed in a second list, apart from the ring and its four ticks.
 */
export const TapIcon = drawing(
  [circle(12, 12, 5), 'M12 3v1.5M12 19.5V21M3 12h1.5M19.5 12H21'],
  [circle(12, 12, 1.8)],
)
export const AdvanceIcon = drawing(['M5.5 6.5 14 12l-8.5 5.5z', 'M18 6.5v11'])
/**
 * The outline is left open between x = 9 and x = 15, exactly where the clip sits, so no line runs
 * through the clip.
 */
export const ClipboardIcon = drawing([
  'M9 5.5H7.5a2 2 0 0 0-2 2v11a2 2 0 0 0 2 2h9a2 2 0 0 0 2-2v-11a2 2 0 0 0-2-2H15',
  box(9, 3.5, 6, 4, 1.2),
  'M9 12h6M9 15.5h4',
])
export const CodeIcon = drawing(['M8 7.5 3.5 12 8 16.5M16 7.5l4.5 4.5-4.5 4.5M13.5 5.5l-3 13'])
