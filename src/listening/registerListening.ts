/*
 * Connects callable hooks that other modules import to the code that does the listening work. The
 * three voice lookups are passed on as they are, while stopping, ending when paused and toggling
 * become calls on the one player controller.
 */
import { stopTextToSpeech, toggleTextToSpeech } from '#/documents/reading/stopTextToSpeech'
import { logFailure } from '#/listening/logFailure'
import { ttsController } from '#/listening/player/ttsController'
import * as rules from '#/listening/voices/voiceForDocument'
import {
  getCurrentTTSLanguageForDoc,
  getTTSWordBoundariesForVoice,
  getVoiceForDocument,
} from '#/store/listeningCalls'
import { endListeningIfPaused } from '#/syncing/foreground/persistentState'

export function registerListening(): void {
  getCurrentTTSLanguageForDoc.register(rules.getCurrentTTSLanguageForDoc)
  getVoiceForDocument.register(rules.getVoiceForDocument)
  getTTSWordBoundariesForVoice.register(rules.getTTSWordBoundariesForVoice)
  // A failed player call is logged here, so a caller such as a button's press handler needs no
  // catch of its own.
  stopTextToSpeech.register(() => ttsController.stop().catch(logFailure))
  endListeningIfPaused.register(() => ttsController.stopIfPaused().catch(logFailure))
  toggleTextToSpeech.register(() => ttsController.toggleIsPlaying().catch(logFailure))
}
