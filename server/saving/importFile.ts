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

/**
 * Opens a PDF or an EPUB, whatever it is called, and keeps the file. Gives what the file says about
 * itself; nothing when it is neither. `fileName`: without its ending, and empty where there is none.
 *
 * @throws UnreadableFileError
 */
export async function importFile(
  server: ServerContext,
  library: Library,
  bytes: Buffer,
  contentId: string,
  fileName: string,
): Promise<Partial<Document> | undefined> {
  const category = kindOfFile(bytes)
  if (!category) {
    return undefined
  }
  const importOf: Record<KindOfFile, () => Promise<Partial<Document>>> = {
    epub: () => importEpub(server, library, bytes, contentId),
    pdf: () => importPdf(library, bytes, contentId),
  }
  const { title, ...fields } = await importOf[category]()
  await server.files.write(library.accountId, rawFileName(contentId), bytes)
  // Each month's bill names the same page, and each lecture the first one that it was made from.
  const isOfAnother =
    /\p{L}{3}/u.test(fileName) &&
    library.liveDocuments().some((it) => it.category === category && it.title === title)
  return { category, ...fields, ...(title && !isOfAnother && { title }) }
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
