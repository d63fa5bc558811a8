/*
 * Polls the audio player for its progress while a component is mounted and gives each reading to a
 * callback.
 */
import { useEffect } from 'react'
import { logFailure } from '#/listening/logFailure'
import { audioPlayer } from '#/platform/audioPlayer'
import type { Progress } from '#/platform/audioPlayer/types'

/** Tells `onProgress` where the player is: at once, and then at every interval. */
export function usePlayerProgress(
  onProgress: ((progress: Progress) => void) | undefined,
  intervalMs: number,
): void {
  // A callback made anew at each render restarts the polling, so callers should keep it stable.
  useEffect(() => {
    if (!onProgress) {
      return
    }
    // Clearing the timer cannot recall a reading already under way; this drops its result.
    let isWanted = true
    const read = () =>
      audioPlayer.getProgress().then((progress) => isWanted && onProgress(progress), logFailure)
    void read()
    const timer = setInterval(read, intervalMs)
    return () => {
      isWanted = false
      clearInterval(timer)
    }
  }, [onProgress, intervalMs])
}
