/** The voices that English texts can be read in. Those of version "v3" read texts of any length. */
export const englishVoices = {
  am_michael: 'v3',
  af_sky: 'v3',
  bm_george: 'v3',
  bf_emma: 'v3',
  DanV7: 'v3',
  LivV7: 'v3',
  Will: 'v3',
  Amy: 'v3',
  Zoe: 'v3',
  Dan: 'v3',
  Liv: 'v3',
  'en-US-GuyNeural': 'v2',
  'en-US-AriaNeural': 'v2',
} as const

/** The two voices of some other languages. */
export const otherVoices: Record<string, string[]> = {
  ar: ['ar-EG-ShakirNeural', 'ar-EG-SalmaNeural'],
  de: ['de-DE-KillianNeural', 'de-DE-KatjaNeural'],
  es: ['es-MX-CecilioNeural', 'es-MX-BeatrizNeural'],
  fr: ['fr-FR-AlainNeural', 'fr-FR-BrigitteNeural'],
  pt: ['pt-BR-DonatoNeural', 'pt-BR-FranciscaNeural'],
}

export function versionOf(voice: string): 'v2' | 'v3' {
  return Object.hasOwn(englishVoices, voice)
    ? englishVoices[voice as keyof typeof englishVoices]
    : 'v2'
}
