import { setImmediate } from 'node:timers/promises'

/**
 * A text may be as long as a book. Even to copy it in one go would hold up the server's other
 * answers, so it is read, written and sent in pieces.
 */

export type JsonPieces = (string | Uint8Array)[]

const PIECE_LENGTH = 250_000

/** To cut a text that was put together from pieces would first copy it whole. */
const knownPieces = new WeakMap<object, string[]>()

/** The record with its HTML, which is given in UTF-8. */
export async function addHtmlInSteps<T extends object>(
  record: T,
  bytes: Uint8Array,
): Promise<T & { html: string }> {
  const decoder = new TextDecoder()
  const pieces: string[] = []
  for (let start = 0; start < bytes.length; start += PIECE_LENGTH) {
    await setImmediate()
    pieces.push(decoder.decode(bytes.subarray(start, start + PIECE_LENGTH), { stream: true }))
  }
  const whole = { ...record, html: pieces.reduce((html, piece) => html + piece, '') }
  knownPieces.set(whole, pieces)
  return whole
}

/** The last piece is the closing brace. */
export async function writeJsonInSteps<Name extends string>(
  record: Record<Name, string>,
  nameOfText: Name,
  pieces: Iterable<string> = knownPieces.get(record) ?? cut(record[nameOfText]),
): Promise<JsonPieces> {
  const { [nameOfText]: _text, ...rest } = record
  const json: JsonPieces = [JSON.stringify({ ...rest, [nameOfText]: '' }).slice(0, -'"}'.length)]
  for (const piece of pieces) {
    await setImmediate()
    json.push(Buffer.from(JSON.stringify(piece)).subarray(1, -1))
  }
  return [...json, '"', '}']
}

export function* toBase64Pieces(bytes: Buffer): Iterable<string> {
  const length = PIECE_LENGTH * 3
  for (let start = 0; start < bytes.length; start += length) {
    yield bytes.toString('base64', start, start + length)
  }
}

const cut = (text: string): string[] =>
  Array.from({ length: Math.ceil(text.length / PIECE_LENGTH) }, (_, index) =>
    text.slice(index * PIECE_LENGTH, (index + 1) * PIECE_LENGTH),
  )

export const writeList = (items: JsonPieces[]): JsonPieces => [
  '[',
  ...items.flatMap((item, index) => (index > 0 ? [',', ...item] : item)),
  ']',
]

/** Strings that follow each other become one block. */
export function toBlocks(pieces: JsonPieces): Uint8Array[] {
  const blocks: Uint8Array[] = []
  let text = ''
  for (const piece of pieces) {
    if (typeof piece === 'string') {
      text += piece
    } else {
      blocks.push(Buffer.from(text), piece)
      text = ''
    }
  }
  return [...blocks, Buffer.from(text)].filter(({ length }) => length > 0)
}

export const lengthOf = (pieces: JsonPieces): number =>
  pieces.reduce((sum, { length }) => sum + length, 0)
