import { gate } from '#/pdf-frame/gate'
import type { MethodsForPdf } from '#/pdf-frame/messages'
import { base64ToBytes } from '#/platform/files/base64'
import type { FilePiece } from '#/platform/files/types'

/** The page reaches no file and no host: every byte that the engine wants comes from the app. */

/** Where each of the engine's files begins and ends; `scripts/buildPdfFrame.mjs` fills it in. */
declare const ENGINE_FILES: Record<string, [number, number]>

/** A phone's web view has to take it as one script. */
const LARGEST_MESSAGE = 1_500_000

export async function read(
  source: keyof MethodsForPdf,
  begin: number,
  end: number,
): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = new Uint8Array(end - begin)
  const addPiece = async (from: number) => {
    const piece = await gate.methods[source](from, Math.min(from + LARGEST_MESSAGE, end))
    bytes.set(await toBytes(piece), from - begin)
  }
  const pieces: Promise<void>[] = []
  for (let from = begin; from < end; from += LARGEST_MESSAGE) {
    pieces.push(addPiece(from))
  }
  await Promise.all(pieces)
  return bytes
}

const toBytes = async (piece: FilePiece) =>
  typeof piece === 'string' ? base64ToBytes(piece) : new Uint8Array(await piece.arrayBuffer())

export async function readEngineFile(name: string): Promise<Uint8Array<ArrayBuffer>> {
  const place = ENGINE_FILES[name]
  if (!place) {
    throw new Error(`The engine has no file "${name}"`)
  }
  return read('readEngine', ...place)
}
