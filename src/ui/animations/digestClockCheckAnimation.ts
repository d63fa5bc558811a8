/*
 * Describes an animation of 84 frames at 60 a second: a circled check mark traces itself, is wiped
 * away while turning, and a clock appears in its place. Both layers have the same centre, radius,
 * colour and stroke, so the clock's ring lies where the check's circle was. Their keyframes
 * overlap on purpose of a smooth change: the check leaves from frame 52 to 68, the dots start at
 * 63, the hands at 64 and the ring at 68.
 */
import {
  animation,
  arc,
  group,
  LINEAR,
  layer,
  moving,
  roundedLine,
  stroke,
  tracedLine,
} from '#/ui/animations/vectorAnimation'

const LAST_FRAME = 84
const COLOR = '#A3ACB7'
const STROKE = 5.5
const RADIUS = 40
const EASE_OUT = [0, 0, 0.58, 1] as const

/** From frame 52 on, the check mark makes way for the clock. */
const CHECK_LEAVES = [52, 68] as const

/**
 * Circle and mark reach their full length at frame 16, just when the turn from 90° to 0 ends. They
 * are wiped off in the same frames in which the layer turns on to -90°.
 */
const check = layer(
  'check',
  LAST_FRAME,
  [54, 54],
  [
    tracedLine('path', arc(RADIUS, 4), COLOR, STROKE, [
      [0, 0, EASE_OUT],
      [16, 1],
      [CHECK_LEAVES[0], 1],
      [CHECK_LEAVES[1], 2],
    ]),
    tracedLine(
      'check',
      roundedLine(
        [
          [-16, 1],
          [-5, 12],
          [17, -12],
        ],
        1,
        false,
      ),
      COLOR,
      STROKE,
      [
        [6, 0, EASE_OUT],
        [16, 1],
        [CHECK_LEAVES[0], 1],
        [CHECK_LEAVES[1], 2],
      ],
    ),
  ],
  {
    rotation: moving([
      [0, 90, EASE_OUT],
      [16, 0],
      [CHECK_LEAVES[0], 0],
      [CHECK_LEAVES[1], -90],
    ]),
  },
)

/** The dots fill the open quarter of the circle, one a frame. */
const dots = [0, 1, 2, 3, 4].map((index) => {
  // π is the left end of the three-quarter ring. As y points down, larger angles lead up towards
  // the top, so steps of 15° put the dots at 195° to 255° and leave both ends of the ring free.
  const angle = Math.PI + ((index + 1) * Math.PI) / 12
  const [x, y] = [RADIUS * Math.cos(angle), RADIUS * Math.sin(angle)]
  return group(
    'dot',
    [
      {
        ty: 'sh',
        // A line without any length would not be drawn by every player.
        ks: {
          a: 0,
          k: roundedLine(
            [
              [x, y],
              [x + 0.01, y],
            ],
            0,
            false,
          ),
        },
      },
      stroke(COLOR, STROKE),
    ],
    {
      opacity: moving([
        [63 + index, 0],
        [64 + index, 100],
      ]),
    },
  )
})

/**
 * Each hand is traced from the centre outwards from frame 64 to 76, while the group around both
 * turns from 90° to 0.
 */
const hand = (name: string, x: number, y: number) =>
  tracedLine(
    name,
    roundedLine(
      [
        [0, 0],
        [x, y],
      ],
      0,
      false,
    ),
    COLOR,
    STROKE,
    [
      [64, 0, EASE_OUT],
      [76, 1],
    ],
  )

const clock = layer(
  'clock',
  LAST_FRAME,
  [54, 54],
  [
    tracedLine('path', arc(RADIUS, 3), COLOR, STROKE, [
      [68, 0, EASE_OUT],
      [76, 1],
    ]),
    ...dots,
    group('Object', [hand('min', 0, -23), hand('hour', 14, 9)], {
      rotation: moving(
        [
          [64, 90],
          [76, 0],
        ],
        LINEAR,
      ),
    }),
  ],
)

/**
 * A layer without shapes draws nothing, but it still takes a number in `animation`, which makes
 * the clock 4 and the check 5.
 */
const empty = (name: string) => layer(name, LAST_FRAME, [54, 54], [])

/** A check mark that turns into a clock. */
export const digestClockCheckAnimation = animation(
  108,
  60,
  [0, LAST_FRAME],
  [empty('Layer 5'), empty('Layer 4'), empty('Layer 3'), clock, check],
)
