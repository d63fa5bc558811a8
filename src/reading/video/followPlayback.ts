import { throttle } from 'lodash-es'
import { portalGate } from '#/page-channel/contentFrameChannel'
import type { PlayerTalk } from '#/platform/videoPlayer/playerTalk'
import { savePosition } from '#/reading/progress/savePosition'

const TELL_EVERY_MS = 100
const SAVE_EVERY_MS = 6000

export const tellTranscript = (talk: PlayerTalk): void =>
  void portalGate.emit('youtube-video-elapsed', { elapsedSeconds: talk.getCurrentTime() })

/**
 * Tells the transcript the time and saves the progress, until what it returns is called. Nothing of
 * it goes through React. `onDurationKnown` may move the player before anything is saved.
 */
export function followPlayback(
  talk: PlayerTalk,
  docId: string,
  onDurationKnown: () => void,
): () => void {
  let isDurationKnown = false
  const save = throttle(() => {
    const depth = talk.state === 'ended' ? 1 : talk.getCurrentTime() / talk.duration
    if (depth > 0) {
      savePosition(docId, { scrollDepth: depth })
    }
  }, SAVE_EVERY_MS)
  const tick = () => {
    if (talk.duration > 0) {
      if (!isDurationKnown) {
        isDurationKnown = true
        onDurationKnown()
      }
      save()
    }
    tellTranscript(talk)
  }
  const timer = setInterval(tick, TELL_EVERY_MS)
  tick()
  return () => {
    clearInterval(timer)
    if (isDurationKnown) {
      // Where the reader stopped, not where the last save found them.
      save()
      save.flush()
    }
  }
}
