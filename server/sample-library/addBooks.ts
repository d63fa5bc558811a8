/*
 * Fills a library with two books and two PDFs. One book is made into an epub file and runs through
 * `importEpub`, whose fields go into its document; the other is rendered to a single page and put
 * on the shelf directly. The PDFs share one generated file and differ in the text stored with
 * them. Ids derived from the titles tie documents to their contents, and the slow work is awaited
 * before each synchronous change.
 */
import { importEpub } from '../books/importEpub'
import { countTopLevelNodes } from '../books/prepareBook'
import { locateText } from '../content/locateText'
import { sanitiseBookText } from '../content/sanitiseContent'
import type { Document, TocEntry } from '../library/documentTypes'
import type { Library } from '../library/library'
import { newDocument } from '../library/newDocument'
import { rawFileName } from '../pdfs/rawFile'
import { readPdf } from '../pdfs/readPdf'
import type { ServerContext } from '../serverContext'
import { makeEpub } from './makeEpub'
import { makePdf } from './makePdf'
import { renderMarkup } from './markup'
import { contentIdOf, idOf, SampleShelf } from './sampleShelf'
import { apprentice, report, type SampleBook, slowWater } from './texts/books'

const DAY = 86_400_000

/** One that apps load chapter by chapter, and one that they load whole. */
export async function addBooks(server: ServerContext, library: Library): Promise<void> {
  await addChunkedBook(server, library)
  library.change((draft) => addWholeBook(new SampleShelf(draft, server.address)))
}

async function addChunkedBook(server: ServerContext, library: Library): Promise<void> {
  const savedAt = Date.now() - 9 * DAY
  // The same id goes to the importer and, as a number, into `parsed_doc_id`. If the two differed,
  // the book would point at other content, so the id has to be a string of digits.
  const contentId = contentIdOf(apprentice.title)
  const fields = await importEpub(server, library, await makeEpub(apprentice), contentId, {
    isSample: true,
  })
  // Copied for `currentScrollPosition` below, so that the two fields do not share one object and
  // moving one leaves the other alone.
  const position = { scrollDepth: 0.3, serializedPosition: null }
  const book = newDocument({
    ...fields,
    id: idOf(apprentice.title),
    category: 'epub',
    triage_status: 'later',
    saved_at: savedAt,
    firstOpenedAt: savedAt + 3_600_000,
    lastOpenedAt: Date.now() - DAY,
    url: `${server.address}/samples/surveyors-apprentice.epub`,
    parsed_doc_id: Number(contentId),
    readingPosition: position,
    currentScrollPosition: { ...position },
    tags: { fiction: { name: 'fiction', created: savedAt, type: 'manual' } },
  })
  library.change((draft) => {
    draft.putDocument(book)
    highlightInBook(new SampleShelf(draft, server.address), book, apprentice)
  })
}

function addWholeBook(shelf: SampleShelf): void {
  const toc: TocEntry[] = []
  const { title, author, published, picture, summary, chapters } = slowWater
  // The table of contents fills up as a side effect of this replacement, so it must run before
  // `toc` is handed to the shelf. The id is made before the push: with an empty list the first
  // heading gets `chapter-1`, the next one `chapter-2`.
  const html = renderMarkup(chapters[0]!.text).replace(/<h2>(.*?)<\/h2>/g, (_, heading) => {
    const id = `chapter-${toc.length + 1}`
    toc.push({ title: heading, level: 1, id, href: id })
    return `<h2 data-qv-epub-toc="${id}">${heading}</h2>`
  })
  shelf.add(
    'epub',
    {
      ...{ title, author, summary },
      url: shelf.link('/samples/slow-water.epub'),
      image_url: shelf.picture(picture),
      published_date: Date.parse(published),
      source_specific_data: { epub: { is_chunked: false, is_drm_protected: false, toc } },
    },
    html,
    { location: 'archive', savedDaysAgo: 160, tags: ['travel'], read: 1 },
  )
}

/** Places in a book count the top-level nodes of all chapters before. */
function highlightInBook(shelf: SampleShelf, book: Document, { chapters }: SampleBook): void {
  const passage = 'A hill may be high or low. It may be in the way.'
  let before = 0
  for (const { title, text } of chapters) {
    const body = `\n<h1>${title}</h1>\n${renderMarkup(text)}\n`
    // If the two chapters before have 5 and 7 top-level nodes, places in this one start from 12. A
    // chapter without the passage gives no place and gets no highlight.
    const place = locateText(body, passage, { sanitise: sanitiseBookText, nodesBefore: before })
    if (place) {
      shelf.addHighlight(book, passage, place, {
        note: 'The whole book in two sentences.',
        source_specific_data: {
          locationSchema: { version: 2, migrated_from_unchunked: false },
        },
      })
    }
    // Added after the search, so that a chapter does not count its own nodes, and also for
    // chapters without a match, or later places would shift.
    before += countTopLevelNodes(body)
  }
}

export async function addPdfs(server: ServerContext, library: Library): Promise<void> {
  const file = makePdf(report)
  const text = await readPdf(file)
  const documents = [
    { title: report.title, hasText: true, daysAgo: 6 },
    { title: 'Reading Rooms: The Raw Figures', hasText: false, daysAgo: 7 },
  ]
  for (const { title, hasText, daysAgo } of documents) {
    const contentId = contentIdOf(title)
    // Written before the change: if this fails, no document is added that lacks its file.
    await server.files.write(library.accountId, rawFileName(contentId), file)
    library.change((draft) => {
      // The second PDF gets an empty page, while its lines, page starts and word count are still
      // those of the shared file.
      const html = hasText ? text.html : ''
      draft.putContent({
        id: contentId,
        status: 'success',
        html,
        pdfLines: text.lines,
        pageStarts: text.pageStarts,
      })
      draft.putDocument(
        newDocument({
          id: idOf(title),
          category: 'pdf',
          triage_status: hasText ? 'new' : 'later',
          title,
          author: report.author,
          summary: report.summary,
          url: `${server.address}/samples/${hasText ? 'report' : 'figures'}.pdf`,
          site_name: 'Reading Room Studies',
          image_url: `${server.address}/pictures/${hasText ? 'shapes-frost-6' : 'contours-frost-4'}.png`,
          language: 'en',
          published_date: Date.parse(report.published),
          saved_at: Date.now() - daysAgo * DAY,
          parsed_doc_id: Number(contentId),
          word_count: text.wordCount,
          source_specific_data: {
            pdf: hasText ? { pdf_to_html_parsing_status: 'success' } : {},
          },
        }),
      )
    })
  }
}
