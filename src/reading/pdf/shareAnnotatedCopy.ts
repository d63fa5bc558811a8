/*
 * Gathers the document's stored highlights and notes, has the PDF page make an appendix of them,
 * and shares a copy of the file that carries it. The steps run one after another, and a failure in
 * one of them, sharing included, ends in a log entry and a single toast instead of a rejected
 * promise.
 */
import { getDocument, getDocuments, getNoteFromHighlight } from '#/documents/stateGetters'
import { getDocumentDisplayTitle } from '#/foundations/documents/documentAccessors'
import { SHARED_PDF_FOLDER } from '#/foundations/documents/documentFiles'
import type { Document, Highlight } from '#/foundations/documents/documentTypes'
import type { AppSidePdfGate } from '#/pdf-frame/messages'
import { copyFileWithAppendix, createDirectory, deleteFile } from '#/platform/files'
import { shareFile } from '#/platform/share'
import { logPdfFailure } from '#/reading/pdf/pdfEvents'
import { getAnnotationStrokeColor, toDrawnHighlight } from '#/reading/pdf/pdfHighlights'
import { createToast } from '#/store/toasts'

/** A name may have 255 bytes, and a letter four. */
const LONGEST_NAME = 60

/** The file with its highlights and their notes as annotations that any PDF program can edit. */
export async function shareAnnotatedCopy(
  gate: AppSidePdfGate,
  doc: Document,
  path: string,
): Promise<void> {
  try {
    const highlights = await getDocuments<Highlight>((await getDocument(doc.id))?.children ?? [])
    // A highlight gives one annotation for each place it is drawn at, and all of these carry the
    // same note.
    const annotations = await Promise.all(
      highlights.flatMap((highlight) =>
        toDrawnHighlight(highlight).map(async (place) => ({
          ...place,
          note: await getNoteFromHighlight(highlight),
        })),
      ),
    )
    const color = getAnnotationStrokeColor(false)
    const appendix = await gate.methods.getAnnotationsAppendix(annotations, color)
    const title = getDocumentDisplayTitle(doc)
    const copy = `${SHARED_PDF_FOLDER}${toFileName(title)}.pdf`
    // The folder goes with whatever an earlier share left in it, so it has to be made anew before
    // the copy is written.
    await deleteFile(SHARED_PDF_FOLDER)
    await createDirectory(SHARED_PDF_FOLDER)
    await copyFileWithAppendix(path, copy, appendix)
    await shareFile(copy, { mimeType: 'application/pdf', title })
  } catch (error) {
    logPdfFailure(error)
    createToast({ content: "Couldn't make a copy of this PDF", category: 'error' })
  }
}

function toFileName(title: string): string {
  // 'Q3 report (final).pdf' becomes 'Q3-report-final'; a title without a letter, mark or digit
  // becomes 'Document'.
  const words = title.replace(/\.pdf$/i, '').match(/[\p{L}\p{M}\p{N}]+/gu) ?? ['Document']
  // Spreading cuts between code points, so no surrogate pair is halved; 60 times four bytes and
  // '.pdf' make at most 244.
  return [...words.join('-')].slice(0, LONGEST_NAME).join('')
}
