/*
 * Wraps each change of the listening state in a named update: the loading and lookup flags, and
 * the `tts` entry, which is null while nothing plays. Playback begins by filling that entry,
 * changes it in part as tracks move on, and ends by setting it back to null.
 */
import { globalState } from '#/store/state/globalState'
import type { TtsState } from '#/store/state/stateTree'
import { CancelStateUpdate, updatePropertyInState, updateState } from '#/store/state/updateState'

/** The writes of the listening state; only the controller makes them. */

export const getTtsState = (): TtsState | null => globalState.getState().tts

export const setTtsLoading = (isLoading: boolean) =>
  updatePropertyInState('ttsLoading', isLoading, {
    eventName: 'set-tts-loading',
    userInteraction: null,
  })

export const setTtsFetchingTimestamp = (isFetching: boolean) =>
  updatePropertyInState('ttsFetchingTimestamp', isFetching, {
    eventName: isFetching ? 'tts-timestamp-fetch-started' : 'tts-timestamp-fetch-ended',
    userInteraction: null,
    shouldCreateUserEvent: false,
  })

export const beginTtsState = (
  playingDocId: string,
  playingChunkId: string,
  startingPositionInChunk: number,
) =>
  updateState(
    (state) => {
      // Beginning to play also ends a lookup that is still marked as running.
      state.ttsFetchingTimestamp = false
      // The scrolling choice carries over when one document follows another directly. After
      // endTtsState there is nothing to carry over, and it is true again.
      state.tts = {
        autoScrolling: state.tts?.autoScrolling ?? true,
        startingPositionInChunk,
        playingDocId,
        playingChunkId,
        currentlyPlayingListQuery: state.focusedDocumentListQuery,
      }
    },
    { eventName: 'tts-document-playback-started', userInteraction: null },
  )

/** Leaves no trace when nothing plays or nothing would change. */
export const changeTtsState = (changes: Partial<TtsState>, eventName: string) =>
  updateState(
    ({ tts }) => {
      // Compared with ===, key by key, so an object built anew counts as a change even if its
      // contents are equal.
      if (
        !tts ||
        Object.entries(changes).every(([key, value]) => tts[key as keyof TtsState] === value)
      ) {
        throw new CancelStateUpdate()
      }
      Object.assign(tts, changes)
    },
    { eventName, userInteraction: null, isUndoable: false },
  )

export const endTtsState = () =>
  updateState(
    (state) => {
      // A flag can be set while `tts` is still null, as during a lookup before playback, so all
      // three must be clear before the update is cancelled.
      if (!state.tts && !state.ttsLoading && !state.ttsFetchingTimestamp) {
        throw new CancelStateUpdate()
      }
      Object.assign(state, { tts: null, ttsLoading: false, ttsFetchingTimestamp: false })
    },
    { eventName: 'tts-stopped', userInteraction: null },
  )
