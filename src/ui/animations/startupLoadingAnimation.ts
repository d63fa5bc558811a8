/*
 * Builds the startup animation in two colours as a sequence of outlined icons, each of which
 * traces itself, stands for a while and is wiped away as it turns and fades. The shapes are drawn
 * around the origin, and `icon` moves them to the middle of the 80 by 80 canvas. Each icon starts
 * six frames before the one ahead of it ends, so the two overlap during the change.
 */
import {
  animation,
  type Layer,
  layer,
  moving,
  type Path,
  roundedLine,
  tracedLine,
  type VectorAnimation,
} from '#/ui/animations/vectorAnimation'

const LAST_FRAME = 270
const EASE_IN_OUT = [0.455, 0.03, 0.515, 0.955] as const

/** Left and right half of an open book. */
const BOOK = {
  left: bookHalf(-1),
  right: bookHalf(1),
}
const ARTICLE = {
  line1: line([-8, -8], [8, -8]),
  line2: line([-8, 2], [4, 2]),
  outer: box(-17, -21, 17, 21),
}
/**
 * A single open stroke draws the page and then its folded corner, passing [3, -21] and [16, -8]
 * twice. It reaches from -18 to 16 across, whose middle is -1, so `icon` gets 41 instead of 40 to
 * centre it.
 */
const PDF = {
  outer: roundedLine(
    [
      [3, -21],
      [-18, -21],
      [-18, 21],
      [16, 21],
      [16, -8],
      [3, -21],
      [3, -8],
      [16, -8],
    ],
    4,
    false,
  ),
}
const MAIL = {
  inner: roundedLine(
    [
      [-21, -11],
      [0, 5],
      [21, -11],
    ],
    4,
    false,
  ),
  outer: box(-23, -17, 23, 17),
}
const VIDEO = {
  lens: roundedLine(
    [
      [9, -5],
      [23, -12],
      [23, 12],
      [9, 5],
    ],
    3,
    false,
  ),
  body: box(-23, -15, 9, 15),
}

/** The kinds of documents, drawn one after another. The loop begins and ends on the same book. */
export const startupLoadingAnimationLight = startupLoadingAnimation('#C0C9CB')
export const startupLoadingAnimationDark = startupLoadingAnimation('#3E4853')

function startupLoadingAnimation(color: string): VectorAnimation {
  // Playback starts at 33, where `book-2` begins to leave, and stops just before `book` does so at
  // 255. Both are complete, upright and opaque at that moment, so the jump back doesn't show.
  return animation(
    80,
    30,
    [33, 254.49],
    [
      icon('book-2', BOOK, color, [0, 15, 33, 48]),
      icon('book', BOOK, color, [222, 237, 255, 270]),
      icon('article', ARTICLE, color, [42, 57, 72.5, 90]),
      icon('pdf', PDF, color, [84, 99, 117, 132], 41),
      icon('mail', MAIL, color, [126, 141, 159, 174]),
      icon('video', VIDEO, color, [168, 181.5, 210, 228]),
    ],
  )
}

/** `drawnFrom` to `drawnTo` the icon stands complete. */
function icon(
  name: string,
  lines: Record<string, Path>,
  color: string,
  [start, drawnFrom, drawnTo, end]: readonly [number, number, number, number],
  x = 40,
): Layer {
  // All lines of an icon get the same keyframes, so long and short ones are finished together.
  const shapes = Object.entries(lines).map(([lineName, path]) =>
    tracedLine(lineName, path, color, 4, [
      [start, 0, EASE_IN_OUT],
      [drawnFrom, 1, EASE_IN_OUT],
      [drawnTo, 1, EASE_IN_OUT],
      [end, 2],
    ]),
  )
  // The turn takes 9 frames at either end and the fade 5, so an icon has to last at least 18
  // frames to keep its keyframes in order. `article`, from 42 to 90, is upright from 51 to 81 and
  // opaque from 47 to 85.
  return layer(name, LAST_FRAME, [x, 40], shapes, {
    rotation: moving(
      [
        [start, -10],
        [start + 9, 0],
        [end - 9, 0],
        [end, 10],
      ],
      EASE_IN_OUT,
    ),
    opacity: moving(
      [
        [start, 0],
        [start + 5, 100],
        [end - 5, 100],
        [end, 0],
      ],
      EASE_IN_OUT,
    ),
  })
}

/**
 * This and the other helpers have to be function declarations: the constants above call them while
 * the module loads, when a `const` down here would not be set yet. `side` mirrors the page, and
 * the spine stays at 0.
 */
function bookHalf(side: -1 | 1): Path {
  return roundedLine(
    [
      [0, -12],
      [side * 23, -18],
      [side * 23, 12],
      [0, 18],
    ],
    2.5,
    true,
  )
}

function box(left: number, top: number, right: number, bottom: number): Path {
  return roundedLine(
    [
      [left, top],
      [right, top],
      [right, bottom],
      [left, bottom],
    ],
    5,
    true,
  )
}

function line(from: [number, number], to: [number, number]): Path {
  return roundedLine([from, to], 0, false)
}
