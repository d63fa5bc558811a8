/*
 * Pins the sizes of the voice tables, so that an entry dropped by mistake shows. Both splits add
 * up to the same total: 152 + 156 and 290 + 18 are 308.
 */
import { countBy } from 'lodash-es'
import { expect, test } from 'vitest'
import {
  TextToSpeechGenderByVoice,
  TextToSpeechVoicesByLanguage,
  TextToSpeechVoiceToApiVersion,
} from '#/listening/voices/catalogue'
import { TextToSpeechVoice } from '#/other-clients/voices'

test('no voice is lost in the tables', () => {
  expect(Object.keys(TextToSpeechVoice)).toHaveLength(308)
  expect(countBy(TextToSpeechGenderByVoice)).toEqual({ male: 152, female: 156 })
  expect(countBy(TextToSpeechVoiceToApiVersion)).toEqual({ v2: 290, v3: 18 })
  expect(Object.keys(TextToSpeechVoicesByLanguage)).toHaveLength(79)
  // The set counts a voice once even if several languages list it.
  expect(new Set(Object.values(TextToSpeechVoicesByLanguage).flat()).size).toBe(169)
})
