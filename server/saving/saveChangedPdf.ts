import { countBy } from 'lodash-es'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { firstLibraryLocation, newDocument } from '../library/newDocument'
import { log } from '../log'
import { rawFileName } from '../pdfs/rawFile'
import type { PdfText } from '../pdfs/readPdf'
import type { ServerContext } from '../serverContext'
import { fetchFromWeb } from './fetchFromWeb'
import { readPdfFile } from './importFile'
import { kindOfFile } from './kindOfFile'
import { parseDocument } from './parseDocument'
import { shorten } from './shorten'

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
  const known = await server.files.read(library.accountId, rawFileName(String(parsed_doc_id)))
  const isChanged = known && (await hasChanged(library, url, known).catch(tellWhyNot))
  if (!isChanged) {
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

async function hasChanged({ languages }: Library, url: string, known: Buffer): Promise<boolean> {
  const { bytes } = await fetchFromWeb(url, { languages })
  if (kindOfFile(bytes) !== 'pdf' || known.equals(bytes)) {
    return false
  }
  const [before, now] = [await readPdfFile(known), await readPdfFile(bytes)]
  // Some sites write the same file anew each time. Of a picture nobody can tell.
  return !now.html || leaveOutStamps(now) !== leaveOutStamps(before)
}

/** Publishers write the day on each page of what they send. Any other day may be what has changed. */
function leaveOutStamps({ html, pageStarts }: PdfText): string {
  const pages = pageStarts.length - 1
  const counts = countBy(html.match(DAY))
  return html.replace(DAY, (day) => (pages > 1 && counts[day]! >= pages ? '' : day))
}

function tellWhyNot(error: Error): false {
  log.warn('A PDF could not be read again and stays as it was', { reason: error.message })
  return false
}
