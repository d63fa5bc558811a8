/**
 * All sound of this server is MP3 of 16 kHz, one channel and a constant 32 kbit/s. So a place in the
 * bytes is a place in time, and pieces can simply be joined.
 */
export const SAMPLE_RATE = 16_000
export const KILOBITS_PER_SECOND = 32
export const SAMPLES_PER_FRAME = 576
export const BYTES_PER_FRAME = 144
export const SECONDS_PER_FRAME = SAMPLES_PER_FRAME / SAMPLE_RATE

const SILENT_FRAME = Buffer.alloc(BYTES_PER_FRAME)
SILENT_FRAME.set([0xff, 0xf3, 0x48, 0xc4])

export const makeSilence = (frames: number): Buffer =>
  Buffer.alloc(frames * BYTES_PER_FRAME, SILENT_FRAME)
