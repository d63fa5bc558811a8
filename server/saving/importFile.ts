import { importEpub } from '../books/importEpub'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { rawFileName } from '../pdfs/rawFile'
import { readPdf } from '../pdfs/readPdf'
import type { ServerContext } from '../serverContext'

/**
 * Opens a PDF or an EPUB, whatever it is called, and keeps the file. Gives what the file says about
 * itself; nothing when it is neither.
 */
export async function importFile(
  server: ServerContext,
  library: Library,
  bytes: Buffer,
  contentId: string,
): Promise<Partial<Document> | undefined> {
  if (bytes.toString('latin1', 0, 1024).includes('%PDF-')) {
    await server.files.write(library.accountId, rawFileName(contentId), bytes)
    return { category: 'pdf', ...(await importPdf(library, bytes, contentId)) }
  }
  if (bytes.toString('latin1', 0, 4) === 'PK\x03\x04') {
    const fields = await importEpub(server, library, bytes, contentId)
    await server.files.write(library.accountId, rawFileName(contentId), bytes)
    return { category: 'epub', ...fields }
  }
  return undefined
}

/** A PDF without readable text still shows its pages. */
export async function importPdf(
  library: Library,
  bytes: Buffer,
  contentId: string,
): Promise<Partial<Document>> {
  const text = await readPdf(bytes).catch(() => undefined)
  library.change((draft) =>
    draft.putContent({ id: contentId, status: 'success', html: text?.html ?? '' }),
  )
  return {
    ...(text?.title && { title: text.title.slice(0, 350) }),
    ...(text?.author && { author: text.author.slice(0, 250) }),
    word_count: text?.wordCount ?? 0,
    source_specific_data: {
      pdf: { pdf_to_html_parsing_status: text?.html ? 'success' : 'fail' },
    },
  }
}
