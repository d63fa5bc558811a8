import { pick } from 'lodash-es'
import type { Document } from '../library/documentTypes'
import { type Library, LibraryClosedError } from '../library/library'
import { log } from '../log'
import { rawFileName } from '../pdfs/rawFile'
import { leaveOutStamps } from '../pdfs/stamps'
import type { ServerContext } from '../serverContext'
import { addPage } from './addPage'
import { type FetchedFile, fetchFromWeb, PassingError } from './fetchFromWeb'
import { readPdfFile } from './importFile'
import { kindOfFile } from './kindOfFile'
import { hasFailed, parseByLink, parseDocument } from './parseDocument'
import { renewPage } from './renewPage'
import { findSavedPage } from './savedPages'

/**
 * A bill of fare, a timetable or the latest issue lies under one address, whatever it says by now. What has another text
 * becomes a document of its own: somebody may have marked the one before, which goes back to where it was.
 *
 * @param before As it was until its page was saved again.
 * @param link As it was saved now.
 * @returns The reason to try again later.
 */
export async function saveIfChanged(
  server: ServerContext,
  library: Library,
  before: Document,
  link: string,
): Promise<PassingError | undefined> {
  // What was asked for before this may have brought the new text, or have failed; or somebody has deleted the page.
  const saved = findSavedPage(library, link)
  if (!saved) {
    return
  }
  const { id, category, parsed_doc_id, source } = saved
  if (!parsed_doc_id || hasFailed(library, saved)) {
    await parseByLink(server, library, id, link)
    return
  }
  if (category !== 'article' && category !== 'pdf') {
    return
  }
  let changed: FetchedFile | undefined
  try {
    changed =
      category === 'pdf'
        ? await findChangedPdf(server, library, String(parsed_doc_id), link)
        : await renewPage(server, library, id, link)
  } catch (error) {
    if (error instanceof LibraryClosedError) {
      throw error
    }
    log.warn('A page could not be read again', { reason: (error as Error).message })
    return error instanceof PassingError ? error : undefined
  }
  if (changed) {
    library.change((draft) => {
      const document = draft.document(before.id)
      // Somebody may have moved it meanwhile.
      if (document && document.last_status_update === document.saved_at) {
        Object.assign(document, pick(before, 'triage_status', 'saved_at', 'last_status_update'))
      }
    })
    // Whoever looks there for the page wants to find what it says now.
    const { tags } = library.anyDocument(id)!
    // Some links open a text only once.
    await parseDocument(server, library, addPage(library, link, { source, tags }).id, {
      file: changed,
    })
  }
}

async function findChangedPdf(
  server: ServerContext,
  { accountId, languages }: Library,
  contentId: string,
  link: string,
): Promise<FetchedFile | undefined> {
  const known = await server.files.read(accountId, rawFileName(contentId))
  const file = known && (await fetchFromWeb(link, { languages }))
  if (!file || kindOfFile(file.bytes) !== 'pdf' || known.equals(file.bytes)) {
    return undefined
  }
  const [before, now] = [await readPdfFile(known), await readPdfFile(file.bytes)]
  // Some sites write the same file anew each time. Of a picture nobody can tell.
  const isSame =
    now.html &&
    leaveOutStamps(now.stamped, Date.now()) === leaveOutStamps(before.stamped, Number(contentId))
  return isSame ? undefined : file
}
