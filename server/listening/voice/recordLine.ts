import { createMp3Encoder } from 'wasm-media-encoders'
import { BYTES_PER_FRAME, KILOBITS_PER_SECOND, SAMPLE_RATE, SAMPLES_PER_FRAME } from '../mp3Frames'
import { timeLine } from '../timeLine'
import type { Speaker } from '../voices'
import { speakWithEspeak } from './espeak'
import { speakWithFlite } from './flite'
import { fitToTimes } from './stretch'
import { writeNumbers } from './writeNumbers'

/** Coding and decoding put this many samples before the sound. */
const CODER_DELAY = 1105

let encoder: Awaited<ReturnType<typeof createMp3Encoder>> | undefined

/** A line as MP3 frames, each word beginning when `timeLine` says. */
export async function recordLine({
  line,
  speaker,
}: {
  line: string
  speaker: Speaker
}): Promise<Uint8Array> {
  const times = timeLine(line)
  const words = writeNumbers(times.words, speaker.language)
  const speech =
    speaker.language === 'en'
      ? speakWithFlite(words, speaker.gender)
      : await speakWithEspeak(words, speaker)
  const samples = fitToTimes(speech, times, times.frames * SAMPLES_PER_FRAME + CODER_DELAY)

  encoder ??= await createMp3Encoder()
  encoder.configure({
    channels: 1,
    sampleRate: SAMPLE_RATE,
    outputSampleRate: SAMPLE_RATE,
    bitrate: KILOBITS_PER_SECOND,
  })
  // The encoder writes into the same memory at each call.
  const coded = [encoder.encode([samples.subarray(CODER_DELAY)]).slice(), encoder.finalize()]
  return new Uint8Array(Buffer.concat(coded, times.frames * BYTES_PER_FRAME))
}
