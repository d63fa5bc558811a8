import { isUtf8 } from 'node:buffer'

/** A byte-order mark, or else a "<" that takes two bytes, holds over whatever is declared. */
const ENCODING_BY_FIRST_BYTES: Record<string, string> = {
  efbb: 'utf-8',
  fffe: 'utf-16le',
  '3c00': 'utf-16le',
  feff: 'utf-16be',
  '003c': 'utf-16be',
}

/** Web pages and feeds name their encoding in the answer's head or in their own first lines. */
export function decodeText(bytes: Buffer, charset?: string): string {
  const named =
    ENCODING_BY_FIRST_BYTES[bytes.toString('hex', 0, 2)] ??
    charset ??
    bytes
      .toString('latin1', 0, 2048)
      .match(/(?:charset|encoding)\s*=\s*["']?([\w-]+)/i)
      ?.at(1) ??
    (isUtf8(bytes) || /[\xc2-\xef][\x80-\xbf]/.test(bytes.toString('latin1'))
      ? 'utf-8'
      : 'windows-1252')
  try {
    return new TextDecoder(named).decode(bytes)
  } catch {
    // An unknown name: nearly everything is UTF-8.
    return bytes.toString('utf8')
  }
}
