import { chacha20poly1305 } from '@noble/ciphers/chacha.js'
import {
  DOCUMENT_CHUNK_TYPES_TEXT,
  type DocumentChunk,
  DocumentChunkType,
} from '#/foundations/documents/documentTypes'

/** `text` for the chunk types that hold text, `data` for all others. */
export interface UnpackedDocumentChunk {
  type: DocumentChunkType
  /** The chunk's `internal_id`. */
  id: string
  text?: string
  data?: Uint8Array
}

const CHUNK_TYPES = new Set<string>(Object.values(DocumentChunkType))
const NONCE_LENGTH = 12

/**
 * Gives nothing for a chunk that can't be read for want of a password, and rejects one with a wrong
 * password or a changed byte. App and page each hand in their own crash reporter.
 */
export async function unpackChunk(
  chunk: DocumentChunk,
  captureMessage: (message: string, extra: Record<string, unknown>) => void,
): Promise<UnpackedDocumentChunk | undefined> {
  const { data, filename, id, internal_id, is_encrypted, password, type } = chunk
  const bytes = fromBase64(data)
  if (!is_encrypted) {
    return decodeChunkContent(chunk, bytes)
  }
  if (!password) {
    captureMessage('Chunk is encrypted but no password', {
      chunk: { id, internal_id, type, filename, dataLength: data.length },
    })
    return undefined
  }
  return decodeChunkContent(chunk, decipher(bytes, password))
}

/** The server sends nonce, cipher text and tag in a row, and the key in Base64. */
function decipher(bytes: Uint8Array, password: string): Uint8Array {
  const nonce = bytes.subarray(0, NONCE_LENGTH)
  return chacha20poly1305(fromBase64(password), nonce).decrypt(bytes.subarray(NONCE_LENGTH))
}

function fromBase64(text: string): Uint8Array {
  const binary = atob(text)
  const bytes = new Uint8Array(binary.length)
  for (let index = 0; index < binary.length; index++) {
    bytes[index] = binary.charCodeAt(index)
  }
  return bytes
}

function decodeChunkContent(
  { internal_id: id, type }: DocumentChunk,
  bytes: Uint8Array,
): UnpackedDocumentChunk | undefined {
  if (!CHUNK_TYPES.has(type)) {
    return undefined
  }
  return DOCUMENT_CHUNK_TYPES_TEXT.has(type)
    ? { type, id, text: new TextDecoder().decode(bytes) }
    : { type, id, data: bytes }
}
