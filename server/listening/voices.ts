/*
 * Picks the voice for a text's language and, the other way round, tells language and gender from a
 * voice's name. Both directions read voicesByLanguage, which is built from REGIONS when the module
 * loads, so a region added there is known to voiceFor and speakerOf at once. English has its own
 * entry with names of another form, and it is what unknown languages and unmatched names fall back
 * to.
 */
import type { State } from '../library/documentTypes'

/** The many voices that apps offer come down to a woman's and a man's for each language. */
export interface Speaker {
  language: string
  gender: 'female' | 'male'
}

export const DEFAULT_VOICE = 'af_sky'

/** The region, the man's name and the woman's. */
const REGIONS = `
  af-ZA Willem Adri, am-ET Ameha Mekdes, ar-EG Shakir Salma, az-AZ Babek Banu,
  bg-BG Borislav Kalina, bn-IN Bashkar Tanishaa, bs-BA Goran Vesna, ca-ES Enric Joana,
  cs-CZ Antonin Vlasta, cy-GB Aled Nia, da-DK Jeppe Christel, de-DE Killian Katja,
  el-GR Nestoras Athina, es-MX Cecilio Beatriz, et-EE Kert Anu, eu-ES Ander Ainhoa,
  fa-IR Farid Dilara, fi-FI Harri Selma, fil-PH Angelo Blessica, fr-FR Alain Brigitte,
  ga-IE Colm Orla, gl-ES Roi Sabela, gu-IN Niranjan Dhwani, he-IL Avri Hila, hi-IN Madhur Swara,
  hr-HR Srecko Gabrijela, hu-HU Tamas Noemi, hy-AM Hayk Anahit, id-ID Ardi Gadis,
  is-IS Gunnar Gudrun, it-IT Benigno Isabella, ja-JP Daichi Nanami, jv-ID Dimas Siti,
  ka-GE Giorgi Eka, kk-KZ Daulet Aigul, km-KH Piseth Sreymom, kn-IN Gagan Sapna,
  ko-KR InJoon SunHi, lo-LA Chanthavong Keomany, lt-LT Leonas Ona, lv-LV Nils Everita,
  mk-MK Aleksandar Marija, ml-IN Midhun Sobhana, mn-MN Bataa Yesui, mr-IN Manohar Aarohi,
  ms-MY Osman Yasmin, mt-MT Joseph Grace, my-MM Thiha Nilar, nb-NO Finn Pernille,
  ne-NP Sagar Hemkala, nl-NL Maarten Colette, nl-BE Arnaud Dena, pl-PL Marek Agnieszka,
  ps-AF GulNawaz Latifa, pt-BR Donato Francisca, ro-RO Emil Alina, ru-RU Dmitry Svetlana,
  si-LK Sameera Thilini, sk-SK Lukas Viktoria, sl-SI Rok Petra, so-SO Muuse Ubax,
  sq-AL Ilir Anila, sr-RS Nicholas Sophie, su-ID Jajang Tuti, sv-SE Mattias Sofie,
  sw-TZ Daudi Rehema, ta-IN Valluvar Pallavi, te-IN Mohan Shruti, th-TH Niwat Premwadee,
  tr-TR Ahmet Emel, uk-UA Ostap Polina, ur-IN Salman Gul, uz-UZ Sardor Madina,
  vi-VN NamMinh HoaiMy, wuu-CN Yunzhe Xiaotong, yue-CN YunSong XiaoMin, zh-CN Yunyang Xiaoxiao,
  zu-ZA Themba Thando`

const voicesByLanguage = new Map([
  ['en', { male: 'am_michael', female: DEFAULT_VOICE }],
  ...REGIONS.split(',').map((entry) => {
    const [region = '', man, woman] = entry.trim().split(' ')
    // The key is the part before the hyphen, so fil-PH becomes fil. nl-BE needs a key of its own:
    // as nl it would replace the voices that nl-NL has just set.
    const language = region === 'nl-BE' ? 'nl_be' : region.split('-')[0]!
    return [
      language,
      { male: `${region}-${man}Neural`, female: `${region}-${woman}Neural` },
    ] as const
  }),
])

/** Languages whose voices stand under another code. */
const SPOKEN_AS = new Map([
  ['no', 'nb'],
  ['nn', 'nb'],
  ['tl', 'fil'],
])

const ENGLISH_MEN = /^([ab]m_.*|Dan|DanV7|Will|en-US-GuyNeural)$/

export const versionOf = (voice: string): 'v2' | 'v3' => (voice.endsWith('Neural') ? 'v2' : 'v3')

export function speakerOf(voice: string): Speaker {
  // The map knows one man for each language, so further English men are matched by name. A voice
  // found in neither place counts as a woman's.
  const isMan =
    ENGLISH_MEN.test(voice) || [...voicesByLanguage.values()].some(({ male }) => male === voice)
  // af_sky has no hyphen after its first letters and so counts as en, while nl-BE-DenaNeural gives
  // nl and not nl_be.
  return { language: voice.match(/^([a-z]{2,3})-/)?.[1] ?? 'en', gender: isMan ? 'male' : 'female' }
}

/** The voice in which an app will read a text of this language. */
export function voiceFor(
  language: string,
  settings: NonNullable<State['settings']>['tts_v2'],
): string {
  // no-NO is cut to no and then looked up as nb. A code without voices becomes en, and the user's
  // choice is then sought under en as well.
  const named = language.split('-')[0]!
  const code = SPOKEN_AS.get(named) ?? named
  const spoken = voicesByLanguage.has(code) ? code : 'en'
  const gender = settings?.defaultVoiceSettings?.defaultGender === 'male' ? 'male' : 'female'
  return settings?.chosenVoiceForLanguage?.[spoken] ?? voicesByLanguage.get(spoken)![gender]
}
