/*
 * Expands two compact region tables and two lists of named voices, once at load, into lookup
 * tables. Each voice becomes a tuple; the tuples are gathered into "v2" and "v3" lists, from which
 * name, gender and API version can be found by voice id. A separate table by language says which
 * voices are offered, and its order decides the defaults. Knowing a voice is therefore not the
 * same as offering it: many ids have a gender and a version but stand under no language.
 */
import { sortBy } from 'lodash-es'

/** Every voice of the speech service. A voice is known by the id that its stream is asked for with. */

export type Gender = 'male' | 'female'
export type TextToSpeechApiVersion = 'v2' | 'v3'

/** The "v2" voices, by region: the man's name and the woman's, "-" where there is none. */
const OFFERED_REGIONS = `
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

/**
 * These voices are known by id, so that their name, gender and version can still be told, but the
 * table by language is not built from them. Guy and Aria are offered all the same, because English
 * adds their two ids itself.
 */
const OTHER_REGIONS = `
  en-US Guy Aria,
  ar-AE Hamdan Fatima, ar-BH Ali Laila, ar-DZ Ismael Amina, ar-IQ Bassel Rana, ar-JO Taim Sana,
  ar-KW Fahed Noura, ar-LB Rami Layla, ar-LY Omar Iman, ar-MA Jamal Mouna, ar-OM Abdullah Aysha,
  ar-QA Moaz Amal, ar-SA Hamed Zariyah, ar-SY Laith Amany, ar-TN Hedi Reem, ar-YE Saleh Maryam,
  bn-BD Pradeep Nabanita, de-AT Jonas Ingrid, de-CH Jan Leni, en-AU Darren Annette,
  en-CA Liam Clara, en-GB Alfie Libby, en-HK Sam Yan, en-IE Connor Emily, en-IN Prabhat Neerja,
  en-KE Chilemba Asilia, en-NG Abeo Ezinne, en-NZ Mitchell Molly, en-PH James Rosa,
  en-SG Wayne Luna, en-TZ Elimu Imani, en-US - Jenny, en-ZA Luke Leah, es-AR Tomas Elena,
  es-BO Marcelo Sofia, es-CL Lorenzo Catalina, es-CO Gonzalo Salome, es-CR Juan Maria,
  es-CU Manuel Belkys, es-DO Emilio Ramona, es-EC Luis Andrea, es-ES Alvaro Abril,
  es-GQ Javier Teresa, es-GT Andres Marta, es-HN Carlos Karla, es-NI Federico Yolanda,
  es-PA Roberto Margarita, es-PE Alex Camila, es-PR Victor Karina, es-PY Mario Tania,
  es-SV Rodrigo Lorena, es-US Alonso Paloma, es-UY Mateo Valentina, es-VE Sebastian Paola,
  fr-BE Gerard Charline, fr-CA Antoine Sylvie, fr-CH Fabrice Ariane, pt-PT Duarte Fernanda,
  sw-KE Rafiki Zuri, ta-LK Kumar Saranya, ta-MY Surya Kani, ta-SG Anbu Venba, ur-PK Asad Uzma,
  zh-CN-henan Yundeng -, zh-CN-liaoning - Xiaobei, zh-CN-shaanxi - Xiaoni,
  zh-CN-shandong Yunxiang -, zh-CN-sichuan Yunxi -, zh-HK WanLung HiuMaan, zh-TW YunJhe HsiaoChen`

/**
 * In a "v2" voice the bare name serves as both the first and the third part; the second is the
 * full id.
 */
type NamedVoice = [member: string, id: string, shownAs: string, gender: Gender]

const UNREAL_SPEECH: NamedVoice[] = [
  ['UnrealDan', 'Dan', 'Dan', 'male'],
  ['UnrealLiv', 'Liv', 'Liv', 'female'],
  ['UnrealDanV7', 'DanV7', 'Daniel', 'male'],
  ['UnrealLivV7', 'LivV7', 'Olivia', 'female'],
  ['UnrealWill', 'Will', 'Will', 'male'],
  ['UnrealAmy', 'Amy', 'Amy', 'female'],
  ['UnrealZoe', 'Zoe', 'Zoe', 'female'],
]

const KOKORO: NamedVoice[] = [
  ['KokoroDefault', 'af', 'Claire', 'female'],
  ['KokoroBella', 'af_bella', 'Bella', 'female'],
  ['KokoroSarah', 'af_sarah', 'Sarah', 'female'],
  ['KokoroAdam', 'am_adam', 'Adam', 'male'],
  ['KokoroMichael', 'am_michael', 'Michael', 'male'],
  ['KokoroEmma', 'bf_emma', 'Emma', 'female'],
  ['KokoroIsabella', 'bf_isabella', 'Isabella', 'female'],
  ['KokoroGeorge', 'bm_george', 'George', 'male'],
  ['KokoroLewis', 'bm_lewis', 'Lewis', 'male'],
  ['KokoroNicole', 'af_nicole', 'Nicole', 'female'],
  ['KokoroSky', 'af_sky', 'Sky', 'female'],
]

export const FINLEY = 'en-US-GuyNeural'
export const REY = 'en-US-AriaNeural'

/**
 * The order matters: the first man and the first woman become the English defaults, here
 * am_michael and af_sky. A "v3" voice that is missing from this line, such as af_bella, is known
 * but not offered.
 */
const ENGLISH = 'am_michael af_sky bm_george bf_emma DanV7 LivV7 Will Amy Zoe Dan Liv'

/**
 * Entries are parted by commas, and trimming removes the line breaks and indents between them.
 * "zh-CN-sichuan Yunxi -" gives the region "zh-CN-sichuan" and one man's voice with the id
 * "zh-CN-sichuan-YunxiNeural".
 */
const readRegions = (table: string) =>
  table.split(',').map((entry) => {
    const [region = '', ...names] = entry.trim().split(' ')
    // Gender comes from the place in the entry, so "-" has to hold its place until the index is
    // read. In "en-US - Jenny", Jenny has index 1 and is a woman's voice; without the dash she
    // would be listed as a man's.
    const voices = names.flatMap((name, index): NamedVoice[] =>
      name === '-'
        ? []
        : [[name, `${region}-${name}Neural`, name, index === 0 ? 'male' : 'female']],
    )
    return { region, voices }
  })

/**
 * Kept with their regions, since the table by language is built from these entries and not from
 * the flat list of voices.
 */
const offered = readRegions(OFFERED_REGIONS)
const v2Voices = [...offered, ...readRegions(OTHER_REGIONS)].flatMap(({ voices }) => voices)
const v3Voices = [...UNREAL_SPEECH, ...KOKORO]
export const allVoices = [...v2Voices, ...v3Voices]

/**
 * A lookup may find nothing, and the type makes each reader deal with that.
 */
type Table<Value> = Readonly<Record<string, Value | undefined>>

/** Keys come from documents and settings: "constructor" must find nothing. */
export const makeTable = <Value>(entries: (readonly [string, Value])[]): Table<Value> =>
  Object.assign(Object.create(null), Object.fromEntries(entries))

/**
 * Holds just the names that can't be read off the id's own entry. For other "v2" voices,
 * getTextToSpeechDisplayName searches the list itself.
 */
export const TextToSpeechDisplayNameByVoice = makeTable([
  [FINLEY, 'Finley'],
  [REY, 'Rey'],
  ...v3Voices.map(([, id, shownAs]) => [id, shownAs] as const),
])

export const TextToSpeechGenderByVoice = makeTable(
  allVoices.map(([, id, , gender]) => [id, gender]),
)

export const TextToSpeechVoiceToApiVersion = makeTable<TextToSpeechApiVersion>([
  ...v2Voices.map(([, id]) => [id, 'v2'] as const),
  ...v3Voices.map(([, id]) => [id, 'v3'] as const),
])

/** The first voice of a gender is the language's default for it. */
export const TextToSpeechVoicesByLanguage = makeTable<readonly string[]>(
  sortBy(
    [
      ['en', [...ENGLISH.split(' '), FINLEY, REY]],
      ...offered.map(({ region, voices }) => {
        // Man first, then woman, as in the region table. Where both are offered, the order between
        // them does not affect the default for a gender.
        const ids = voices.map(([, id]) => id)
        // Two regions share the code "nl". Under the same key the later one would replace the
        // other, so the Belgian voices get a key of their own, with the woman's voice first. A
        // document in "nl-BE" is still cut to "nl" and gets the voices of nl-NL.
        return region === 'nl-BE'
          ? (['nl_be', ids.reverse()] as const)
          : ([region.split('-')[0]!, ids] as const)
      }),
    ],
    ([language]) => language,
  ),
)

export const betaVoices: readonly string[] = ['Zoe', 'Amy', 'Will', 'DanV7', 'LivV7']
export const KokoroVoices: readonly string[] = KOKORO.map(([, id]) => id)

/**
 * An id that is not in the catalogue gives false, so callers treat it like a "v2" voice.
 */
export const isV3Voice = (voice: string): boolean => TextToSpeechVoiceToApiVersion[voice] === 'v3'

/**
 * Tries the written names first, then the bare name of a "v2" voice: "zh-CN-sichuan-YunxiNeural"
 * is in no written list and is shown as "Yunxi". An unknown id gets a name too, so the result is
 * never undefined.
 */
export const getTextToSpeechDisplayName = (voice: string): string =>
  TextToSpeechDisplayNameByVoice[voice] ?? v2Voices.find(([, id]) => id === voice)?.[2] ?? 'Rey'
