/*
 * Reads an EPUB archive into one record of its metadata, files, reading order and table of
 * contents. openEpub finds the package file, lists the book's files by path, and then follows the
 * spine through that same map. On the way the spine may add pages for pictures and turn files of
 * unknown type into chapters, so the table of contents and the list of files are taken from the
 * map only afterwards. A book without chapters, or with a locked one, is refused.
 */
import { getMimeType } from 'hono/utils/mime'
import { toHtml, toLine } from '../feeds/feedTexts'
import type { ChunkType, TocEntry } from '../library/documentTypes'
import { escapeHtml } from '../pages/escapeHtml'
import { tidyLine } from '../saving/tidyLine'
import { UnreadableFileError } from '../saving/UnreadableFileError'
import { BookArchive, referenceTo } from './BookArchive'
import { findAll, hasWord, parseXml, type Tag, textOf } from './markup'
import { readToc } from './readToc'

export interface EpubFile {
  /**
   * The id from the manifest, or the path where it gives none. listFiles lengthens one that is
   * already taken.
   */
  internalId: string
  type: ChunkType
  /** Path inside the book. */
  filename: string
  /** For a chapter that the book has no file for. */
  text?: string
}

export interface Epub {
  archive: BookArchive
  title: string
  author: string
  language: string
  description: string
  publishedDate: string
  files: EpubFile[]
  /** In reading order. */
  chapters: EpubFile[]
  toc: TocEntry[]
  cover?: EpubFile
  /**
   * Says only that the book has a rights file, which by itself doesn't keep it from opening.
   */
  isProtected: boolean
  /** Made for pages of one size. */
  hasFixedLayout: boolean
  /** How many places of the reading order hold nothing that could be shown. */
  missingChapterCount: number
}

export const isPicture = ({ type }: EpubFile) => ['IMAGE', 'COVER', 'VECTOR'].includes(type)

/** What a page loads by its address. */
export const isMedia = (file: EpubFile) =>
  isPicture(file) || file.type === 'AUDIO' || file.type === 'VIDEO'

/** A picture that no browser knows is replaced by what the book names for it. */
const canBeShown = (file: EpubFile) =>
  isPicture(file) && /\.(avif|bmp|gif|jpe?g|png|svg|webp)$/i.test(file.filename)

/** @throws UnreadableFileError */
export function openEpub(bytes: Uint8Array): Epub {
  const archive = new BookArchive(bytes)
  const packagePath = findPackage(archive)
  const book = parseXml(archive.textOf(packagePath))
  const items = findAll(book, 'item')
  const pathOf = (item: Tag | undefined) =>
    item && archive.find(item.attribs['href'] ?? '', packagePath)
  const metas = findAll(book, 'meta')
  // Older books name their cover by the id in this element, newer ones by a property of the item;
  // listFiles heeds both.
  const coverId = metas.find(({ attribs }) => attribs['name'] === 'cover')?.attribs['content']

  const files = listFiles(archive, items, pathOf, coverId)
  const { chapters, missingChapterCount } = followSpine(archive, book, files, pathOf)
  if (chapters.length === 0) {
    throw new UnreadableFileError('The book has no text.')
  }
  const locked = listLockedFiles(archive)
  // Only chapters count: a book still opens if nothing but its fonts, say, are listed as
  // enciphered.
  if (chapters.some(({ filename }) => locked.has(filename))) {
    throw new UnreadableFileError('The book is copy-protected.')
  }

  // Without a metadata element the whole package is searched.
  const [head = book] = findAll(book, 'metadata')
  const allMetadata = (name: string) =>
    findAll(head, name).map(textOf).map(tidyLine).filter(Boolean)
  const metadata = (name: string) => allMetadata(name)[0] ?? ''
  const toc = readToc(archive, {
    page: pathOf(items.find((item) => hasWord(item, 'properties', 'nav'))),
    older: [...files.values()].find(({ type }) => type === 'NAVIGATION')?.filename,
    // A picture in the reading order is shown by the page made for it, so an entry that points to
    // the picture must lead to that page.
    chapterOf: (path) => (files.get(pageOfPicture(path)) ?? files.get(path))?.filename,
  })
  return {
    archive,
    title: metadata('title'),
    author: [...new Set(allMetadata('creator'))].join(', '),
    language: metadata('language'),
    description: toLine({ value: metadata('description'), type: 'html' }),
    // Where converters know none, they write the year's first midnight of their own clock.
    publishedDate: allMetadata('date').find((date) => !/^010(0-12-31|1-01-01)/.test(date)) ?? '',
    files: [...files.values()],
    chapters,
    toc,
    cover: [...files.values()].find(({ type }) => type === 'COVER'),
    isProtected: archive.find('META-INF/rights.xml') !== undefined,
    hasFixedLayout: metas.some(
      (meta) =>
        hasWord(meta, 'property', 'rendition:layout') && textOf(meta).trim() === 'pre-paginated',
    ),
    missingChapterCount,
  }
}

function findPackage(archive: BookArchive): string {
  const container = parseXml(archive.textOf(archive.find('META-INF/container.xml') ?? ''))
  // A rootfile without a media type counts as a package; one with another type is passed over.
  const named = findAll(container, 'rootfile')
    .filter(({ attribs }) => /oebps/.test(attribs['media-type'] ?? 'oebps'))
    .map(({ attribs }) => archive.find(attribs['full-path'] ?? ''))
  // The first named path that the archive really holds wins. If there is none, any .opf file will
  // do.
  const path = named.find(Boolean) ?? archive.paths.find((path) => /\.opf$/i.test(path))
  if (!path) {
    throw new UnreadableFileError('The file is no EPUB book.')
  }
  return path
}

/** By path. Makers forget to list pictures and style sheets, and list chapters several times. */
function listFiles(
  archive: BookArchive,
  items: Tag[],
  pathOf: (item: Tag) => string | undefined,
  coverId: string | undefined,
): Map<string, EpubFile> {
  const files = new Map<string, EpubFile>()
  const ids = new Set<string>()
  const add = (filename: string, type: ChunkType, id = filename) => {
    let internalId = id
    // A second "a" becomes "a_" and a third "a__", since the manifest of the stored book is keyed
    // by these ids.
    while (ids.has(internalId)) {
      internalId += '_'
    }
    ids.add(internalId)
    files.set(filename, { internalId, type, filename })
  }
  for (const item of items) {
    const filename = pathOf(item)
    // The first item for a path decides its type and id. A later one adds no file, but the spine
    // can still reach the file by that item's id, as followSpine goes by the path.
    if (filename && !files.has(filename)) {
      const { id, 'media-type': mediaType = '' } = item.attribs
      // A media type that says nothing, such as application/octet-stream, gives way to the file's
      // extension.
      const type = typeOf(mediaType) ?? typeOf(getMimeType(filename.toLowerCase())) ?? 'UNKNOWN'
      const isCover = (coverId && id === coverId) || hasWord(item, 'properties', 'cover-image')
      // The cover may be named by the id of a page, which must stay a chapter, so only pictures
      // take this type.
      add(filename, isCover && ['IMAGE', 'VECTOR'].includes(type) ? 'COVER' : type, id || undefined)
    }
  }
  for (const filename of archive.paths) {
    const type = typeOf(getMimeType(filename.toLowerCase()))
    if (type && ['IMAGE', 'VECTOR', 'STYLE'].includes(type) && !files.has(filename)) {
      add(filename, type)
    }
  }
  return files
}

/**
 * The page for "images/a.png" is "images/a.png.page.xhtml", in the same folder as its picture.
 */
const pageOfPicture = (path: string) => `${path}.page.xhtml`

/** Adds to `files` a chapter for each picture that stands in the reading order by itself. */
function followSpine(
  archive: BookArchive,
  book: Tag,
  files: Map<string, EpubFile>,
  pathOf: (item: Tag | undefined) => string | undefined,
): { chapters: EpubFile[]; missingChapterCount: number } {
  const items = new Map(findAll(book, 'item').map((item) => [item.attribs['id']?.trim(), item]))
  // Follows fallbacks until something can be a chapter. The ids already tried end a circle: if "a"
  // falls back to "b" and "b" to "a", the second "a" finds nothing.
  const findChapter = (id: string | undefined, tried: unknown[] = []): EpubFile | undefined => {
    const item = id && !tried.includes(id) ? items.get(id) : undefined
    const file = files.get(pathOf(item) ?? '')
    if (!item || file?.type === 'DOCUMENT') {
      return file
    }
    // A TIFF picture gives way to its fallback if that leads to a chapter, and else gets a page of
    // its own. A PNG never asks for its fallback.
    const standIn =
      file && canBeShown(file) ? undefined : findChapter(item.attribs['fallback'], [...tried, id])
    if (standIn || !file) {
      return standIn
    }
    if (isPicture(file)) {
      const filename = pageOfPicture(file.filename)
      const text = `<body><img src="${escapeHtml(referenceTo(file.filename, filename))}"/></body>`
      const internalId = pageOfPicture(file.internalId)
      // A picture that stands twice in the reading order keeps its first page, so both places give
      // the same object and count as one chapter.
      files.set(filename, files.get(filename) ?? { internalId, type: 'DOCUMENT', filename, text })
      return files.get(filename)
    }
    if (file.type !== 'UNKNOWN') {
      return undefined
    }
    const value = archive.textOf(file.filename)
    // The type is changed on the object in the map, so the file is a chapter for the rest of the
    // import too.
    if (/^\s*</.test(value)) {
      file.type = 'DOCUMENT'
      return file
    }
    if (/^text\/plain/.test(item.attribs['media-type'] ?? '')) {
      return Object.assign(file, { type: 'DOCUMENT', text: toHtml({ value, type: 'text' }) })
    }
    return undefined
  }
  const found = findAll(book, 'spine')
    .flatMap((spine) => findAll(spine, 'itemref'))
    .map(({ attribs }) => findChapter(attribs['idref']?.trim()))
  const chapters = found.filter((chapter) => chapter !== undefined)
  // Without a reading order, that of the list of files is the best there is.
  const listed = [...files.values()].filter(({ type }) => type === 'DOCUMENT')
  // Five places, of which one leads nowhere and one repeats another, give three chapters and one
  // missing: repeats are dropped but not counted. If no place leads anywhere, the list stays empty
  // and openEpub refuses the book.
  return {
    chapters: found.length > 0 ? [...new Set(chapters)] : listed,
    missingChapterCount: found.length - chapters.length,
  }
}

function listLockedFiles(archive: BookArchive): Set<string | undefined> {
  // Names are asked for in lower case, as parseXml gives them, though the file writes
  // "CipherReference" and "URI".
  const list = parseXml(archive.textOf(archive.find('META-INF/encryption.xml') ?? ''))
  return new Set(
    findAll(list, 'cipherreference').map(({ attribs }) => archive.find(attribs['uri'] ?? '')),
  )
}

/**
 * The first match wins, so SVG must stand before the other images, or no file would be a VECTOR.
 */
const TYPES: [RegExp, ChunkType][] = [
  [/^(application\/xhtml\+xml|text\/html)/, 'DOCUMENT'],
  [/^text\/css/, 'STYLE'],
  [/javascript/, 'SCRIPT'],
  [/dtbncx/, 'NAVIGATION'],
  [/smil/, 'SMIL'],
  [/^image\/svg/, 'VECTOR'],
  [/^image\//, 'IMAGE'],
  [/font|opentype/, 'FONT'],
  [/^audio\//, 'AUDIO'],
  [/^video\//, 'VIDEO'],
]

const typeOf = (mediaType = ''): ChunkType | undefined =>
  TYPES.find(([pattern]) => pattern.test(mediaType.trim().toLowerCase()))?.[1]
