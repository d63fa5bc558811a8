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
  return telling ?? (isInUtf8 ? 'utf-8' : 'windows-1252')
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
