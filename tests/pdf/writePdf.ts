import { createHash } from 'node:crypto'

export interface PageSource {
  /** Drawing commands; "/F" is Helvetica. */
  content: string
  /** Further entries of the page's record, of its fonts, and a picture that is drawn as "/P". */
  entries?: string
  fonts?: string
  picture?: { entries: string; bytes: Buffer }
  /** In place of a picture: the program that gives the colours of "/S", from 0 to 1 each way. */
  shade?: string
}

export const writeLines = (lines: string[]): string =>
  `BT /F 18 Tf 24 TL 60 700 Td ${lines.map((line) => `(${line}) Tj T*`).join(' ')} ET`

/** A line as most programs draw it: the words stand beside each other from the left, in any script. */
export function drawWords(words: string[]): PageSource {
  const letters = [...new Set(words.join(''))]
  const toHex = (value: number, length: number) => value.toString(16).padStart(length, '0')
  const names = letters.map((letter) => `/uni${toHex(letter.charCodeAt(0), 4).toUpperCase()}`)
  const encode = (word: string) => [...word].map((it) => toHex(letters.indexOf(it) + 1, 2)).join('')
  return {
    content: `BT /W 18 Tf 60 700 Td ${words.map((word) => `<${encode(word)}> Tj 80 0 Td`).join(' ')} ET`,
    fonts:
      `/W<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</Differences[1${names.join('')}]>>` +
      `/FirstChar 1/LastChar ${letters.length}/Widths[${letters.map(() => 600).join(' ')}]>>`,
  }
}

const stream = (entries: string, bytes: Buffer) =>
  `<<${entries}/Length ${bytes.length}>>stream\n${bytes.toString('latin1')}\nendstream`

function writeDrawn({ shade, picture }: Pick<PageSource, 'shade' | 'picture'>): string {
  if (shade) {
    return stream('/FunctionType 4/Domain[0 1 0 1]/Range[0 1 0 1 0 1]', Buffer.from(shade))
  }
  return picture ? stream(`/Subtype/Image${picture.entries}`, picture.bytes) : 'null'
}

/** An A4 file. The records of its pages lie together, or each beside its content. */
export function writePdf(
  pages: PageSource[],
  { catalog = '', trailer = '', isScattered = false } = {},
): Buffer {
  const numberOf = (page: number) => 3 + page * 3
  const objects = [
    `<</Type/Catalog/Pages 2 0 R${catalog}>>`,
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, page) => `${numberOf(page)} 0 R`).join(' ')}]>>`,
    ...pages.flatMap(({ content, entries = '', fonts = '', ...drawn }, page) => [
      `<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents ${numberOf(page) + 1} 0 R${entries}` +
        `/Resources<</Font<</F ${numberOf(pages.length)} 0 R${fonts}>>` +
        `/XObject<</P ${numberOf(page) + 2} 0 R>>` +
        `/Shading<</S<</ShadingType 1/ColorSpace/DeviceRGB/Function ${numberOf(page) + 2} 0 R>>>>>>>>`,
      stream('', Buffer.from(content, 'latin1')),
      writeDrawn(drawn),
    ]),
    '<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>',
  ]
  const isRecord = (index: number) => Number(isScattered || index < 2 || index % 3 === 2)
  const order = objects.map((_, index) => index).sort((a, b) => isRecord(b) - isRecord(a))
  let file = '%PDF-1.7\n'
  const places: string[] = []
  for (const index of order) {
    places[index] = `${String(file.length).padStart(10, '0')} 00000 n \n`
    file += `${index + 1} 0 obj\n${objects[index]}\nendobj\n`
  }
  const size = objects.length + 1
  file += `xref\n0 ${size}\n0000000000 65535 f \n${places.join('')}trailer\n<</Size ${size}/Root 1 0 R${trailer}>>\nstartxref\n${file.length}\n%%EOF\n`
  return Buffer.from(file, 'latin1')
}

const PADDING = Buffer.from(
  '28bf4e5e4e758a4164004e56fffa01082e2e00b6d0683e802f0ca9fe6453697a',
  'hex',
)

/** One empty page behind the format's oldest lock, which is short to write. */
export function writeLockedPdf(password: string): Buffer {
  const [owner, id] = [Buffer.alloc(32, 1), Buffer.alloc(16, 2)]
  const padded = Buffer.concat([Buffer.from(password), PADDING]).subarray(0, 32)
  const allRights = Buffer.alloc(4, 0xff)
  const key = createHash('md5')
    .update(Buffer.concat([padded, owner, allRights, id]))
    .digest()
  const [o, u, i] = [owner, rc4(key.subarray(0, 5), PADDING), id].map((it) => it.toString('hex'))
  return writePdf([{ content: '' }], {
    trailer: `/ID[<${i}><${i}>]/Encrypt<</Filter/Standard/V 1/R 2/P -1/O<${o}>/U<${u}>>>`,
  })
}

function rc4(key: Buffer, bytes: Buffer): Buffer {
  const state = Array.from({ length: 256 }, (_, index) => index)
  let other = 0
  const mix = (index: number, more: number) => {
    other = (other + state[index]! + more) % 256
    ;[state[index], state[other]] = [state[other]!, state[index]!]
    return state[(state[index]! + state[other]!) % 256]!
  }
  for (let index = 0; index < 256; index++) mix(index, key[index % key.length]!)
  other = 0
  return Buffer.from(bytes.map((byte, index) => byte ^ mix(index + 1, 0)))
}
