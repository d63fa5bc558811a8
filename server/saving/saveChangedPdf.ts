import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { log } from '../log'
import { rawFileName } from '../pdfs/rawFile'
import type { ServerContext } from '../serverContext'
import { fetchFromWeb } from './fetchFromWeb'
import { readPdfText } from './importFile'
import { kindOfFile } from './kindOfFile'
import { parseDocument } from './parseDocument'
import { shorten } from './shorten'

/** Publishers write the day on each page of what they send. */
const DAY =
  /(\d{1,4}[./-]\d{1,2}[./-]\d{2,4}|\d{1,2}\.? \p{L}{3,}\.? \d{4}|\p{L}{3,}\.? \d{1,2}, \d{4})(,? (at )?\d{1,2}:\d{2}(:\d{2})?)?/gu

/**
 * A bill of fare or a timetable lies under one address, whatever it says by now. What has another text becomes a document
 * of its own: somebody may have marked the one before.
 */
export async function saveChangedPdf(
  server: ServerContext,
  library: Library,
  { url = '', parsed_doc_id, source }: Document,
): Promise<void> {
  const before = await server.files.read(library.accountId, rawFileName(String(parsed_doc_id)))
  const now = (await fetchFromWeb(url).catch(() => undefined))?.bytes
  if (!before || !now || kindOfFile(now) !== 'pdf' || before.equals(now)) {
    return
  }
  try {
    const [known, changed] = [await readPdfText(before), await readPdfText(now)]
    // Some sites write the same file anew each time.
    if (changed.html.replace(DAY, '') === known.html.replace(DAY, '')) {
      return
    }
  } catch (error) {
    log.warn('A changed PDF could not be read', { reason: (error as Error).message })
    return
  }
  const document = newDocument({
    url,
    title: shorten(url, 350),
    category: 'pdf',
    triage_status: firstLibraryLocation(library.state),
    source,
  })
  library.change((draft) => draft.putDocument(document))
  await parseDocument(server, library, document.id)
}
