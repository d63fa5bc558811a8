/** Where the letters alone tell the language, or nearly so. */
const SCRIPTS = `
  Hangul ko, Greek el, Hebrew he, Thai th, Armenian hy, Georgian ka, Ethiopic am, Bengali bn,
  Gujarati gu, Khmer km, Kannada kn, Lao lo, Malayalam ml, Myanmar my, Sinhala si, Tamil ta, Telugu te`
const languagesOfScripts = SCRIPTS.split(',').map((entry) => {
  const [script, language] = entry.trim().split(' ')
  return { language, letters: new RegExp(`\\p{sc=${script}}`, 'gu') }
})
const KANA = /[\p{sc=Hiragana}\p{sc=Katakana}]/gu
const HAN = /\p{sc=Han}/gu
const WORDS_OF_LETTERS = /[^\P{L}\p{sc=Han}\p{sc=Hiragana}\p{scx=Katakana}]+/gu

/** Small words that hardly any text does without. */
const SMALL_WORDS: Record<string, string> = {
  en: 'the of and to in is that it for was with as on be by this are have you not from a i an at or but he his they we out will all has had my our their what when can',
  de: 'der die und in den von zu das mit sich des auf für ist im dem nicht ein eine es auch ich wir wie bei so nach aus einen einem wird sind war sie er zum zur noch oder aber nur am hat bis heute',
  fr: 'de la le et les des en un une du est que dans qui pour par sur au pas plus ce il je nous vous ai été était qu cette ces mais avec son sa ses ou où on elle sont vu',
  es: 'de la que el en y los se del las un por con una su para es al lo como más no este esta pero sin sobre muy fue son también hay me mi todo ya hoy cuando desde está vamos',
  it: 'di e il la che in un a per è una con non del sono della si le dei da nel gli anche ha i alla al nella delle questo questa ma come più ho cui o oggi dalla',
  pt: 'de a o que e do da em um para com não uma os no se na por mais as dos como foi ao à pelo pela ser está são também mas muito já seu sua você isso quando tem eu nova hoje sobre vamos',
  ca: 'de la i el que a en els un per es del les una amb al no són com més',
  nl: 'de van het een en in is dat op te zijn met voor niet aan er om ook als die wordt ik dit was maar bij ze we je hij naar uit over nog wat heeft worden kan deze',
  sv: 'och i att det som en på är av för med den till inte om ett har de jag från vi kan så men vid ska eller mot under nu där alla hon han',
  da: 'og i at det er en til af på som for med der den ikke de et har jeg fra var blev vi kan så men ved skal eller mod efter nu hvor alle hun han være meget lige blevet hvad ind mellem noget nogle os siden sig siger ud uden',
  nb: 'og i å det er en til av på som for med den ikke de et har jeg fra var at vi kan så men ble ved skal eller mot etter nå hvor alle hun han være mye samme blitt hva inn mellom noe noen oss siden seg sier ut uten',
  fi: 'ja on ei se että oli hän mutta ovat ole kun niin myös joka tai kuin ovat mitä',
  pl: 'i a w na z do się nie to że jest o jak za od po przez dla są ale oraz',
  cs: 'a se v na je že to s z do o i ve jsou pro by za jako ale které',
  sk: 'a sa v na je že to s z do o aj vo sú pre by za ako ale ktoré',
  hr: 'i u je se na da su za od a s iz koji kao to nije ili što',
  hu: 'a az és hogy nem is egy ez meg de van volt csak ha már mint',
  ro: 'de și în a la cu pe nu o că din este un mai care pentru sunt se',
  tr: 've bir bu da de için ile çok olarak daha olan ne gibi var kadar değil en',
  id: 'yang dan di ini untuk dengan dari itu pada tidak dalam akan adalah ke ada juga',
  vi: 'và của là có không được cho trong một những với người đã các này để',
  ru: 'и в не на что с по это как он а к из но у за то все от было',
  uk: 'і в не на що з та це як до у за й від але є про для він його',
  bg: 'и на да в се за от не е с по са че като това но ще до',
  sr: 'и у је да се на за су од са а не из који као то ће',
  ar: 'في من على أن إلى التي الذي هذا عن مع ما لا هذه كان هو بين',
  fa: 'و در به از که این را با است برای آن یک خود تا می ها های',
  ur: 'کے میں کی ہے اور سے کا کو اس نے ہیں کہ پر یہ ایک بھی',
  hi: 'के में है की और से का को हैं पर ने यह एक कि नहीं भी',
  mr: 'आणि आहे या हा ही ते होते आहेत व की तो मध्ये नाही',
}
const smallWords = new Map(
  Object.entries(SMALL_WORDS).map(([language, words]) => [language, new Set(words.split(' '))]),
)
const languagesByWord = new Map<string, string[]>()
for (const [language, words] of smallWords) {
  for (const word of words) {
    languagesByWord.set(word, [...(languagesByWord.get(word) ?? []), language])
  }
}

/** They tell apart what shares most of its small words with its neighbours. */
const OWN_LETTERS = { ru: /[ыэё]/, uk: /[іїє]/, tr: /[ığ]/ }
/** Of languages that have those, too, but no words here. */
const OTHER_LETTERS = /[əў\u0492-\u052f]/

/** Languages of two alphabets, and for what recognition takes them in the second. */
const TWINS = `
  sr hr, bs sr, cnr sr, sh sr, az tr, kk tr, ky tr, tk tr, tt tr, ug tr, uz tr, ku fa, mn tr, tg fa`
const twinsOfAlphabets = new Map(
  TWINS.split(',').map((entry) => entry.trim().split(' ') as [string, string]),
)

const LATIN = /\p{sc=Latin}/u
/** About a word each: some languages have no blanks between words. */
const OTHER_WORDS =
  /[\p{sc=Han}\p{sc=Hiragana}\p{scx=Katakana}]|[^\P{L}\p{sc=Latin}\p{sc=Han}\p{sc=Hiragana}\p{scx=Katakana}]{1,5}/gu
/** A translation beside its text has fewer. */
const OTHERS_FOR_SMALL_WORD = 6

const ENOUGH_LETTERS = 50_000
/** Of a short paragraph. */
const ENOUGH_WORDS = 8

const readWords = (text: string): string[] => text.toLowerCase().match(/[\p{L}\p{M}]+/gu) ?? []

/**
 * The first that is named, else the one that the text is written in; empty where that isn't clear. Some programs name
 * the language of their own menus, whatever somebody writes with them.
 */
export function findLanguage(text: string, ...named: (string | null | undefined)[]): string {
  const start = text.slice(0, ENOUGH_LETTERS)
  const language = named.map(readCode).find(Boolean)
  const written = recogniseLanguage(start)
  if (!language || maySeem(language, written)) {
    return language ?? written
  }
  return hasOtherLetters(start, language, written) || hasOtherWords(start, language, written)
    ? written
    : language
}

/** In its second alphabet. */
function maySeem(language: string, written: string): boolean {
  const twin = twinsOfAlphabets.get(toRoot(language))
  return twin !== undefined && (written === '' || written === twin)
}

const toRoot = (language: string): string => language.replace(/-.*/, '')

/** Names and code are in Latin letters everywhere, so each language must have more than those of the other. */
function hasOtherLetters(text: string, language: string, written: string): boolean {
  const words = readWords(text)
  const latin = words.filter((word) => LATIN.test(word)).length
  const others = text.match(OTHER_WORDS)?.length ?? 0
  if (new Intl.Locale(language).maximize().script !== 'Latn') {
    return latin > others && LATIN.test(SMALL_WORDS[written] ?? '')
  }
  const own = words.filter((word) => smallWords.get(toRoot(language))?.has(word)).length
  return others > latin && others > own * OTHERS_FOR_SMALL_WORD
}

/** Only what one of the two languages has and the other has not tells them apart. */
function hasOtherWords(text: string, named: string, written: string): boolean {
  const [ofNamed, ofWritten] = [toRoot(named), written].map((it) => smallWords.get(it))
  if (!ofNamed || !ofWritten) {
    return false
  }
  const words = readWords(text)
  const own = words.filter((it) => ofWritten.has(it) && !ofNamed.has(it))
  const others = words.filter((it) => ofNamed.has(it) && !ofWritten.has(it))
  // A name may look like one such word, and stand there a hundred times.
  const variety = new Set(own).size
  return (
    own.length >= ENOUGH_WORDS &&
    variety > Math.max(ENOUGH_WORDS / 2, new Set(others).size) &&
    own.length > others.length * 5
  )
}

/** As the voices know it: "ger", "DE" and "de_DE" are all German. */
function readCode(name: string | null | undefined): string | undefined {
  try {
    const [code = ''] = Intl.getCanonicalLocales(name?.trim().replaceAll('_', '-'))
    return /^(?!und|mul|zxx)[a-z]{2,3}\b/.test(code)
      ? code.replace(/^no\b/, 'nb').slice(0, 30)
      : undefined
  } catch {
    return undefined
  }
}

function recogniseLanguage(text: string): string {
  const count = (letters: RegExp) => text.match(letters)?.length ?? 0
  const kana = count(KANA)
  const han = count(HAN)
  // Each says about as much as a word, and technical texts are full of names and code.
  if (kana + han > count(WORDS_OF_LETTERS)) {
    return kana > han / 20 ? 'ja' : 'zh'
  }
  const third = count(/\p{L}/gu) / 3
  const script = languagesOfScripts.find(({ letters }) => count(letters) > third)
  return script?.language ?? recogniseWords(readWords(text))
}

/** A word that several languages have is shared out among them. */
function recogniseWords(words: string[]): string {
  const count = (letters: RegExp) => words.filter((word) => letters.test(word)).length
  const few = words.length / 12
  if (count(OTHER_LETTERS) > few) {
    return ''
  }
  const votes = new Map(
    Object.entries(OWN_LETTERS).map(([language, letters]) => [language, count(letters)]),
  )
  for (const word of words) {
    const languages = languagesByWord.get(word) ?? []
    for (const language of languages) {
      votes.set(language, (votes.get(language) ?? 0) + 1 / languages.length)
    }
  }
  const [[language, most] = ['', 0], [, second] = ['', 0]] = [...votes].sort(
    ([, a], [, b]) => b - a,
  )
  return most >= 2 && most > few && most > second * 1.3 ? language : ''
}
