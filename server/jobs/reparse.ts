/*
 * Reads saved pages and PDFs again when an app orders it. The slow reading comes first, and one
 * change to the library then records the outcome. A failed reading is logged and not thrown, so
 * the documents are still touched and the job does not fail for it.
 */
import type { Library } from '../library/library'
import { log } from '../log'
import { rawFileName } from '../pdfs/rawFile'
import { importPdf } from '../saving/importFile'
import { fillIn, readAddress, touchContent } from '../saving/parseDocument'
import { renewPage } from '../saving/renewPage'
import type { ServerContext } from '../serverContext'

/** Apps answer a tap on a link to this address by ordering a fresh parse. */
export const REPARSE_MARKER_URL = 'https://ombrel-reparse/'

export async function reparseDocuments(
  server: ServerContext,
  library: Library,
  contentId: string,
): Promise<void> {
  // Several documents can share one content, so all of them are updated below.
  const documents = library
    .allDocuments()
    .filter(({ parsed_doc_id }) => String(parsed_doc_id) === contentId)
  const url = documents[0]?.url
  // Noted before the reading, which may change the status. Articles whose content had not failed
  // are renewed as pages; the rest are read from their address, if they have one.
  const hadFailed = library.contents.get(contentId)?.value.status === 'fail'
  const page = hadFailed ? undefined : documents.find(({ category }) => category === 'article')
  if (page) {
    await renewPage(server, library, page.id).catch(tellWhyNot)
  }
  const found =
    url && !page && (await readAddress(server, library, documents[0]!, contentId).catch(tellWhyNot))
  library.change((draft) => {
    // Looked up again after the waiting, so that the marker is cut from the current HTML and an
    // older copy does not overwrite it.
    const content = library.contents.get(contentId)?.value
    if (content) {
      draft.putContent({ ...content, html: removeMarker(content.html) })
    }
    for (const { id } of documents) {
      const document = draft.document(id)!
      if (found && hadFailed) {
        fillIn(document, found)
      }
      touchContent(document)
    }
  })
}

const tellWhyNot = (error: Error): void =>
  log.warn('A page could not be read again and stays as it was', { reason: error.message })

/** The request to parse again has been followed. */
function removeMarker(html: string): string {
  // Drops a paragraph only if it holds nothing but a link to exactly the marker's address; other
  // links return unchanged.
  return html.replace(/<p><a href="([^"]*)">[^<]*<\/a><\/p>/g, (whole, address) =>
    address === REPARSE_MARKER_URL ? '' : whole,
  )
}

export async function reparsePdf(
  server: ServerContext,
  library: Library,
  documentId: string,
): Promise<void> {
  const contentId = String(library.anyDocument(documentId)?.parsed_doc_id)
  // If the raw file is not there, nothing is imported and the status below becomes "fail".
  const bytes = await server.files.read(library.accountId, rawFileName(contentId))
  const found =
    bytes &&
    (await importPdf(library, bytes, contentId).catch((error: Error) => {
      log.warn('A PDF could not be read again', { reason: error.message })
      return undefined
    }))
  library.change((draft) => {
    const document = draft.document(documentId)
    if (document) {
      const { pdf } = document.source_specific_data ?? {}
      touchContent(document)
      // The order of the spreads decides: older values come first, "fail" replaces their status,
      // and a successful import overrides both with what it brings.
      document.source_specific_data!.pdf = {
        ...pdf,
        pdf_to_html_parsing_status: 'fail',
        ...found?.source_specific_data?.pdf,
      }
    }
  })
}
