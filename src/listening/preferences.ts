/*
 * Reads and writes the listening preferences: voice per language, rate and volume in the
 * persistent settings, and a word offset per document in the client state. The `tts_v2` entry is
 * missing until the defaults are written, so readers must expect undefined. Choosing a voice
 * writes the defaults first, whereas storing a rate or volume requires them to exist.
 */
import { clamp } from 'lodash-es'
import type {
  StateUpdateOptions,
  StateUpdateOptionsWithoutEventName,
  TextToSpeechSettings,
} from '#/foundations/stateTypes'
import { globalState } from '#/store/state/globalState'
import { CancelStateUpdate, updateState } from '#/store/state/updateState'
import { LISTENING_DEFAULTS_EVENT_NAME } from '#/syncing/steeringEvents'

export const textToSpeechDefaultLanguage = 'en'
export const textToSpeechDefaultGender = 'female'
export const textToSpeechDefaultPlaybackRate = 1
export const textToSpeechDefaultVolume = 1

export const PlaybackRates = [0.5, 0.75, 1, 1.15, 1.25, 1.5, 1.75, 2, 2.25, 2.5, 2.75, 3]

const GREATEST_OFFSET_MS = 1000

/**
 * Reads once, for code outside components; useTtsSettings subscribes and renders again on a
 * change.
 */
export const getTtsSettings = (): TextToSpeechSettings | undefined =>
  globalState.getState().persistent.settings.tts_v2

export const useTtsSettings = (): TextToSpeechSettings | undefined =>
  globalState(({ persistent }) => persistent.settings.tts_v2)

export async function ensureDefaultPreferences(): Promise<void> {
  // Any existing entry is left as it is, even one that lacks some fields.
  if (getTtsSettings()) {
    return
  }
  await updateState(
    ({ persistent }) => {
      persistent.settings.tts_v2 = {
        chosenVoiceForLanguage: {},
        defaultVoiceSettings: {
          defaultGender: textToSpeechDefaultGender,
          defaultLanguage: textToSpeechDefaultLanguage,
        },
        playbackRate: textToSpeechDefaultPlaybackRate,
      }
    },
    { eventName: LISTENING_DEFAULTS_EVENT_NAME, userInteraction: null, isUndoable: false },
  )
}

export async function storeVoiceForLanguage(language: string, voice: string): Promise<void> {
  await ensureDefaultPreferences()
  await updateState(
    ({ persistent: { settings } }) => {
      if (!settings.tts_v2) {
        throw new Error('no tts in persistentState???')
      }
      // Settings may exist without this map.
      settings.tts_v2.chosenVoiceForLanguage ??= {}
      if (settings.tts_v2.chosenVoiceForLanguage[language] === voice) {
        throw new CancelStateUpdate()
      }
      settings.tts_v2.chosenVoiceForLanguage[language] = voice
    },
    { eventName: 'tts-voice-updated-for-language', userInteraction: null },
  )
}

export async function storePreference(
  name: 'playbackRate' | 'volume',
  value: number,
  options: StateUpdateOptions,
): Promise<void> {
  // An unchanged value returns before any update. With no settings at all the comparison fails and
  // the update below throws, so ensureDefaultPreferences has to come first.
  if (getTtsSettings()?.[name] === value) {
    return
  }
  await updateState(
    ({ persistent: { settings } }) => {
      if (!settings.tts_v2) {
        const operation = name === 'volume' ? 'setVolumePreference' : 'setPlaybackRatePreference'
        throw new Error(`TtsController.${operation}: tts preferences do not exist`)
      }
      settings.tts_v2[name] = value
    },
    { userInteraction: null, isUndoable: false, ...options },
  )
}

/** Milliseconds by which the mark runs ahead of the spoken word; kept on this device only. */
export const useWordBoundaryOffset = (docId: string | undefined): number =>
  globalState(({ client }) => client.documents[docId ?? '']?.ttsSettings?.wordTrackingOffset ?? 0)

/**
 * An offset of 1500 is stored as 1000, and -1500 as -1000. Here the fixed event name and
 * isUndoable come after the caller's options and win, while in storePreference the caller's
 * options win.
 */
export async function setDocumentTTSWordTrackingOffset(
  documentId: string,
  offsetMs: number,
  options: StateUpdateOptionsWithoutEventName,
): Promise<void> {
  await updateState(
    ({ client }) => {
      // A document may have no client entry yet, so one is made before its settings are replaced.
      client.documents[documentId] ??= {}
      client.documents[documentId].ttsSettings = {
        wordTrackingOffset: clamp(offsetMs, -GREATEST_OFFSET_MS, GREATEST_OFFSET_MS),
      }
    },
    { ...options, eventName: 'document-tts-word-tracking-offset-updated', isUndoable: false },
  )
}
