import { randomBytes } from 'node:crypto'
import type { Chunk, Content, Document, ManifestEntry } from '../library/documentTypes'
import type { Library } from '../library/library'
import { log } from '../log'
import { addHtmlInSteps, writeJsonInSteps } from '../records/longJson'
import { readOrThrow } from '../saving/UnreadableFileError'
import type { ServerContext } from '../serverContext'
import { Thread } from '../threads/Thread'
import type { prepareOrRefuse } from './bookThread'
import { type PreparedFile, prepareBook } from './prepareBook'

/** A picture of a book that a page may load: whoever knows the key has the book. */
export interface BookPicture {
  accountId: string
  /** The chunk that holds it. */
  chunkId: string
  filename: string
}

const thread = new Thread<typeof prepareOrRefuse>('server/books/bookThread.ts')

/**
 * Stores a book's files and its content. Gives what the book says about itself.
 *
 * @param isSample It is known to be short, and is served enciphered.
 * @throws UnreadableFileError
 */
export async function importEpub(
  server: ServerContext,
  library: Library,
  bytes: Uint8Array,
  contentId: string,
  { isSample = false } = {},
): Promise<Partial<Document>> {
  const { accountId } = library
  const pictureKey = randomBytes(16).toString('hex')
  const input = { bytes, serverAddress: server.address, pictureKey }
  const book = isSample ? prepareBook(input) : await readOrThrow(thread.call(input))
  if (book.missingChapterCount > 0) {
    log.warn('Chapters of a book are missing or damaged', { count: book.missingChapterCount })
  }

  // Apps apply style sheets in the order of their ids.
  const files = book.files.map((file) => {
    const id = String(server.clock.stamp())
    return { ...file, chunk: { ...file.chunk, id, ...(isSample && { is_encrypted: true }) } }
  })
  for (const { chunk, bytes } of files) {
    await server.files.write(accountId, chunkFileName(chunk.id), bytes)
  }
  server.store.write(
    files
      .filter(({ isMedia }) => isMedia)
      .map(({ chunk: { id, internal_id, filename } }) => {
        const picture: BookPicture = { accountId, chunkId: id, filename }
        return ['bookPictures', `${pictureKey}/${internal_id}`, picture]
      }),
  )
  const outline: Omit<Content, 'html'> = {
    id: contentId,
    status: 'success',
    spine: Object.fromEntries(book.spine.entries()),
    manifest: Object.fromEntries(
      files.map(({ chunk, size }) => [chunk.internal_id, manifestEntry(chunk, size)]),
    ),
  }
  const content = await addHtmlInSteps(outline, book.html)
  const json = await writeJsonInSteps(content, 'html')
  library.change((draft) => {
    for (const { chunk } of files) {
      draft.putChunk(chunk)
    }
    draft.putContent(content, json)
  })
  return book.fields
}

export function chunkFileName(id: string): string {
  return `chunk ${id}`
}

function manifestEntry({ id, type, filename }: Chunk, size: PreparedFile['size']): ManifestEntry {
  return {
    id,
    type,
    filename,
    ...(size && { image_width: size.width, image_height: size.height }),
  }
}

/** What stands between a stored chapter's body tags. */
export function bodyOf(bytes: Uint8Array): string {
  const page = Buffer.from(bytes).toString('utf8')
  return page.match(/<body(?:\s[^>]*)?>([\s\S]*?)<\/body\s*>/i)?.[1] ?? page
}
