import { map, omit, pickBy } from 'lodash-es'
import type { Content, Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import type { ServerContext } from '../serverContext'
import { summariseAnew } from '../whisperkind/runAutomaticPrompts'
import { type FetchedFile, fetchFromWeb } from './fetchFromWeb'
import { findChange } from './findChange'
import { isInPlaceOf } from './hasFoundPage'
import { leaveOutGonePictures } from './leaveOutGonePictures'
import { describe, readPage } from './parseDocument'
import { IMPORT_SOURCE } from './savedPages'
import { takeText } from './takeText'

/** Browsers send a request that was cut off once more, and people press again. */
const AT_ONCE_MS = 600_000
/** By words. By then a site may show only the beginning. */
const LEAST_OF_TEXT = 0.8

/**
 * Reads a saved page once more, and takes its text where most of what was saved still stands there.
 *
 * @returns The page, where another text stands there by now.
 * @throws FetchError
 */
export async function renewPage(
  server: ServerContext,
  library: Library,
  documentId: string,
  link?: string,
): Promise<FetchedFile | undefined> {
  const document = library.anyDocument(documentId)
  const { url = '', title = '' } = document ?? {}
  const address = link ?? url
  const file = await fetchFromWeb(address, { languages: library.languages })
  const article = await readPage(file)
  const content = library.contents.get(String(document?.parsed_doc_id))?.value
  if (content?.status !== 'success') {
    return undefined
  }
  const highlights = library.liveDocuments().filter(({ parent }) => parent === documentId)
  const compareWith = (html: string) =>
    findChange(article, {
      html,
      wordCount: document?.word_count ?? 0,
      marks: map(highlights, 'content').filter((it) => typeof it === 'string'),
    })
  const isElsewhere = [address, url].every((it) =>
    isInPlaceOf(it, { address: file.url, title: article.title }, title),
  )
  const change = isElsewhere
    ? 'same'
    : compareWith(await leaveOutGonePictures(content.html, article.html))
  // A text is named by the time at which it was first kept, and some pages differ at each look.
  const isSavedTwice =
    article.wordCount >= (document?.word_count ?? 0) * LEAST_OF_TEXT &&
    library
      .allDocuments()
      .some((it) => it.url === url && Date.now() - Number(it.parsed_doc_id) < AT_ONCE_MS)
  // Somebody may have deleted it meanwhile.
  if (change === 'revised' && !isSavedTwice && library.document(documentId)) {
    keepEarlierText(server, library, document!, content)
  }
  if (change === 'grown' || change === 'revised') {
    takeText(library, documentId, article)
    // Lists bring the titles that somebody has given.
    const described = omit(describe(article), document?.source === IMPORT_SOURCE ? 'title' : [])
    library.change((draft) => Object.assign(draft.document(documentId)!, pickBy(described)))
    if (article.html !== content.html) {
      summariseAnew(server, library, documentId)
    }
  }
  return change === 'another' ? file : undefined
}

/** Of one document, not of its text. */
const OWN_FIELDS = [
  'id',
  'children',
  'tags',
  'notes',
  'saved_at_history',
  'last_status_update',
  'lastOpenedAt',
]

/** In the Archive: what was marked and written on the page stays with its new text. */
function keepEarlierText(
  server: ServerContext,
  library: Library,
  document: Document,
  content: Content,
): void {
  const contentId = String(server.clock.stamp())
  const { saved_at, saved_at_history: times = [] } = document
  const copy = newDocument({
    ...omit(document, OWN_FIELDS),
    category: document.category,
    triage_status: 'archive',
    parsed_doc_id: Number(contentId),
    // The one that was saved last is the page.
    saved_at: Math.min(times.at(-2) ?? saved_at, saved_at - 1),
  })
  library.change((draft) => {
    draft.putContent({ ...content, id: contentId })
    draft.putDocument(copy)
  })
}
