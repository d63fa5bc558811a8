/*
 * Holds the app's voice catalogue and its choice of language against the local server's own
 * lookups, so that a change on one side alone makes a test fail. Display names are checked on the
 * app's side only.
 */
import { expect, test } from 'vitest'
import type { Document } from '#/foundations/documents/documentTypes'
import {
  getTextToSpeechDisplayName,
  TextToSpeechGenderByVoice,
  TextToSpeechVoicesByLanguage,
  TextToSpeechVoiceToApiVersion,
} from '#/listening/voices/catalogue'
import {
  getCurrentTTSLanguageForDoc,
  getDefaultVoiceForLanguageAndGender,
} from '#/listening/voices/voiceForDocument'
import { speakerOf, versionOf, voiceFor } from '../../../server/listening/voices'

// The last case is a key that plain objects inherit: it must miss the name table and end at the
// fallback name.
test.each([
  ['en-US-GuyNeural', 'Finley'],
  ['DanV7', 'Daniel'],
  ['zh-CN-sichuan-YunxiNeural', 'Yunxi'],
  ['constructor', 'Rey'],
])('%s is shown as %s', (voice, name) => expect(getTextToSpeechDisplayName(voice)).toBe(name))

// "nn-NO" is cut to "nn", which is spoken as "nb". "xx" has no voices, so it becomes English,
// whose first woman's voice is af_sky.
test.each([
  ['no', 'nb-NO-PernilleNeural'],
  ['nn-NO', 'nb-NO-PernilleNeural'],
  ['tl', 'fil-PH-BlessicaNeural'],
  ['de-AT', 'de-DE-KatjaNeural'],
  ['xx', 'af_sky'],
])('a text in "%s" is read by %s, as the local server expects', (language, voice) => {
  const spoken = getCurrentTTSLanguageForDoc({ category: 'article', language } as Document)
  expect(getDefaultVoiceForLanguageAndGender(spoken, 'female')).toBe(voice)
  expect(voiceFor(language, undefined)).toBe(voice)
})

test('the local server knows every voice that is offered as the app does', () => {
  for (const [language, voices = []] of Object.entries(TextToSpeechVoicesByLanguage)) {
    expect(voiceFor(language, undefined)).toBe(
      getDefaultVoiceForLanguageAndGender(language, 'female'),
    )
    for (const voice of voices) {
      // The voice stands in both arrays so that a failure shows which one differs.
      expect([voice, speakerOf(voice).gender, versionOf(voice)]).toEqual([
        voice,
        TextToSpeechGenderByVoice[voice],
        TextToSpeechVoiceToApiVersion[voice],
      ])
    }
  }
})
