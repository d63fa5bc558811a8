import { setTimeout } from 'node:timers/promises'
import type { Context } from 'hono'
import { findRange } from '../content/findRange'
import { BYTES_PER_FRAME, makeSilence, SECONDS_PER_FRAME } from './mp3Frames'
import { speakLine } from './speakLine'

/** A line with the frames that `timeLine` gives it, or, without a text, so many frames of silence. */
export interface SoundPiece {
  text?: string
  frames: number
}

/** A stream is needed this many times faster than it is spoken: more than the fastest listener. */
const PACE = 4
/** How far a limited stream runs ahead of that pace. */
const LEAD_MS = 20_000

/** A browser's player takes a stream in blocks of about this length. */
const FIRST_SECONDS = 8.2

/**
 * Speaks what a player will need to begin at this second, while its app is still setting it up: the
 * beginning, from which it learns what the stream is, and the place itself.
 */
export async function speakAhead(
  pieces: SoundPiece[],
  voice: string,
  second: number,
): Promise<void> {
  for (const from of [0, second]) {
    let end = 0
    for (const { text, frames } of pieces) {
      const start = end
      end += frames * SECONDS_PER_FRAME
      if (text !== undefined && end > from && start < from + FIRST_SECONDS) {
        await speakLine(text, voice)
      }
    }
  }
}

/** Answers with the bytes asked for, and speaks only the lines that are pulled. */
export async function answerWithSound(
  c: Context,
  pieces: SoundPiece[],
  voice: string,
): Promise<Response> {
  const size = pieces.reduce((sum, { frames }) => sum + frames, 0) * BYTES_PER_FRAME
  const range = findRange(c, size)
  const { start, end } = range
  const headers = {
    'content-type': 'audio/mpeg',
    'cache-control': 'no-store',
    ...range.headers,
  }
  if (range.isEmpty) {
    return c.body(null, 416, headers)
  }

  const isLimited = c.req.query('limitStream') === 'true'
  // A player leaves the end of its range open. Who names one only warms the stream for later, and
  // waits until the one being heard is far enough ahead.
  const firstDue = Date.now() + (range.hasEnd ? LEAD_MS : 0)
  async function* makeParts() {
    let offset = 0
    for (const { text, frames } of pieces) {
      const pieceStart = offset
      offset += frames * BYTES_PER_FRAME
      if (offset > start && pieceStart < end) {
        const secondsSent = (Math.max(0, pieceStart - start) / BYTES_PER_FRAME) * SECONDS_PER_FRAME
        const due = firstDue + (secondsSent * 1000) / PACE
        if (isLimited && due - LEAD_MS > Date.now()) {
          await setTimeout(due - LEAD_MS - Date.now(), undefined, { ref: false })
        }
        const sound = text === undefined ? makeSilence(frames) : await speakLine(text, voice, due)
        yield sound.subarray(Math.max(0, start - pieceStart), end - pieceStart)
      }
    }
  }

  const parts = makeParts()
  // A voice that fails from the start is told by the status.
  const first = await parts.next()
  const body = new ReadableStream<Uint8Array>(
    {
      start: (stream) => stream.enqueue(first.value!),
      async pull(stream) {
        const { done, value } = await parts.next()
        done ? stream.close() : stream.enqueue(value)
      },
    },
    { highWaterMark: 0 },
  )
  return c.body(body, range.status, { ...headers, 'content-length': String(end - start) })
}
