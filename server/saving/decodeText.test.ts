/*
 * Checks which encoding decodeText settles on, from declared names down to guesses by frequent
 * letters. Most bytes are written as strings with one character for each byte, which Buffer.from
 * keeps unchanged under 'latin1'. Where no charset is passed, the bytes alone must tell.
 */
import { expect, test } from 'vitest'
import { decodeText } from './decodeText'

// None of these names decides. TextDecoder takes iso-8859-1 for windows-1252, which counts as no
// hint, "utf-16" is dropped as the bytes hold no zero, and an unknown name makes TextDecoder
// throw.
test.each([
  ['iso-8859-1', '\x93caf\xe9\x94'],
  ['utf-8', '\x93caf\xe9 \x94'],
  ['utf-16', '\xe2\x80\x9ccaf\xc3\xa9\xe2\x80\x9d'],
  ['nonsense', '\x93caf\xe9 \x94'],
])('a text that says it is in %s keeps its accents and quotation marks', (name, bytes) => {
  expect(decodeText(Buffer.from(`<meta charset="${name}">${bytes}`, 'latin1'))).toMatch(/“café ?”$/)
})

// In the last row, the cut letter at the end becomes one replacement sign among three letters
// beyond ASCII. That is less than half, so the text still passes as UTF-8.
test.each([
  ['in windows-1252', 'Apr\xe8s le th\xe9\x85 \xab\xa0\xc9\xa0\xbb', 'Après le thé… «\xa0É\xa0»'],
  [
    'in GB18030',
    '\xbb\xb0\xcb\xb5\xcc\xec\xcf\xc2\xb4\xf3\xca\xc6\xa3\xac\xb7\xd6\xbe\xc3\xb1\xd8\xba\xcf\xa3\xac\xba\xcf\xbe\xc3\xb1\xd8\xb7\xd6\xa1\xa3',
    '话说天下大势，分久必合，合久必分。',
  ],
  [
    'in Shift JIS',
    '\x8e\x84\x82\xcd\x82\xbb\x82\xcc\x90l\x82\xf0\x8f\xed\x82\xc9\x90\xe6\x90\xb6\x82\xc6\x8c\xc4\x82\xf1\x82\xc5\x82\xa2\x82\xbd\x81B',
    '私はその人を常に先生と呼んでいた。',
  ],
  [
    'in windows-1251',
    '\xce\xf2\xea\xf0\xfb\xeb\xe0\xf1\xfc \xe2\xfb\xf1\xf2\xe0\xe2\xea\xe0 \xf1\xf2\xe0\xf0\xfb\xf5 \xea\xe0\xf0\xf2.',
    'Открылась выставка старых карт.',
  ],
  ['in windows-1252, in Spanish', 'La compa\xf1\xeda de Le\xf3n', 'La compañía de León'],
  ['in UTF-8 with a broken letter', 'Apr\xc3\xa8s le th\xc3\xa9\xe2\x80', 'Après le thé�'],
])('a text that names no encoding is read as one %s', (_, bytes, text) => {
  expect(decodeText(Buffer.from(bytes, 'latin1'))).toBe(text)
})

const inGb = '\xd6\xd0\xce\xc4\xb5\xc4\xcd\xf8\xd2\xb3'
/**
 * One character for each byte again, so that it can stand in the same templates as inGb.
 */
const inUtf8 = Buffer.from('中文的网页').toString('latin1')

// Only a meta tag or an XML declaration outside comments may name the encoding, however far down
// it stands. With the script's charset ignored, the valid UTF-8 decides.
test.each([
  ['behind a script of another', `<script charset="utf-8"></script><meta charset="gb2312">${inGb}`],
  ['late', `<style>${' '.repeat(5000)}</style><meta content="text/html; charset=gb2312">${inGb}`],
  ['behind an older one in a comment', `<!-- <meta charset="big5"> --><meta charset=gbk>${inGb}`],
  ['nowhere but for a script', `<script charset="gbk"></script>${inUtf8}`],
  ['in the declaration', `<?xml version="1.0" encoding='gb18030'?><p>${inGb}`],
])('a page that names its encoding %s is read in its own', (_, bytes) => {
  expect(decodeText(Buffer.from(bytes, 'latin1'))).toMatch(/中文的网页$/)
})

test.each(['us-ascii', 'iso-8859-1'])('UTF-8 that is sent as %s is read as UTF-8', (charset) => {
  expect(decodeText(Buffer.from('中文 café'), charset)).toBe('中文 café')
})

// Neither charset is believed, and these bytes are no valid UTF-8, so the feed's own declaration
// is looked up and holds.
test.each(['utf-8', 'iso-8859-1'])(
  'a feed in windows-1251 that is sent as %s is read',
  (charset) => {
    const feed = '<?xml version="1.0" encoding="windows-1251"?><rss>\xcc\xee\xf0\xe5'
    expect(decodeText(Buffer.from(feed, 'latin1'), charset)).toMatch(/Море$/)
  },
)

// Valid UTF-8 together with a charset keeps the declaration from being read at all. Without the
// charset, windows-1251 would win here.
test('UTF-8 that is sent as such is read so, whatever an older declaration says', () => {
  expect(decodeText(Buffer.from('<meta charset="windows-1251">Море'), 'utf-8')).toMatch(/Море$/)
})

/**
 * Used title by title, row by row and all at once, because the guess depends on the share of
 * telling words, which shifts with the length of a list.
 */
const WESTERN_TITLES = [
  ['Après le thé, où aller ?', 'Un monde créé à la main', 'Le cœur, la mère et le goût des pêches'],
  ['¿Y ahora qué? El niño y la cigüeña', 'El 1º de mayo en León', 'Más allá del corazón'],
  ['Corações e limões: as estações', 'João põe a mesa', 'O avô e a avó não estão'],
  ['Perché la città è così', 'Più virtù, meno caffè', 'Lunedì si farà'],
  ['Rødgrød med fløde på Ærø', 'Søen, øen og åen', 'Næste år på højskole'],
  ['Hyvää päivää', 'Yötön yö ja sää', 'Älä jää tänne'],
  ['Õhtusöök köögis', 'Jäääär ja öö', 'Võõras mõte, kõik sõbrad'],
  ['Þá var það búið', 'Ævintýri þjóðarinnar á Íslandi', 'Lýðveldið og sýslumaðurinn'],
  ['Größe in Köln', 'Smörgåsbord på ön', 'L’època dels àvis'],
  ['Søren, Zoë & François in São Tomé', 'Võ Nguyên Giáp', 'Curriculum vitæ of Žižek, 30 m³'],
]

// In "Žluťoučký kůň", the "ť" between two letters marks one of two words, well above the twelfth
// that is needed.
test.each([
  // The least that tells.
  ['windows-1250', ['Žluťoučký kůň']],
  ['windows-1250', ['Příběh o ztraceném městě', 'Jak se učí děti číst', 'Nejlepší knihy roku']],
  [
    'windows-1250',
    ['Jak ugotować żurek na święta', 'Łódź i okolice', 'Książki, które zmieniły świat'],
  ],
  [
    'windows-1250',
    ['A legjobb könyvek az idén', 'Miért fontos az időjárás?', 'Gyönyörű őszi képek'],
  ],
  ['windows-1251', ['Лучшие книги года', 'Живая вода и мёртвая', 'Як навчити дітей читати']],
  [
    'windows-1253',
    ['Τα καλύτερα βιβλία της χρονιάς', 'Συνταγές για το Πάσχα', 'Ιστορίες από τη θάλασσα'],
  ],
  ['windows-1254', ['Yazın okunacak beş kitap', 'Güneş ve barış', 'Kış için sıcak çorbalar']],
  ['windows-1255', ['הספרים הטובים של השנה', 'מתכונים לחג', 'איך לומדים לקרוא']],
  [
    'windows-1256',
    ['أفضل الكتب لهذا العام', 'وصفات من المطبخ العربي', 'كيف يتعلم الأطفال القراءة'],
  ],
  ...WESTERN_TITLES.flat().map((title): [string, string[]] => ['windows-1252', [title]]),
  ...WESTERN_TITLES.map((titles): [string, string[]] => ['windows-1252', titles]),
  ['windows-1252', WESTERN_TITLES.flat()],
])('a list in %s keeps its letters: %s', (encoding, titles) => {
  const letters = new TextDecoder(encoding)
  // Turns the decoder's table around, as Buffer can't write these encodings. A letter that the
  // encoding lacks would become byte 0 and fail the comparison.
  const byteOf = new Map(
    Array.from({ length: 256 }, (_, byte) => [
      letters.decode(Uint8Array.of(byte), { stream: true }),
      byte,
    ]),
  )
  const text = ['title;url', ...titles.map((title) => `${title};https://a.example/`)].join('\n')
  expect(decodeText(Buffer.from(Array.from(text, (letter) => byteOf.get(letter)!)))).toBe(text)
})

test.each([
  ['of an old Mac', 'Z\x9frich, "zwei\nZeilen"', 'Zürich'],
  [
    'of an old Mac, with quotation marks',
    '\xd2Le ch\x89teau\xd3 n\xd5est plus l\x88',
    '“Le château” n’est plus là',
  ],
  ['in windows-1252', 'Le ch\xe2teau de l\x92\xe9t\xe9', 'Le château de l’été'],
  [
    'in Shift JIS',
    '\x8e\x84\x82\xcd\x82\xbb\x82\xcc\x90l\x82\xf0\x8f\xed\x82\xc9\x90\xe6\x90\xb6\x82\xc6',
    '私はその人を常に先生と',
  ],
])('a list with the lines of old Macs keeps its letters: one %s', (_, bytes, text) => {
  // Two bare \r outnumber the single \n within the quoted title of the first row, so its lines
  // count as a Mac's. The row in windows-1252 has such lines too, but three bytes from \xdf up and
  // no Mac letters, which rules the Mac out.
  const list = Buffer.from(`title;url\r${bytes};https://a.example/\r`, 'latin1')
  expect(decodeText(list, 'iso-8859-1')).toContain(text)
})
