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

/**
 * Gives nothing for a chunk that can't be read for want of a password. App and page each hand in
 * their own crash reporter.
 */
export async function unpackChunk(
  chunk: DocumentChunk,
  captureMessage: (message: string, extra: Record<string, unknown>) => void,
): Promise<UnpackedDocumentChunk | undefined> {
  const { data, filename, id, internal_id, is_encrypted, password, type } = chunk
  const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
  if (!is_encrypted) {
    return decodeChunkContent(chunk, bytes)
  }
  if (!password) {
    captureMessage('Chunk is encrypted but no password', {
      chunk: { id, internal_id, type, filename, dataLength: data.length },
    })
    return undefined
  }
  throw new Error(`"${filename}" is enciphered in a way that this version of the app can't read`)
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
