import { importEpub } from '../books/importEpub'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { readOrRefuse } from '../pdfs/pdfThread'
import { rawFileName } from '../pdfs/rawFile'
import type { ServerContext } from '../serverContext'
import { Thread } from '../threads/Thread'
import { type KindOfFile, kindOfFile } from './kindOfFile'
import { shorten } from './shorten'
import { readOrThrow } from './UnreadableFileError'

/** A manual of some thousand drawn pages is honest work. */
const pdfThread = new Thread<typeof readOrRefuse>('server/pdfs/pdfThread.ts', { seconds: 600 })

interface ImportedFile {
  /** What the file says about itself. */
  found: Partial<Document>
  /** Each month's bill names the same page, and each lecture the first one that it was made from. */
  isNamedLikeAnother: boolean
}

/**
 * Opens a PDF or an EPUB, whatever it is called, and keeps the file. Gives nothing when it is neither.
 *
 * @throws UnreadableFileError
 */
export async function importFile(
  server: ServerContext,
  library: Library,
  bytes: Buffer,
  contentId: string,
): Promise<ImportedFile | undefined> {
  const category = kindOfFile(bytes)
  if (!category) {
    return undefined
  }
  const importOf: Record<KindOfFile, () => Promise<Partial<Document>>> = {
    epub: () => importEpub(server, library, bytes, contentId),
    pdf: () => importPdf(library, bytes, contentId),
  }
  const found = { category, ...(await importOf[category]()) }
  await server.files.write(library.accountId, rawFileName(contentId), bytes)
  const isNamedLikeAnother = library
    .liveDocuments()
    .some((it) => it.category === category && it.title === found.title)
  return { found, isNamedLikeAnother }
}

/** @throws UnreadableFileError */
export const readPdfFile = (bytes: Buffer) => readOrThrow(pdfThread.call(bytes))

/** A PDF without readable text still shows its pages. */
export async function importPdf(
  library: Library,
  bytes: Buffer,
  contentId: string,
): Promise<Partial<Document>> {
  const text = await readPdfFile(bytes)
  const { html, lines: pdfLines, pageStarts } = text
  library.change((draft) =>
    draft.putContent({ id: contentId, status: 'success', html, pdfLines, pageStarts }),
  )
  return {
    ...(text.title && { title: shorten(text.title, 350) }),
    ...(text.author && { author: shorten(text.author, 250) }),
    language: text.language,
    word_count: text.wordCount,
    source_specific_data: {
      pdf: { pdf_to_html_parsing_status: text.html ? 'success' : 'fail' },
    },
  }
}
