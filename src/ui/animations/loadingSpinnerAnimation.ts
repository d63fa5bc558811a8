import {
  animation,
  dashes,
  fixed,
  gradientStroke,
  group,
  layer,
  moving,
} from '#/ui/animations/vectorAnimation'

const LAST_FRAME = 30
const RADIUS = 25.976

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
            { ty: 'el', p: fixed([0, 0]), s: fixed([2 * RADIUS, 2 * RADIUS]) },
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
