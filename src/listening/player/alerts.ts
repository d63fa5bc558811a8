/*
 * Words the alerts for speech that can't go on and passes them to the platform's showAlert. Two of
 * them take an optional way to switch voices: without it, undefined goes in place of the buttons.
 */
import { showAlert } from '#/platform/alerts'

const WARNING = '\u26A0\uFE0F'

export const showLongDocumentTTSAlert = (switchVoice?: () => void): void =>
  showAlert(
    `${WARNING} Selected voice not supported`,
    'The selected voice is not supported on a document of this length. Please switch to an Unreal Speech voice instead.',
    switchVoice && [{ text: 'Switch voice', onPress: switchVoice }, { text: 'Ok' }],
  )

/**
 * Unlike the alert on long documents, this one has just the switch as its button.
 */
export const showUnrealSpeechError = (switchVoice?: () => void): void =>
  showAlert(
    `${WARNING} Unreal Speech voices unavailable`,
    'Unreal Speech is having issues processing your TTS request right now. In the meantime, you can still listen by switching to the Finley or Rey voices.',
    switchVoice && [{ text: 'Switch voice', onPress: switchVoice }],
  )

export const showUnexpectedErrorAlert = (): void =>
  showAlert(
    `${WARNING} Text-to-speech failed`,
    "There was an unexpected error while processing your TTS request. If it's not resolved soon, please let us know",
  )
