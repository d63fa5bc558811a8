import { bodyOf, chunkFileName } from '../books/importEpub'
import type { Content } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'

/** The id of the only chunk of a document that is not split. */
export const WHOLE_DOCUMENT = 'single-chunk-full-content'

/** The HTML that is read aloud as one piece; nothing when there is no such piece. */
export async function readChunkText(
  server: ServerContext,
  library: Library,
  content: Content,
  chunkId: string,
): Promise<string | undefined> {
  if (chunkId === WHOLE_DOCUMENT) {
    return content.html
  }
  const entry = Object.hasOwn(content.manifest ?? {}, chunkId)
    ? content.manifest![chunkId]
    : undefined
  const bytes = entry && (await server.files.read(library.accountId, chunkFileName(entry.id)))
  return bytes && bodyOf(bytes)
}

/** In reading order. */
export function chunkIdsOf({ spine }: Content, isChunkingEnabled: boolean): string[] {
  return spine && isChunkingEnabled
    ? Object.keys(spine)
        .sort((a, b) => Number(a) - Number(b))
        .map((position) => spine[position]!)
    : [WHOLE_DOCUMENT]
}
