import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { rawFileName } from '../pdfs/rawFile'
import { kindOfFile } from '../saving/kindOfFile'
import { shorten } from '../saving/shorten'
import type { ServerContext } from '../serverContext'
import { type Upload, uploadName } from '../uploads/uploadName'
import type { NamedFile } from './zipFiles'

/**
 * The PDFs and books of a library as they came, and the pictures that its highlights show. Both lists are taken at once,
 * as the library may be emptied before it is their turn.
 */
export function filesOf(
  server: ServerContext,
  library: Library,
  owner: string,
): AsyncGenerator<NamedFile> {
  const pictures = [...server.store.table<Upload>('uploads')].filter(
    ([, upload]) => upload.isPicture && upload.accountId === library.accountId,
  )
  const pictureIds = pictures.map(([id]) => id)
  return readFiles(server, owner, library.liveDocuments(), pictureIds)
}

async function* readFiles(
  server: ServerContext,
  owner: string,
  documents: Document[],
  pictureIds: string[],
): AsyncGenerator<NamedFile> {
  for (const { id, title, overrides, parsed_doc_id } of documents) {
    const bytes = await server.files.read(owner, rawFileName(String(parsed_doc_id)))
    if (bytes?.length) {
      const ending = kindOfFile(bytes) ?? 'pdf'
      const name = shorten(inFileName(String(overrides?.['title'] ?? title)), 60)
      yield { name: `files/${name} ${inFileName(id)}.${ending}`, pieces: [bytes] }
    }
  }
  for (const id of pictureIds) {
    const bytes = await server.files.read(owner, uploadName(id))
    if (bytes) {
      yield { name: `pictures/${id}.png`, pieces: [bytes] }
    }
  }
}

/** Without what a system refuses in a name, or takes for a folder. */
const inFileName = (text: string) => text.replace(/[\s\p{Cc}\\/:*?"<>|]+/gu, ' ').trim()
