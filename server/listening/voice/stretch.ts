import { SAMPLE_RATE } from '../mp3Frames'
import type { LineTimes } from '../timeLine'

/** A line as a synthesiser said it, with times in seconds. */
export interface Speech {
  samples: Float32Array
  /** By word; nothing for a word that was not said, or not found. */
  starts: (number | undefined)[]
  end: number
}

const WINDOW = 0.03 * SAMPLE_RATE
const HOP = WINDOW / 2
/** Half a period of the lowest voice, to either side. */
const SEARCH = 0.006 * SAMPLE_RATE
const FADE = Float32Array.from(
  { length: WINDOW },
  (_, index) => 0.5 - 0.5 * Math.cos((2 * Math.PI * index) / WINDOW),
)

/**
 * Makes every word begin at its planned time without changing the pitch: short windows of the speech
 * are laid over one another, each taken from where it best continues the one before.
 */
export function fitToTimes(speech: Speech, times: LineTimes, length: number): Float32Array {
  const fitted = new Float32Array(length)
  const anchors = [
    ...speech.starts.flatMap((said, index) =>
      said === undefined ? [] : [{ said, planned: times.starts[index]! }],
    ),
    { said: speech.end, planned: times.end },
  ].map(({ said, planned }) => ({ said: said * SAMPLE_RATE, planned: planned * SAMPLE_RATE }))

  let previous: number | undefined
  let middle = Math.round(anchors[0]!.planned)
  for (let index = 1; index < anchors.length; index++) {
    const [from, to] = [anchors[index - 1]!, anchors[index]!]
    const speed = (to.said - from.said) / (to.planned - from.planned)
    for (; middle < to.planned; middle += HOP) {
      const wanted = Math.round(from.said + (middle - from.planned) * speed) - HOP
      const taken =
        previous === undefined ? wanted : findBestFit(speech.samples, wanted, previous + HOP)
      for (let offset = 0; offset < WINDOW; offset++) {
        fitted[middle - HOP + offset]! += (speech.samples[taken + offset] ?? 0) * FADE[offset]!
      }
      previous = taken
    }
  }
  return fitted
}

function findBestFit(samples: Float32Array, wanted: number, continuation: number): number {
  if (continuation < 0 || continuation + HOP > samples.length) {
    return wanted
  }
  let best = wanted
  let bestLikeness = 0
  const last = Math.min(wanted + SEARCH, samples.length - HOP)
  for (let start = Math.max(0, wanted - SEARCH); start <= last; start++) {
    let likeness = 0
    for (let offset = 0; offset < HOP; offset += 2) {
      likeness += samples[start + offset]! * samples[continuation + offset]!
    }
    if (likeness > bestLikeness) {
      best = start
      bestLikeness = likeness
    }
  }
  return best
}
