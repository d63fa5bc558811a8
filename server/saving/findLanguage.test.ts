/*
 * Checks which language code `findLanguage` gives for a text, and how far it believes the names
 * that a page gives its language. The first table passes the text alone, the second holds one
 * English sentence fixed and varies the names, and the third sets a text against a single name
 * that may be wrong. An empty result means that the language is not known.
 */
import { expect, test } from 'vitest'
import { findLanguage } from './findLanguage'

// The expected code stands first. Danish and Norwegian are told apart in sentences that differ in
// little more than "af" and "av" or "siger" and "sier". Signs of Japanese count for more than
// Latin letters: 14 of them beside 40 letters of code still make "ja", while four Chinese ones in
// an English sentence leave it "en". Mongolian, Latin and a bare name with a file name give an
// empty code, not the nearest guess.
test.each([
  ['en', 'The new release is out.'],
  ['de', 'Heute gibt es in der Mensa wieder Suppe und Brot.'],
  ['fr', 'Tous les navires sont rentrés au port, mais la mer est encore agitée.'],
  ['es', 'Hoy vamos a hablar de la nueva versión del programa.'],
  ['pt', 'Todos os seres humanos nascem livres e iguais em dignidade e em direitos.'],
  ['nl', 'Het schip is weer in de haven, maar de zee was nog niet rustig.'],
  ['da', 'Det er et af de forslag, som partierne skal tale om i dag, efter pres fra byerne.'],
  ['nb', 'Det er et av forslagene som partiene skal snakke om nå, etter press fra byene.'],
  [
    'nb',
    'Statsministeren sier at han ikke vil svare på spørsmålet før valget. Det skriver avisen onsdag.',
  ],
  [
    'da',
    'Statsministeren siger, at hun ikke vil svare på spørgsmålet før valget. Det skriver avisen onsdag.',
  ],
  ['ru', 'Это был первый корабль, и он не вернулся из плавания, как все ждали.'],
  ['ru', 'Воды берут вдвое больше, масло кладут перед подачей. Некоторые хозяйки добавляют лук.'],
  ['tr', 'Dün akşam uzun uzun konuştuk. Tren sabah yedide kalkıyor, biletleri aldım.'],
  ['uk', 'Це був перший корабель, і він не повернувся до порту, як усі чекали.'],
  ['ja', 'iPhone と Android の両方で、すべての機能が使えます。'],
  ['zh', '人人生而自由,在尊严和权利上一律平等。'],
  ['ja', 'サーバーは await startServer(configuration, environment) を呼ぶと起動します。'],
  ['zh', '运行 npm install typescript 之后,用 readConfiguration(environment) 读取设置。'],
  ['en', 'The word for the sea is 大海, and that for a harbour is 港口.'],
  ['ko', '모든 인간은 태어날 때부터 자유롭다.'],
  ['uk', 'Потяг відходить о сьомій ранку, квитки вже куплені.'],
  ['', 'Үзэсгэлэн гуравдугаар сарын эцэс хүртэл үргэлжилнэ.'],
  ['', 'Berlin Hauptbahnhof, IMG_2041.jpg'],
  ['', 'Omnes homines liberi aequique dignitate atque iuribus nascuntur.'],
])('"%s" is the language of "%s"', (language, text) => {
  expect(findLanguage(text)).toBe(language)
})

// The first name that can be used wins: an empty one is passed over, and "de_de" becomes "de-DE"
// before "fr" is looked at. Old or longer codes are changed, "ger" to "de" and "no" to "nb". Where
// no name is of use, as in the last row, the text decides.
test.each([
  ['de-DE', ['', 'de_de', 'fr']],
  ['de', ['ger']],
  ['nb', ['no']],
  ['en', ['und', 'x-default', 'German', '*', null]],
])('the voices know "%s" by that name where a text says %j', (language, named) => {
  // The sentence is English, yet a usable name prevails over it, as one short sentence is too
  // little against a name in the same script.
  expect(findLanguage('This is one of the texts that are here.', ...named)).toBe(language)
})

/**
 * With its 28 words it is long enough to prevail over "en-US". The name "es-MX" keeps its region,
 * "gl" is left as it is, and with an English sentence behind it a page named "en" stays so.
 */
const SPANISH =
  'El hombre vive en una casa con su gato. Por la mañana va al mercado y compra pan para los niños. No tiene mucho dinero, pero es feliz.'

// Another script refutes a name even in a short text: seven Chinese characters are enough against
// "de". A name is kept where the text says little against it, as with an empty text, names of
// places or repeated bits of code, and where a language is written in two scripts, as Serbian is.
// That doesn't protect every text so named: an English sentence under "sr" is "en", and a Russian
// one under "uz" is "ru".
test.each([
  ['ar', 'كان هذا أول قارب من هذه المدينة، ولا أحد يعرف من أين جاء.', 'en-US'],
  ['zh', '人人生而自由。', 'de'],
  ['sr', 'То је био први брод.', 'sr'],
  ['es', SPANISH, 'en-US'],
  ['es-MX', SPANISH, 'es-MX'],
  [
    'pl',
    'Dziewczynka śmieje się, bo kapelusz leży w łódce. W nocy świecą gwiazdy, a my pijemy herbatę i słuchamy ciszy. Rano jemy chleb z miodem i jedziemy do miasta pociągiem o ósmej. Pies jest na brzegu, ale nie szczeka.',
    'en',
  ],
  ['gl', SPANISH, 'gl'],
  [
    'en',
    `${SPANISH} This is the story of a man who is in the house, and it was not for you.`,
    'en',
  ],
  ['tr', `Bu modül sunucu için ve vekil için. ${'mod for, mod i, mod at, '.repeat(9)}`, 'tr'],
  ['de', 'Juan de la Cruz, San Juan de los Lagos, Santa María del Mar', 'de'],
  [
    'sr',
    'To je bio prvi brod i nije se vratio, a svi su čekali da se on vrati u luku. Oni koji su bili na njemu nisu ništa rekli.',
    'sr',
  ],
  ['en', '', 'en'],
  ['ja', 'サーバーは await startServer(configuration, environment) を呼ぶと起動します。', 'en'],
  ['zh', '运行 npm install typescript 之后,用 readConfiguration(environment) 读取设置。', 'en-US'],
  [
    'en',
    'The tide comes at noon. 正午に潮が満ちます。 The boats are on the sea. 船は海にあります。',
    'en',
  ],
  ['en', 'The word for the sea is 大海, and that for a harbour is 港口.', 'zh-CN'],
  ['en', 'The boats are back in the harbour.', 'ja'],
  ['en', 'The boats are back in the harbour.', 'ko-KR'],
  ['ja', '東京都港区 Tokyo Tower, Roppongi Hills', 'ja'],
  ['ja', 'Berlin Hauptbahnhof, IMG_2041.jpg', 'ja'],
  ['ko', 'React 에서 useEffect 를 쓰면 component 가 render 된 뒤에 실행됩니다.', 'ko'],
  ['ru', 'Metallica, Iron Maiden и Black Sabbath выступят в Москве.', 'ru'],
  ['uz', 'Барча одамлар эркин, қадр-қиммат ва ҳуқуқларда тенг бўлиб туғиладилар.', 'uz'],
  ['sr', 'Brod se vratio u luku i svi su bili na obali.', 'sr'],
  ['bs', 'То је био први брод и није се вратио, а сви су чекали да се он врати.', 'bs'],
  ['en', 'The boats are back in the harbour, and all of the men are at home.', 'sr'],
  ['ru', 'Это был первый корабль, и он не вернулся из плавания, как все ждали.', 'uz'],
  [
    'kk',
    'Barlyq adamdar tumysynan azat jáne qadir-qasieti men quqyqtary teń bolyp dúniege keledi. Bul da bir sóz.',
    'kk',
  ],
])('"%s" is the language of "%s", which calls itself "%s"', (language, text, named) => {
  // Some texts stand in the first table as well. "Berlin Hauptbahnhof, IMG_2041.jpg" has no
  // language there and takes "ja" from its name here, while the Japanese sentence with code is
  // "ja" both times, even when named "en".
  expect(findLanguage(text, named)).toBe(language)
})
