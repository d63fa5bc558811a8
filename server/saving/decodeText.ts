import { isUtf8 } from 'node:buffer'

/** A byte-order mark, or else a "<" that takes two bytes, holds over whatever is declared. */
const ENCODING_BY_FIRST_BYTES: Record<string, string> = {
  efbb: 'utf-8',
  fffe: 'utf-16le',
  '3c00': 'utf-16le',
  feff: 'utf-16be',
  '003c': 'utf-16be',
}

/** Web pages and feeds name their encoding in the answer's head or in their own text. */
export function decodeText(bytes: Buffer, charset?: string): string {
  const marked = ENCODING_BY_FIRST_BYTES[bytes.toString('hex', 0, 2)]
  const decoder = new TextDecoder(marked ?? findEncoding(bytes, charset))
  // In one go, Node reads windows-1252 as Latin-1, and its quotation marks and dashes are lost.
  return decoder.decode(bytes, { stream: true }) + decoder.decode()
}

function findEncoding(bytes: Buffer, charset: string | undefined): string {
  const isInUtf8 = isUtf8(bytes) || isMostlyUtf8(bytes)
  // Programs write "UTF-8" and "UTF-16" over texts that are neither, and servers Latin-1 over all that they send.
  const isTelling = (name: string) =>
    name !== 'utf-8' &&
    name !== 'windows-1252' &&
    (!name.startsWith('utf-16') || bytes.subarray(0, 2048).includes(0))
  // What is sent as another encoding than its own may still name that itself.
  const ownName = charset && isInUtf8 ? undefined : findDeclared(bytes.toString('latin1'))
  const telling = [charset, ownName].map(toKnownName).find((name) => name && isTelling(name))
  return telling ?? (isInUtf8 ? 'utf-8' : guessEncoding(bytes))
}

const CHINESE =
  '的一是不了在人有我他她这這中大来來上个個国國到说說们們为為子和你地出要以时時就用可也会會，。、'
const JAPANESE = 'のにはをたがでてとしいるなかれもら、。ーンスルト'
const RUSSIAN = 'оеаин'
/** The most frequent letters of what was written in each before there was UTF-8. */
const FREQUENT_LETTERS = {
  gb18030: CHINESE,
  big5: CHINESE,
  shift_jis: JAPANESE,
  'euc-jp': JAPANESE,
  'euc-kr': '이다는에의을가고하지은를도로한기서어자사나리',
  'windows-1251': RUSSIAN,
  'koi8-r': RUSSIAN,
  'windows-1253': 'ατιυοηάέήί',
  'windows-1255': 'יוהלרתש',
  'windows-1256': 'اليونمر',
}

/**
 * Where windows-1252 has other letters or marks, and signs of a word that has them: read as windows-1252, it would look
 * like no Western one. The groups of letters are frequent in the languages that are written so, and hardly occur in
 * Western texts that are read in their encoding.
 */
const SIMILAR_ENCODINGS = [
  {
    encoding: 'windows-1250',
    letters: 'ăąćčďđęěĺľłńňőŕřśşťţůűźż',
    signs: [
      // Marks like "³" within a word.
      '\\p{L}[ąłľşťźż]\\p{L}',
      // Portuguese has "õ" only before "e", and Estonian has no acute accents.
      '\\p{L}{2}[dlrtvz]ő(?!\\p{L})|ő(?!e)\\p{L}*[áéíóú]|[áéíóú]\\p{L}*ő(?!e)',
      'ače|ăr|ăt|ăţ|cję|čas|čen|čit|čov|dně|důs|eč|ěk|ěl|ěm|ěn|ěž|ićk|ičk|ięd|juč|lač|lně|moč|ńst|oče|oči|odů',
      'őbb|pře|při|řá|řej|ří|şi|šč|tęp|ţă|ţie|ući|úč|věd|vů',
    ],
  },
  {
    encoding: 'windows-1254',
    letters: 'ğış',
    // Icelandic has "þ" only where a syllable begins.
    signs: ['\\p{L}ş(?![aeiouyáéíóúıæörjv])', 'yı|çı'],
  },
].map(({ encoding, letters, signs }) => ({
  encoding,
  word: new RegExp(`(?<!\\p{L})\\p{L}{0,30}[${letters}]\\p{L}{0,30}`, 'giu'),
  sign: new RegExp(signs.join('|'), 'iu'),
}))

const ENOUGH_BYTES = 10_000

/** The one in which such letters stand together, and not among those of ASCII, as accented ones do. */
function guessEncoding(bytes: Buffer): string {
  // Of what is in ASCII, only the first byte may belong to a letter.
  const others = bytes.toString('latin1').replace(/([\0-\x7f])[\0-\x7f]+/g, '$1 ')
  const sample = Buffer.from(others.slice(0, ENOUGH_BYTES), 'latin1')
  const isLatin = isInLatinLetters(bytes)
  const shares = Object.entries(FREQUENT_LETTERS)
    // These have one byte for a letter, as Latin ones do.
    .filter(([encoding]) => !(isLatin && /^(windows|koi8)/.test(encoding)))
    .map(([encoding, letters]) => {
      const text = new TextDecoder(encoding).decode(sample)
      const count = (pattern: string) => text.match(new RegExp(pattern, 'gu'))?.length ?? 0
      const found = count(`[${letters}](?<=[^\\P{L}A-Za-z].)`) - count('[^\\P{L}A-Za-z][A-Za-z]')
      return { encoding, share: found / count('[^\\0-\\x7f]') }
    })
  const likeliest = shares.reduce((best, it) => (it.share > best.share ? it : best))
  return likeliest.share > 1 / 12 ? likeliest.encoding : guessLatinEncoding(bytes)
}

/** Its words mix accented letters with those of ASCII. Other alphabets have words of three letters without any. */
function isInLatinLetters(bytes: Buffer): boolean {
  const groups = bytes.toString('latin1').match(/[a-z]?[\xc0-\xff]+[a-z]?/gi) ?? []
  const mixed = groups.filter((group) => /[a-z]/i.test(group))
  const others = groups.filter((group) => /^[\xc0-\xff]{3,}$/.test(group))
  return mixed.length >= others.length
}

/**
 * Only old Macs ended lines so, and spreadsheets still write lists for them. Most of their accented letters have bytes
 * that are signs in windows-1252, which may end its lines so, too. The four left out are quotation marks there.
 */
function isFromOldMac(text: string): boolean {
  const count = (pattern: RegExp) => text.match(pattern)?.length ?? 0
  const letters = count(/[\x80-\x90\x95-\x9f](?=[a-z])|(?<=[a-z])[\x87-\x90\x95-\x9f]/gi)
  return count(/\r(?!\n)/g) > count(/\n/g) && letters >= count(/[\xdf-\xff]/g)
}

function guessLatinEncoding(bytes: Buffer): string {
  if (isFromOldMac(bytes.toString('latin1'))) {
    return 'macintosh'
  }
  const found = SIMILAR_ENCODINGS.find(({ encoding, word, sign }) => {
    const words = new TextDecoder(encoding).decode(bytes).match(word) ?? []
    return words.filter((it) => sign.test(it)).length > words.length / 12
  })
  return found?.encoding ?? 'windows-1252'
}

/** Scripts and style sheets of a page have encodings of their own, and a comment may hold an older one. */
function findDeclared(text: string): string | undefined {
  const [start = '', ...others] = text.split('<!--')
  const shown = [start, ...others.map((part) => part.slice(part.indexOf('-->') + 1))].join('')
  return /<(?:meta\s[^<>]*?charset|\?xml\s[^<>]*?encoding)\s*=[\s"']*([\w-]+)/i.exec(shown)?.[1]
}

/** Cut and joined texts have broken letters among the whole ones; of another encoding, hardly one is whole. */
function isMostlyUtf8(bytes: Buffer): boolean {
  const letters = new TextDecoder().decode(bytes).match(/[^\0-\x7f]/g) ?? []
  return letters.filter((letter) => letter === '\ufffd').length < letters.length / 2
}

function toKnownName(name = ''): string | undefined {
  try {
    return new TextDecoder(name).encoding
  } catch {
    return undefined
  }
}
