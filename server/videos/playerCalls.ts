/*
 * Serves a page that plays a sample video and, for that page, the video's transcript read aloud as
 * one MP3. Both routes look the id up in the sample library. planSound turns the transcript into
 * spoken and silent pieces, whose lengths are counted in MP3 frames.
 */
import { Hono } from 'hono'
import type { TestControls } from '../faults/testControls'
import { answerWithSound, type SoundPiece } from '../listening/answerWithSound'
import { SECONDS_PER_FRAME } from '../listening/mp3Frames'
import { timeLine } from '../listening/timeLine'
import { DEFAULT_VOICE } from '../listening/voices'
import { type SampleVideo, videos } from '../sample-library/texts/videos'
import type { RequestEnv } from '../serverContext'
import { writePlayerPage } from './playerPage'

/** Stands in for the video site's embedded player: the site has none of the sample videos. */
export function playerCalls(controls: TestControls): Hono<RequestEnv> {
  const calls = new Hono<RequestEnv>()
  const findVideo = (id: string) => videos.find((video) => video.id === id)

  calls.get('/embed/:id', (c) => {
    const id = c.req.param('id')
    const video = findVideo(id)
    // An unknown id goes on to the real site with its query string kept. The parameter arrives
    // decoded, so it is encoded again.
    return video
      ? c.html(writePlayerPage(video, controls.videoErrorCode))
      : c.redirect(
          `https://www.youtube.com/embed/${encodeURIComponent(id)}${new URL(c.req.url).search}`,
        )
  })

  calls.get('/embed/:id/sound.mp3', (c) => {
    const video = findVideo(c.req.param('id'))
    return video ? answerWithSound(c, planSound(video), DEFAULT_VOICE) : c.notFound()
  })

  return calls
}

/** Each line at its time, or as soon after it as the one before has ended. */
function planSound({ transcript, seconds }: SampleVideo): SoundPiece[] {
  const pieces: SoundPiece[] = []
  let frames = 0
  const add = (piece: SoundPiece) => {
    if (piece.frames > 0) {
      pieces.push(piece)
      frames += piece.frames
    }
  }
  // The time is rounded from the start of the video and not gap by gap, so rounding errors don't
  // add up. After a line that overran, the result is negative and add drops it: due at frame 100
  // with 120 used gives -20.
  const waitUntil = (time: number) => add({ frames: Math.round(time / SECONDS_PER_FRAME) - frames })
  for (const [start, text] of transcript) {
    waitUntil(start)
    add({ text, frames: timeLine(text).frames })
  }
  waitUntil(seconds)
  return pieces
}
