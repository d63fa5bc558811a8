/*
 * Writes what the store holds about the video: the place asked for, whether it plays, whether the
 * transcript follows, and the rate. Each setter hands updateState a change and an event name. The
 * two flags go through a shared helper that calls the update off when the value is already there.
 */
import type { StateUpdateOptionsWithoutEventName } from '#/foundations/stateTypes'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'
import { createToast } from '#/store/toasts'

/** What the video's player, its transcript and the menus tell each other. */

export const DefaultYouTubePlaybackRate = 1

const BY_PLAYER = { isUndoable: false, userInteraction: 'unknown' }

/** A request to the player, which clears it once it is there. */
export async function setSeekYtPlayerTo(seconds: number | null): Promise<void> {
  await updateState(
    ({ youtube }) => {
      // Places below one second are raised to 1, so 0 becomes 1 while 30 stays 30; null means that
      // no request is open.
      youtube.seekTo = seconds === null ? null : Math.max(seconds, 1)
    },
    { ...BY_PLAYER, eventName: 'youtube-seek-to-updated', shouldCreateUserEvent: false },
  )
}

export async function setYtVideoPlaying(isPlaying: boolean): Promise<void> {
  await updateState(({ youtube }) => setOrCancel(youtube, 'isPlaying', isPlaying), {
    ...BY_PLAYER,
    eventName: 'youtube-is-playing-updated',
  })
}

/** Whether the transcript follows the video. */
export async function setYTAutoScroll(
  autoScroll: boolean,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  await updateState(({ client }) => setOrCancel(client.youtube, 'autoScroll', autoScroll), {
    ...options,
    eventName: 'auto-scroll-set',
    isUndoable: false,
  })
}

export async function setYtPlaybackRate(rate: number): Promise<void> {
  await updateState(
    ({ client }) => {
      client.youtube.playbackRate = rate
    },
    { ...BY_PLAYER, eventName: 'youtube-playback-rate-updated' },
  )
  // Shown once the update has resolved. An equal rate isn't filtered out here, so callers that
  // only echo the stored one must compare first.
  createToast({ content: `Playback rate: ${rate}x`, category: 'success' })
}

function setOrCancel<Target extends object, Key extends keyof Target>(
  target: Target,
  key: Key,
  value: Target[Key],
): void {
  // With isPlaying already true, setting true throws before the assignment; setting false goes on
  // to write it.
  if (target[key] === value) {
    throw new CancelStateUpdate()
  }
  target[key] = value
}
