import {
  animation,
  arc,
  dashes,
  fixed,
  gradientStroke,
  group,
  layer,
  moving,
  type Path,
} from '#/ui/animations/vectorAnimation'

const LAST_FRAME = 30
const RADIUS = 25.976

/** The arcs begin there, since the colours are at their strongest towards the bottom. */
const startingAtRight = ({ c, v, i, o }: Path): Path => ({
  c,
  v: [...v.slice(1), ...v.slice(0, 1)],
  i: [...i.slice(1), ...i.slice(0, 1)],
  o: [...o.slice(1), ...o.slice(0, 1)],
})

interface Arc {
  width: number
  color: string
  /** The ring starts white, and here transparent too. */
  startsTransparent: boolean
  rotation: number
  opacity: number
  /** How far the one long dash is pushed off the circle: less of it leaves a longer arc. */
  offset: number
}

const ARCS: Arc[] = [
  { width: 3, color: '#A83395', startsTransparent: true, rotation: 10, opacity: 100, offset: 168 },
  {
    width: 2.9,
    color: '#7A47B0',
    startsTransparent: true,
    rotation: -20,
    opacity: 90,
    offset: 168,
  },
  {
    width: 2.8,
    color: '#AABAD3',
    startsTransparent: false,
    rotation: -55,
    opacity: 100,
    offset: 150,
  },
  {
    width: 2.7,
    color: '#AABAD3',
    startsTransparent: false,
    rotation: -105,
    opacity: 50,
    offset: 150,
  },
]

/** Turns once, at an even speed. */
export const loadingSpinnerAnimation = animation(
  58,
  60,
  [0, LAST_FRAME],
  [
    layer(
      'Layer 1',
      LAST_FRAME,
      [29, 29],
      ARCS.map(({ width, color, startsTransparent, rotation, opacity, offset }, index) =>
        group(
          `arc ${index + 1}`,
          [
            { ty: 'sh', ks: fixed(startingAtRight(arc(RADIUS, 4))) },
            gradientStroke(
              color,
              width,
              RADIUS,
              startsTransparent,
              dashes(200, 200, fixed(offset)),
            ),
          ],
          { rotation: fixed(rotation), opacity: fixed(opacity) },
        ),
      ),
      {
        rotation: moving([
          [0, 0],
          [LAST_FRAME, 360],
        ]),
      },
    ),
  ],
)
