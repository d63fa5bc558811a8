import type { Library } from '../library/library'
import { rawFileName } from '../pdfs/rawFile'
import { kindOfFile } from '../saving/kindOfFile'
import { shorten } from '../saving/shorten'
import type { ServerContext } from '../serverContext'
import { type Upload, uploadName } from '../uploads/uploadName'
import type { NamedFile } from './zipFiles'

/** The PDFs and books of a library as they came, and the pictures that its highlights show. */
export async function* filesOf(
  server: ServerContext,
  library: Library,
  owner: string,
): AsyncGenerator<NamedFile> {
  const { accountId } = library
  for (const { id, title, overrides, parsed_doc_id } of library.liveDocuments()) {
    const bytes = await server.files.read(owner, rawFileName(String(parsed_doc_id)))
    if (bytes?.length) {
      const ending = kindOfFile(bytes) ?? 'pdf'
      const name = shorten(inFileName(String(overrides?.['title'] ?? title)), 60)
      yield { name: `files/${name} ${inFileName(id)}.${ending}`, pieces: [bytes] }
    }
  }
  for (const [id, upload] of server.store.table<Upload>('uploads')) {
    const bytes =
      upload.isPicture && upload.accountId === accountId
        ? await server.files.read(owner, uploadName(id))
        : undefined
    if (bytes) {
      yield { name: `pictures/${id}.png`, pieces: [bytes] }
    }
  }
}

/** Without what a system refuses in a name, or takes for a folder. */
const inFileName = (text: string) => text.replace(/[\s\p{Cc}\\/:*?"<>|]+/gu, ' ').trim()
