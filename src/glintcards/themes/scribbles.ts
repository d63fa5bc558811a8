/*
 * Draws four kinds of hand-made marks as SVG paths. A mark is first computed around its own
 * origin, as points that `trace` joins or as a fixed path, and then `placed` moves it to its spot.
 * Irregularities come from sines and fixed seeds instead of random numbers, so a redrawn picture
 * looks the same. The table at the end arranges the marks by canvas width and the given height.
 */
import { CANVAS_WIDTH as WIDTH } from '#/glintcards/canvas/constants'
import type { ScribbleVariantId } from '#/store/settings/glintcardEnums'

/** Marks as by a hand. They keep to the corners and margins, whatever the picture's height. */

type Point = [x: number, y: number]
export type Inks = [first: string, second: string]

/** Between -1 and 1, and the same each time. */
const jitter = (seed: number) => 2 * (Math.abs(Math.sin(seed * 12.9898) * 43758.5453) % 1) - 1

const times = (count: number, draw: (index: number) => string) =>
  Array.from({ length: count }, (_, index) => draw(index)).join('')

const line = (path: string, color: string, width: number, opacity = 1) =>
  `<path d="${path}" fill="none" stroke="${color}" stroke-width="${width.toFixed(1)}" stroke-opacity="${opacity.toFixed(2)}" stroke-linecap="round" stroke-linejoin="round"/>`

/** Follows a point as its argument goes from 0 to 1. */
const trace = (steps: number, at: (share: number) => Point) =>
  times(steps + 1, (step) => `${step ? 'L' : 'M'}${at(step / steps).map((it) => it.toFixed(1))}`)

/**
 * SVG applies these from right to left: the mark is scaled, then turned about its own origin, then
 * moved. Positive degrees turn clockwise, as y grows downwards.
 */
const placed = (x: number, y: number, degrees: number, scale: number, marks: string) =>
  `<g transform="translate(${x} ${y}) rotate(${degrees}) scale(${scale})">${marks}</g>`

/** Bristle by bristle; the outer ones run dry first. */
function brushStroke(length: number, width: number, color: string, seed: number): string {
  const BRISTLES = 44
  return times(BRISTLES, (index) => {
    // Runs from -1 at one edge of the stroke to 1 at the other.
    const across = (2 * index) / (BRISTLES - 1) - 1
    const chance = (salt: number) => jitter(seed + index * 7 + salt)
    // A bristle near the middle covers 0.72 to 1 of the length, one at the edge 0.52 to 0.8. For a
    // length of 140 that is about 101 to 140, and 73 to 112.
    const end = length * (0.86 - 0.2 * across ** 2 + 0.14 * chance(1))
    const path = trace(16, (share) => {
      const x = share * end
      // The bend depends on `x` and not on `share`, so short and long bristles follow the same arc
      // and stay parallel.
      return [x, (across * width) / 2 - 16 * Math.sin((Math.PI * x) / length)]
    })
    // Widths lie between 0.9 and 2.9 times the bristles' share of the stroke, so that most
    // overlap; opacity lies between 0.32 and 0.92.
    return line(path, color, (width / BRISTLES) * (1.9 + chance(2)), 0.62 + 0.3 * chance(3))
  })
}

const loops = (radius: number, turns: number, color: string, seed: number) =>
  line(
    trace(turns * 48, (share) => {
      const angle = share * turns * 2 * Math.PI
      // The distance from the centre varies by up to 15 percent. The factors 0.63 and 1.7 aren't
      // whole numbers, so one turn doesn't retrace the last.
      const reach =
        radius * (1 + 0.1 * Math.sin(angle * 0.63 + seed) + 0.05 * Math.sin(angle * 1.7))
      // Drifts right by a fifth of the radius over the whole run, and is a little flatter than a
      // circle.
      return [reach * Math.cos(angle) + share * radius * 0.2, 0.9 * reach * Math.sin(angle)]
    }),
    color,
    2.6,
  )

/** Both end at the origin and point right. */
const HEAD = 'M-15-9Q-7-2 0 0Q-8 4-13 11'
const curledArrow = (color: string) =>
  line(`M-112 14C-92-14-58-26-48-8C-41 7-66 16-68 0C-70-18-30-8 0 0${HEAD}`, color, 3.2)
const bentArrow = (color: string) => line(`M-62 14Q-36-6 0 0${HEAD}`, color, 3.2)

const waves = (length: number, count: number, [first, second]: Inks) =>
  times(count, (index) => {
    // Later lines are shorter: with a length of 250 and four lines, they measure 250, 210, 170 and
    // 130.
    const own = length * (1 - index * 0.16)
    const path = trace(120, (share) => {
      const x = share * own
      // Lines lie 13 units apart. Their phases shift so little from one to the next that over 8
      // units remain at the narrowest point, and they don't cross.
      return [x, 5 * Math.sin(x / 9 + index * 0.5) + 2 * Math.sin(x / 37 + index) + index * 13]
    })
    return line(path, index % 2 ? second : first, 3.4)
  })

/**
 * Offsets from `height` tie marks to the lower edge, and shares of it spread them along the side.
 * Several origins lie beyond the canvas, so those strokes seem to come in from outside. For
 * arrows, the origin is where the tip lands.
 */
export const SCRIBBLES: Record<ScribbleVariantId, (height: number, inks: Inks) => string> = {
  brush: (height, [first, second]) =>
    placed(WIDTH + 22, 64, 232, 1, brushStroke(140, 44, first, 1)) +
    placed(WIDTH + 20, height - 64, 163, 1, brushStroke(220, 40, second, 2)) +
    placed(WIDTH + 20, height - 30, 166, 1, brushStroke(150, 30, first, 3)) +
    placed(2, height + 20, -87, 1, brushStroke(height * 0.5, 30, second, 4)),
  circles: (height, [first, second]) =>
    placed(WIDTH - 12, 8, 20, 1, loops(54, 4, first, 1)) +
    placed(WIDTH - 22, 92, 0, 1, loops(10, 2, second, 2)) +
    placed(WIDTH - 34, height - 2, -30, 1, loops(60, 4, second, 3)) +
    placed(WIDTH - 124, height - 22, 70, 1, loops(13, 2, first, 4)) +
    placed(-6, height * 0.42, 80, 1, loops(30, 3, second, 5)) +
    placed(16, height * 0.42 + 52, 0, 1, loops(7, 2, first, 6)),
  arrows: (height, [first, second]) =>
    placed(WIDTH - 44, 84, 128, 0.9, curledArrow(first)) +
    placed(WIDTH - 108, height - 56, 212, 1, curledArrow(second)) +
    placed(WIDTH - 44, height - 66, 226, 0.8, bentArrow(first)) +
    placed(34, 92, 52, 0.8, bentArrow(second)) +
    placed(34, height - 84, -38, 0.7, bentArrow(first)),
  waves: (height, inks) =>
    placed(WIDTH + 26, 42, 218, 1, waves(130, 4, inks)) +
    placed(WIDTH + 14, height - 24, 171, 1, waves(250, 4, inks)) +
    placed(9, height + 8, -90, 1, waves(height * 0.45, 2, inks)),
}
