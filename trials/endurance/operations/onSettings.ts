/*
 * Prepares changes to the library's locations and to the voice and speed of listening. The current
 * value is read from the persistent settings first, so that describeChoice can set it against the
 * new one, and act writes later. Choosing a voice or a speed ensures the default preferences
 * before storing; 'start listening' does that step alone and claims nothing.
 */
import { runDocumentLocationsUpdateActions } from '#/documents/locations'
import {
  ensureDefaultPreferences,
  PlaybackRates,
  storePreference,
  storeVoiceForLanguage,
} from '#/listening/preferences'
import { VALID_DOCUMENT_LOCATIONS_VALUES } from '#/store/settings/documentLocations'
import { globalState } from '#/store/state/globalState'
import { describeChoice } from './choice'
import type { Prepare } from './operation'

const getSettings = () => globalState.getState().persistent.settings

/** How the library is set up, and how it is read aloud. */
export const onSettings: Record<string, Prepare> = {
  'set up library': async (random) => {
    const locations = random.pick(VALID_DOCUMENT_LOCATIONS_VALUES)
    // The list of locations counts as one value under the key "all", because a pick replaces it
    // whole. The pick may equal what is set already.
    const choice = describeChoice('places', 'all', getSettings().documentLocations, locations)
    return {
      ...choice,
      // Documents move to where the library still has a place, also those that other devices move meanwhile.
      mayRemove: [
        ...choice.mayRemove,
        'place',
        'location * new',
        'location * later',
        'location * shortlist',
        'tag * shortlist',
      ],
      mayAdd: ['location * later', 'location * shortlist'],
      // isUndoable comes after the spread, so it wins over whatever the options hold.
      act: (options) =>
        runDocumentLocationsUpdateActions({
          isDryRun: false,
          newDocumentLocations: locations,
          options: { ...options, isUndoable: false },
        }),
    }
  },

  'choose voice': async (random) => {
    const language = random.pick(['en', 'de'])
    // The language is part of the claim's key, so a choice for "en" does not replace one for "de".
    // Without an earlier choice this is undefined.
    const before = getSettings().tts_v2?.chosenVoiceForLanguage?.[language]
    const voice = `voice-${random.below(9)}`
    return {
      ...describeChoice('listening', `voice-${language}`, before, voice),
      // The defaults are awaited first, so the voice is not stored while they are still being
      // written.
      act: async () => {
        await ensureDefaultPreferences()
        await storeVoiceForLanguage(language, voice)
      },
    }
  },

  'choose speed': async (random) => {
    const speed = random.pick(PlaybackRates)
    return {
      ...describeChoice('listening', 'speed', getSettings().tts_v2?.playbackRate, speed),
      act: async (options) => {
        await ensureDefaultPreferences()
        await storePreference('playbackRate', speed, {
          ...options,
          eventName: 'settings-tts-playback-rate-set',
        })
      },
    }
  },

  'start listening': async () => ({ act: ensureDefaultPreferences }),
}
