import { expect, test } from 'vitest'
import {
  getTextToSpeechDisplayName,
  TextToSpeechGenderByVoice,
  TextToSpeechVoicesByLanguage,
  TextToSpeechVoiceToApiVersion,
} from '#/listening/voices/catalogue'
import { getDefaultVoiceForLanguageAndGender } from '#/listening/voices/voiceForDocument'
import { speakerOf, versionOf, voiceFor } from '../../../server/listening/voices'

test.each([
  ['en-US-GuyNeural', 'Finley'],
  ['DanV7', 'Daniel'],
  ['zh-CN-sichuan-YunxiNeural', 'Yunxi'],
  ['constructor', 'Rey'],
])('%s is shown as %s', (voice, name) => expect(getTextToSpeechDisplayName(voice)).toBe(name))

test('the local server knows every voice that is offered as the app does', () => {
  for (const [language, voices = []] of Object.entries(TextToSpeechVoicesByLanguage)) {
    expect(voiceFor(language, undefined)).toBe(
      getDefaultVoiceForLanguageAndGender(language, 'female'),
    )
    for (const voice of voices) {
      expect([voice, speakerOf(voice).gender, versionOf(voice)]).toEqual([
        voice,
        TextToSpeechGenderByVoice[voice],
        TextToSpeechVoiceToApiVersion[voice],
      ])
    }
  }
})
