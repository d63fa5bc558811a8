/*
 * Builds one layer of three left-aligned lines, the last one shorter, which share the same timing
 * but start one after another.
 */
import { animation, layer, moving, roundedLine, tracedLine } from '#/ui/animations/vectorAnimation'

const LAST_FRAME = 90
const LINE_ENDS = [22, 22, 6]

/** Three lines of a summary write themselves, and are wiped away again. */
export const summaryWispAnimation = animation(
  64,
  60,
  [0, LAST_FRAME],
  [
    layer(
      'lines',
      LAST_FRAME,
      [32, 32],
      LINE_ENDS.map((end, index) => {
        // The first line lies at y -15 and starts at frame 0, the third at 15 and frame 24. Its
        // wipe ends at 24 + 66 = 90, the last frame, so a longer delay would cut it off.
        const [y, delay] = [(index - 1) * 15, index * 12]
        return tracedLine(
          `line ${index + 1}`,
          roundedLine(
            [
              [-22, y],
              [end, y],
            ],
            0,
            false,
          ),
          '#7A47B0',
          6,
          [
            [delay, 0],
            [delay + 18, 1],
            [delay + 48, 1],
            [delay + 66, 2],
          ],
        )
      }),
      {
        opacity: moving([
          [0, 60],
          [LAST_FRAME / 2, 100],
          [LAST_FRAME, 60],
        ]),
      },
    ),
  ],
)
