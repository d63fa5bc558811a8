import Svg, { Path } from 'react-native-svg'
import type { Drawing, DrawingProps } from '#/ui/SvgIcon'

/** The grid that every icon is drawn on; also its size when none is given. */
const GRID = 24
const STROKE = 1.75
/** Icons drawn as pictures (empty lists) would look coarse with the stroke of a button. */
const FINE_STROKE = 1.1
const PICTURE_SIZE = 48

/** Beside a long text browsers would squeeze it. */
const UNSHRINKABLE = { flexShrink: 0 }

/** An icon from pieces of path data: lines of one width with round ends, and filled shapes. */
export function drawing(lines: string[], fills: string[] = []): Drawing {
  const linePath = lines.join('')
  const fillPath = fills.join('')
  return (props) => <PathDrawing linePath={linePath} fillPath={fillPath} {...props} />
}

function PathDrawing({
  linePath,
  fillPath,
  color = 'currentColor',
  width = GRID,
  height = GRID,
  viewBox = `0 0 ${GRID} ${GRID}`,
  style,
  ...rest
}: DrawingProps & { linePath: string; fillPath: string }) {
  return (
    <Svg
      aria-hidden
      width={width}
      height={height}
      viewBox={viewBox}
      fill="none"
      style={[UNSHRINKABLE, style]}
      {...rest}
    >
      {linePath ? (
        <Path
          d={linePath}
          stroke={color}
          strokeWidth={Number(width) >= PICTURE_SIZE ? FINE_STROKE : STROKE}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      ) : null}
      {fillPath ? <Path d={fillPath} fill={color} fillRule="evenodd" /> : null}
    </Svg>
  )
}

export const circle = (x: number, y: number, radius: number) =>
  `M${x - radius} ${y}a${radius} ${radius} 0 1 0 ${2 * radius} 0a${radius} ${radius} 0 1 0 ${-2 * radius} 0z`

export function box(x: number, y: number, width: number, height: number, radius: number): string {
  const corner = (dx: number, dy: number) => `a${radius} ${radius} 0 0 1 ${dx} ${dy}`
  const across = width - 2 * radius
  const down = height - 2 * radius
  return [
    `M${x + radius} ${y}h${across}${corner(radius, radius)}`,
    `v${down}${corner(-radius, radius)}`,
    `h${-across}${corner(-radius, -radius)}`,
    `v${-down}${corner(radius, -radius)}z`,
  ].join('')
}
