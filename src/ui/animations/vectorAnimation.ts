/**
 * Builds animations in the published JSON vector-animation format from few words: lines that draw
 * themselves, layers that turn and fade. The names of the fields are the format's.
 */

export interface VectorAnimation {
  v: string
  fr: number
  ip: number
  op: number
  w: number
  h: number
  ddd: 0
  assets: never[]
  markers: never[]
  layers: Layer[]
}

type Point = readonly [x: number, y: number]
type Easing = readonly [x1: number, y1: number, x2: number, y2: number]
type Keyframe = readonly [frame: number, value: number, easing?: Easing]
type Property = { a: 0 | 1; k: unknown }
type Item = { ty: string; [field: string]: unknown }

export interface Layer {
  nm: string
  [field: string]: unknown
}

/** Vertices with their tangents, which are relative to them. */
export interface Path {
  c: boolean
  v: Point[]
  i: Point[]
  o: Point[]
}

export const LINEAR: Easing = [0, 0, 1, 1]
/** How far a tangent reaches to make a quarter of a circle. */
const ARC_TANGENT = 0.5523

export function animation(
  size: number,
  frameRate: number,
  [firstFrame, lastFrame]: readonly [number, number],
  layers: Layer[],
): VectorAnimation {
  return {
    v: '5.0.1',
    fr: frameRate,
    ip: firstFrame,
    op: lastFrame,
    w: size,
    h: size,
    ddd: 0,
    assets: [],
    markers: [],
    layers: layers.map((layer, index) => ({ ...layer, ind: index + 1 })),
  }
}

export function layer(
  name: string,
  lastFrame: number,
  position: Point,
  shapes: Item[],
  { rotation = fixed(0), opacity = fixed(100) }: { rotation?: Property; opacity?: Property } = {},
): Layer {
  return {
    ddd: 0,
    ty: 4,
    nm: name,
    sr: 1,
    ks: {
      o: opacity,
      r: rotation,
      p: fixed([...position, 0]),
      a: fixed([0, 0, 0]),
      s: fixed([100, 100, 100]),
    },
    ao: 0,
    shapes,
    ip: 0,
    op: lastFrame,
    st: 0,
    bm: 0,
  }
}

export function group(
  name: string,
  items: Item[],
  { rotation = fixed(0), opacity = fixed(100) }: { rotation?: Property; opacity?: Property } = {},
): Item {
  const transform = {
    ty: 'tr',
    p: fixed([0, 0]),
    a: fixed([0, 0]),
    s: fixed([100, 100]),
    r: rotation,
    o: opacity,
    sk: fixed(0),
    sa: fixed(0),
  }
  return { ty: 'gr', nm: name, it: [...items, transform] }
}

export const fixed = (value: unknown): Property => ({ a: 0, k: value })

/** The easing of a keyframe is that of the way to the next one. */
export function moving(keyframes: readonly Keyframe[], easing = LINEAR): Property {
  return {
    a: 1,
    k: keyframes.map(([frame, value, ownEasing = easing], index) => {
      const next = keyframes[index + 1]
      const [x1, y1, x2, y2] = ownEasing
      return next
        ? { t: frame, s: [value], e: [next[1]], o: { x: [x1], y: [y1] }, i: { x: [x2], y: [y2] } }
        : { t: frame, s: [value] }
    }),
  }
}

export function stroke(color: string, width: number, dashes?: Item['d']): Item {
  return {
    ty: 'st',
    c: fixed([...rgb(color), 1]),
    o: fixed(100),
    w: fixed(width),
    lc: 2,
    lj: 2,
    ...(dashes ? { d: dashes } : undefined),
  }
}

/** From white to a colour, from the top of a circle to its bottom. */
export function gradientStroke(
  color: string,
  width: number,
  radius: number,
  startsTransparent: boolean,
  dashes: Item['d'],
): Item {
  return {
    ty: 'gs',
    o: fixed(100),
    w: fixed(width),
    g: {
      p: 2,
      k: fixed([0, 1, 1, 1, 1, ...rgb(color), ...(startsTransparent ? [0, 0, 1, 1] : [])]),
    },
    s: fixed([0, -radius]),
    e: fixed([0, radius]),
    t: 1,
    lc: 2,
    lj: 2,
    d: dashes,
  }
}

export const dashes = (dash: number, gap: number, offset: Property) => [
  { n: 'd', nm: 'dash', v: fixed(dash) },
  { n: 'g', nm: 'gap', v: fixed(gap) },
  { n: 'o', nm: 'offset', v: offset },
]

/**
 * A line that is traced from its start and later wiped away from there. `progress` runs from 0
 * (nothing yet) over 1 (all there) to 2 (all gone).
 */
export function tracedLine(
  name: string,
  path: Path,
  color: string,
  width: number,
  progress: readonly Keyframe[],
): Item {
  // The round ends of a dash reach beyond it, so nothing of it may touch the hidden line.
  const dash = Math.ceil(getLength(path) + 1.5 * width)
  const offset = moving(
    progress.map(([frame, value, easing]) => [frame, dash * (1 - value), easing] as const),
  )
  return group(name, [
    { ty: 'sh', ks: fixed(path) },
    stroke(color, width, dashes(dash, dash, offset)),
  ])
}

/** Straight lines whose corners are rounded. */
export function roundedLine(points: Point[], radius: number, isClosed: boolean): Path {
  const path: Path = { c: isClosed, v: [], i: [], o: [] }
  const add = (vertex: Point, tangentIn: Point = [0, 0], tangentOut: Point = [0, 0]) => {
    path.v.push(vertex)
    path.i.push(tangentIn)
    path.o.push(tangentOut)
  }
  points.forEach((corner, index) => {
    const before = points[index - 1] ?? (isClosed ? points.at(-1) : undefined)
    const after = points[index + 1] ?? (isClosed ? points[0] : undefined)
    if (!before || !after || radius === 0) {
      add(corner)
      return
    }
    for (const [neighbour, isComing] of [
      [before, true],
      [after, false],
    ] as const) {
      const [dx, dy] = [neighbour[0] - corner[0], neighbour[1] - corner[1]]
      const distance = Math.hypot(dx, dy)
      const cut = Math.min(radius, distance / 2) / distance
      const vertex: Point = [round(corner[0] + dx * cut), round(corner[1] + dy * cut)]
      const tangent: Point = [round(-dx * cut * ARC_TANGENT), round(-dy * cut * ARC_TANGENT)]
      add(vertex, isComing ? undefined : tangent, isComing ? tangent : undefined)
    }
  })
  return path
}

/** Clockwise from the top, in quarters. */
export function arc(radius: number, quarters: 3 | 4): Path {
  const reach = radius * ARC_TANGENT
  const corners: [Point, Point][] = [
    [
      [0, -radius],
      [reach, 0],
    ],
    [
      [radius, 0],
      [0, reach],
    ],
    [
      [0, radius],
      [-reach, 0],
    ],
    [
      [-radius, 0],
      [0, -reach],
    ],
  ]
  return {
    c: quarters === 4,
    v: corners.map(([vertex]) => vertex),
    o: corners.map(([, [x, y]]) => [round(x), round(y)]),
    i: corners.map(([, [x, y]]) => [round(-x), round(-y)]),
  }
}

function getLength({ c: isClosed, v, i, o }: Path): number {
  const STEPS = 16
  let length = 0
  const segments = isClosed ? v.length : v.length - 1
  for (let index = 0; index < segments; index++) {
    const next = (index + 1) % v.length
    const at = (t: number, axis: 0 | 1) => {
      const from = v[index]![axis]
      const to = v[next]![axis]
      const rest = 1 - t
      return (
        rest ** 3 * from +
        3 * rest ** 2 * t * (from + o[index]![axis]) +
        3 * rest * t ** 2 * (to + i[next]![axis]) +
        t ** 3 * to
      )
    }
    for (let step = 0; step < STEPS; step++) {
      const [t, end] = [step / STEPS, (step + 1) / STEPS]
      length += Math.hypot(at(end, 0) - at(t, 0), at(end, 1) - at(t, 1))
    }
  }
  return length
}

/** #RRGGBB as fractions. */
const rgb = (color: string) =>
  [1, 3, 5].map((start) => round(Number.parseInt(color.slice(start, start + 2), 16) / 255))

const round = (value: number) => Math.round(value * 1000) / 1000
