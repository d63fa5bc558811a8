import { randomBytes } from 'node:crypto'
import { posix } from 'node:path'
import { parseLikeBrowser } from '../content/contentDom'
import { sanitiseBookText } from '../content/sanitiseContent'
import type { Chunk, Document, ManifestEntry } from '../library/documentTypes'
import type { Library } from '../library/library'
import { escapeHtml } from '../pages/escapeHtml'
import { countWords } from '../saving/countWords'
import { startOfDay } from '../saving/extractArticle'
import type { ServerContext } from '../serverContext'
import { bodyOf, decodePath, type Epub, type EpubFile, openEpub } from './openEpub'
import { pictureSize } from './pictureSize'
import { scopeBookStyles } from './scopeBookStyles'

/** A picture of a book that a page may load: whoever knows the key has the book. */
export interface BookPicture {
  accountId: string
  /** The chunk that holds it. */
  chunkId: string
  filename: string
}

/**
 * Takes a book apart into the files that apps load one by one, and also joins its chapters for apps
 * that show it whole. Gives what the book says about itself.
 *
 * @throws BrokenBookError
 */
export async function importEpub(
  server: ServerContext,
  library: Library,
  bytes: Uint8Array,
  contentId: string,
): Promise<Partial<Document>> {
  const book = openEpub(bytes)
  const chunks = book.files.map((file) => makeChunk(file, String(server.clock.stamp())))
  const pictureKey = randomBytes(16).toString('hex')
  const addressOf = (internalId: string) =>
    `/ombrel/pcei/${pictureKey}/${encodeURIComponent(internalId)}`
  const pictures = chunks.filter(({ type }) => ['IMAGE', 'COVER', 'VECTOR'].includes(type))
  const findPicture = (filename: string) =>
    pictures.find((picture) => picture.filename === filename)
  const getPictureMarks = (filename: string) => {
    const picture = findPicture(filename)
    const name = picture && encodeURIComponent(picture.internal_id)
    return name && ` data-qv-ek="${pictureKey}" data-qv-filename="${name}"`
  }
  for (const [index, { id }] of chunks.entries()) {
    const packed = packFile(book.files[index]!, getPictureMarks)
    await server.files.write(library.accountId, chunkFileName(id), packed)
  }
  server.store.write(
    pictures.map(({ id, internal_id, filename }) => {
      const picture: BookPicture = { accountId: library.accountId, chunkId: id, filename }
      return ['bookPictures', `${pictureKey}/${internal_id}`, picture]
    }),
  )

  const manifest = Object.fromEntries(
    chunks.map((chunk, index) => [chunk.internal_id, manifestEntry(chunk, book.files[index]!)]),
  )
  library.change((draft) => {
    for (const chunk of chunks) {
      draft.putChunk(chunk)
    }
    draft.putContent({
      id: contentId,
      status: 'success',
      html: joinChapters(book, (filename) => {
        const picture = findPicture(filename)
        return picture && `${server.address}${addressOf(picture.internal_id)}`
      }),
      spine: Object.fromEntries(book.spine.map((id, index) => [String(index), id])),
      manifest,
    })
  })
  return {
    title: book.title.slice(0, 350),
    author: book.author.slice(0, 250),
    summary: book.description.slice(0, 2000),
    language: book.language.slice(0, 30),
    published_date: startOfDay(book.publishedDate),
    image_url: book.cover ? `${server.address}${addressOf(book.cover.internalId)}` : '',
    word_count: chunks.reduce((sum, chunk) => sum + chunk.word_count, 0),
    source_specific_data: {
      epub: { is_chunked: true, is_drm_protected: book.isProtected, toc: book.toc },
    },
  }
}

export function chunkFileName(id: string): string {
  return `chunk ${id}`
}

/** Up to the opening quote of the address, and the address. */
const PICTURE_SOURCE = /(<(?:img|image)\b[^>]*?\s(?:src|xlink:href|href)=")([^"]*)"/gi

const resolvePath = (chapter: string, reference: string): string =>
  posix.normalize(posix.join(posix.dirname(chapter), decodePath(reference)))

/** By their marks a highlight stores the address of a chapter's pictures, in place of the pictures. */
function packFile(
  { type, filename, bytes }: EpubFile,
  getPictureMarks: (filename: string) => string | undefined,
): Uint8Array {
  if (type === 'STYLE') {
    return Buffer.from(scopeBookStyles(Buffer.from(bytes).toString()))
  }
  if (type !== 'DOCUMENT') {
    return bytes
  }
  // Byte for letter, so that all else stays as it is in any encoding.
  const marked = Buffer.from(bytes)
    .toString('latin1')
    .replace(PICTURE_SOURCE, (whole, _start, reference: string) => {
      const path = resolvePath(filename, Buffer.from(reference, 'latin1').toString())
      return whole + (getPictureMarks(path) ?? '')
    })
  return Buffer.from(marked, 'latin1')
}

function makeChunk({ internalId, type, filename, bytes }: EpubFile, id: string): Chunk {
  const body = type === 'DOCUMENT' ? bodyOf(bytes) : undefined
  return {
    id,
    internal_id: internalId,
    type,
    filename,
    html_child_node_count: body === undefined ? null : countTopLevelNodes(body),
    word_count: countWords((body ?? '').replace(/<[^>]*>/g, ' ')),
  }
}

function manifestEntry({ id, type, filename }: Chunk, file: EpubFile): ManifestEntry {
  const size = pictureSize(file.bytes)
  return {
    id,
    type,
    filename,
    ...(size && { image_width: size.width, image_height: size.height }),
  }
}

/** As many as the apps find in a chapter once they have put it on their page. */
export function countTopLevelNodes(body: string): number {
  return parseLikeBrowser(sanitiseBookText(body)).childNodes.length
}

function joinChapters(book: Epub, addressOf: (filename: string) => string | undefined): string {
  return book.spine
    .map((id) => book.files.find(({ internalId }) => internalId === id)!)
    .map(({ filename, bytes }) => {
      const body = bodyOf(bytes).replace(
        PICTURE_SOURCE,
        (whole, start: string, reference: string) => {
          const address = addressOf(resolvePath(filename, reference))
          return address ? `${start}${address}"` : whole
        },
      )
      return markChapter(body, escapeHtml(filename))
    })
    .join('\n')
}

/** The table of contents finds a chapter by its heading. */
function markChapter(body: string, reference: string): string {
  const heading = /<h[1-6]\b/i
  return heading.test(body)
    ? body.replace(heading, (start) => `${start} data-qv-epub-toc="${reference}"`)
    : `<section data-qv-epub-toc="${reference}">${body}</section>`
}
