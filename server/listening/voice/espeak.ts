import type { Synthesiser } from '@echogarden/espeak-ng-emscripten'
import { SAMPLE_RATE } from '../mp3Frames'
import type { Speaker } from '../voices'
import { readKanji } from './readKanji'
import type { Speech } from './stretch'

/** eSpeak's own name for a language, or the nearest one that it has. */
const VOICE_NAMES: Record<string, string> = {
  es: 'es-419',
  fil: 'id',
  gl: 'pt',
  jv: 'id',
  mn: 'ky',
  ps: 'fa',
  pt: 'pt-br',
  so: 'om',
  su: 'id',
  wuu: 'cmn',
  zh: 'cmn',
  zu: 'sw',
}
/** It would say 5-10 as five ten, which in some languages is fifteen. */
const TO: Record<string, string> = {
  da: 'til',
  de: 'bis',
  es: 'a',
  fr: 'à',
  it: 'a',
  nb: 'til',
  nl: 'tot',
  pl: 'do',
  pt: 'a',
  sv: 'till',
}
/** It says "1/2" as one two, but knows the sign in these languages. */
const FRACTIONS: Record<string, string> = { '1/2': '½', '1/4': '¼', '3/4': '¾' }
const WITH_FRACTIONS = new Set(['da', 'de', 'fr', 'hu', 'it', 'nl', 'pl', 'pt', 'sk'])
/** Where it leaves the sign out. */
const MINUS: Record<string, string> = {
  ar: 'ناقص',
  bg: 'минус',
  ca: 'menys',
  da: 'minus',
  es: 'menos',
  fa: 'منفی',
  fr: 'moins',
  gl: 'menos',
  he: 'מינוס',
  hi: 'माइनस',
  ja: 'マイナス',
  ko: '마이너스',
  pl: 'minus',
  pt: 'menos',
  ru: 'минус',
  sk: 'mínus',
  tr: 'eksi',
  uk: 'мінус',
  zh: '负',
}
/** It would spell them. */
const SHORT_FORMS: Record<string, Map<string, string>> = {
  de: new Map([
    ['bzw.', 'beziehungsweise'],
    ['Dr.', 'Doktor'],
    ['Nr.', 'Nummer'],
    ['usw.', 'und so weiter'],
    ['z.B.', 'zum Beispiel'],
  ]),
  fr: new Map([
    ['M.', 'Monsieur'],
    ['MM.', 'Messieurs'],
  ]),
  pt: new Map([
    ['Dr.', 'Doutor'],
    ['Dra.', 'Doutora'],
    ['Sr.', 'Senhor'],
    ['Sra.', 'Senhora'],
  ]),
}
const QUIET = 100

let synthesiser: Synthesiser | undefined

/** Every language but English. The package is under the GPL, and only ever loaded here. */
export async function speakWithEspeak(
  words: string[],
  { language, gender }: Speaker,
): Promise<Speech> {
  if (!synthesiser) {
    const { default: load } = await import('@echogarden/espeak-ng-emscripten')
    synthesiser = new (await load()).eSpeakNGWorker()
  }
  const variant = gender === 'female' ? '+f3' : ''
  if (synthesiser.set_voice(`${VOICE_NAMES[language] ?? language}${variant}`) !== 0) {
    synthesiser.set_voice(`en${variant}`)
  }

  const minus = MINUS[language] ? `${MINUS[language]} ` : '-'
  const texts = (language === 'ja' ? await readKanji(words) : words).map((word, at) =>
    word
      // It would take these signs for markup and commands, but says an "&" that stands alone.
      .replace(/[<>[\]\p{Cc}]/gu, ' ')
      .replaceAll('&', ' & ')
      .replace(/[\p{L}.]+/u, (it) => SHORT_FORMS[language]?.get(it) ?? it)
      .replace(/(?<![\d/.,])(?:1\/[24]|3\/4)(?![\d/])/, (it) =>
        WITH_FRACTIONS.has(language) ? FRACTIONS[it]! : it,
      )
      // That of a line begins an item of a list.
      .replace(/(?<=^["“(]?)[-–−](?=[\d.,])/, at > 0 ? minus : '$&')
      .replace(/(?<=^\W?[\d.,]{1,5})[-–](?=[\d.,]{1,5}%?\W?$)/, (dash) =>
        TO[language] ? ` ${TO[language]} ` : dash,
      ),
  )
  const wordAt = texts.flatMap((text, index) => [...text, ' '].map(() => index))
  const starts: Speech['starts'] = words.map(() => undefined)
  const pieces: number[][] = []
  let lastWord = -1
  synthesiser.synthesize(texts.join(' '), (samples, events) => {
    pieces.push([...samples])
    for (const { type, text_position, audio_position } of events) {
      const word = wordAt[text_position - 1] ?? -1
      if (type === 'word' && word > lastWord) {
        starts[word] = audio_position / 1000
        lastWord = word
      }
    }
  })

  const sound = pieces.flat()
  const rate = synthesiser.get_samplerate()
  const end = (sound.findLastIndex((sample) => Math.abs(sample) > QUIET) + 1) / rate
  return { samples: resample(sound, rate / SAMPLE_RATE), starts, end }
}

function resample(sound: number[], step: number): Float32Array {
  return Float32Array.from({ length: Math.floor(sound.length / step) }, (_, index) => {
    const before = Math.floor(index * step)
    const share = index * step - before
    return (sound[before]! * (1 - share) + (sound[before + 1] ?? 0) * share) / 0x8000
  })
}
