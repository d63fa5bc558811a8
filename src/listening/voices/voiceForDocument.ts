/*
 * Decides which voice reads a document. The document's language is first reduced to a code that
 * has voices; then the user's choice for that code is tried, and after it the defaults by gender.
 * Settings are read anew at each call, so the answer can change while a document is open. The word
 * tables are picked by the same voice id, whose API version says which of two tables applies.
 */
import { getDocumentLanguage } from '#/foundations/documents/documentAccessors'
import type { Document, DocumentTtsData, WordBoundary } from '#/foundations/documents/documentTypes'
import {
  getTtsSettings,
  textToSpeechDefaultGender,
  textToSpeechDefaultLanguage,
} from '#/listening/preferences'
import {
  isV3Voice,
  makeTable,
  TextToSpeechGenderByVoice,
  TextToSpeechVoicesByLanguage,
} from '#/listening/voices/catalogue'

/** Languages whose voices stand under another code. */
const SPOKEN_AS = makeTable([
  ['no', 'nb'],
  ['nn', 'nb'],
  ['tl', 'fil'],
])

/** English for a language without voices. */
export function getCurrentTTSLanguageForDoc(document?: Document | null): string {
  // Only the part before the first hyphen counts: "de-AT" becomes "de", and "tl" goes on to "fil".
  const [named = ''] = (getDocumentLanguage(document) ?? '').split('-')
  const code = SPOKEN_AS[named] ?? named
  return TextToSpeechVoicesByLanguage[code] ? code : textToSpeechDefaultLanguage
}

/**
 * Takes the first match in the catalogue's order. An unknown language or a missing gender gives
 * undefined, which lets callers chain fallbacks.
 */
export const getDefaultVoiceForLanguageAndGender = (
  language: string | undefined,
  gender: string | undefined,
): string | undefined =>
  TextToSpeechVoicesByLanguage[language ?? '']?.find(
    (voice) => TextToSpeechGenderByVoice[voice] === gender,
  )

/**
 * The assertion relies on the default language offering a voice of the default gender; a change to
 * either constant or to the catalogue must keep that true.
 */
export function getVoiceForDocument(document?: Document | null): string {
  const lastResort = getDefaultVoiceForLanguageAndGender(
    textToSpeechDefaultLanguage,
    textToSpeechDefaultGender,
  )!
  const settings = getTtsSettings()
  if (!settings?.defaultVoiceSettings || !document) {
    return lastResort
  }
  const language = getCurrentTTSLanguageForDoc(document)
  const chosen = settings.chosenVoiceForLanguage?.[language]
  // A stored choice counts only while the catalogue offers it for this language; otherwise the
  // defaults below take over.
  if (chosen && TextToSpeechVoicesByLanguage[language]?.includes(chosen)) {
    return chosen
  }
  const { defaultGender, defaultLanguage } = settings.defaultVoiceSettings
  return (
    getDefaultVoiceForLanguageAndGender(language, defaultGender) ??
    getDefaultVoiceForLanguageAndGender(defaultLanguage, defaultGender) ??
    lastResort
  )
}

/** Only some languages do. A text in another one is read by a "v2" voice, however long it is. */
export const hasV3Voice = (document: Document): boolean =>
  TextToSpeechVoicesByLanguage[getCurrentTTSLanguageForDoc(document)]!.some(isV3Voice)

export const isDocumentUsingUnrealSpeech = (document: Document): boolean =>
  isV3Voice(getVoiceForDocument(document))

/** By chunk id. */
export function getTTSWordBoundariesForVoice(
  ttsData: DocumentTtsData | undefined,
  voice: string | undefined,
): Record<string, WordBoundary[]> | undefined {
  const tables = voice ? ttsData?.[voice] : undefined
  return voice && isV3Voice(voice)
    ? tables?.word_boundaries_v3_chunked
    : tables?.word_boundaries_v2_chunked
}
