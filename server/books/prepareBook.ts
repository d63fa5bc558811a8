import { DomUtils } from 'htmlparser2'
import { parseLikeBrowser } from '../content/contentDom'
import { sanitiseBookText } from '../content/sanitiseContent'
import type { Chunk, Document, TocEntry } from '../library/documentTypes'
import { escapeHtml } from '../pages/escapeHtml'
import { countWords } from '../saving/countWords'
import { findLanguage } from '../saving/findLanguage'
import { shorten } from '../saving/shorten'
import { startOfDay } from '../saving/startOfDay'
import { tidyLine } from '../saving/tidyLine'
import { embedPictures } from './drawings'
import { endLines, PLACING } from './endLines'
import { findLooks, HEADINGS, keepLooks } from './keepLooks'
import { findUsualSize } from './letterSizes'
import { findAll } from './markup'
import { findRules } from './matchRules'
import { type Epub, type EpubFile, isMedia, isPicture, openEpub } from './openEpub'
import { nameOwnStyles, writeElementStyles } from './ownStyles'
import { pictureSize } from './pictureSize'
import { type BookLayout, listImports, scopeBookStyles } from './scopeBookStyles'
import { showAnswers } from './showAnswers'
import { SIZES, sizePictures } from './sizePictures'
import { type Chapter, tidyChapter, writeBody } from './tidyChapter'

export interface BookToPrepare {
  bytes: Uint8Array
  serverAddress: string
  /** Stands in the addresses of its pictures. */
  pictureKey: string
}

export interface PreparedFile {
  chunk: Omit<Chunk, 'id'>
  bytes: Uint8Array
  isMedia: boolean
  size?: { width: number; height: number }
}

export interface PreparedBook {
  /** Style sheets stand in the order in which they apply. */
  files: PreparedFile[]
  spine: string[]
  /** All chapters, for apps that show the book whole, in UTF-8. */
  html: Uint8Array
  fields: Partial<Document>
  missingChapterCount: number
}

/** An element's own look holds over what the sheets say of it, be it by several classes. */
const OUTWEIGHING = 4

const RIGHT_TO_LEFT_LANGUAGE = /^(ar|ara|he|heb|iw|fa|fas|per|ur|urd|yi|ps|sd|ug|dv|ckb|syr)\b/i

/**
 * Takes a book apart into the files that apps load one by one.
 *
 * @throws UnreadableFileError
 */
export function prepareBook({ bytes, serverAddress, pictureKey }: BookToPrepare): PreparedBook {
  const book = openEpub(bytes)
  const namesOfMedia = new Map(
    book.files.filter(isMedia).map((file) => [file.filename, encodeURIComponent(file.internalId)]),
  )
  const addressOf = (path: string) =>
    `${serverAddress}/ombrel/pcei/${pictureKey}/${namesOfMedia.get(path)}`

  const chapters = tidyChapters(book)
  const direction = findDirection(book, [...chapters.values()])
  const joined: string[] = []
  const texts = [...chapters].map(([file, chapter]) => {
    const pictures = chapter.pictures.filter(({ path }) => namesOfMedia.has(path))
    // By these marks a highlight stores the address of a picture, in place of the picture.
    for (const { element, path } of pictures) {
      element.attribs['data-qv-ek'] = pictureKey
      element.attribs['data-qv-filename'] = namesOfMedia.get(path)!
    }
    // Apps load pictures, and leave these to the page.
    for (const { element, path } of chapter.players) {
      if (namesOfMedia.has(path)) {
        element.attribs['src'] = addressOf(path)
      }
    }
    const prepared = prepareChapter(file, chapter, direction)
    for (const { element, attribute, path } of pictures) {
      element.attribs[attribute] = addressOf(path)
    }
    joined.push(writeMarkedChapter(chapter, file.filename))
    return prepared
  })

  const sheets = orderSheets(book, [...chapters.values()])
  const others = book.files.filter((file) => !chapters.has(file) && !sheets.has(file))
  const layout = readLayout(book, sheets, chapters)
  return {
    files: [
      ...texts,
      ...[...sheets].map((file) =>
        prepareFile(file, scopeBookStyles(book.archive.textOf(file.filename), layout)),
      ),
      ...prepareOwnStyles(layout, chapters),
      ...others.map((file) => prepareOtherFile(book, file)),
    ],
    spine: [...chapters.keys()].map(({ internalId }) => internalId),
    html: new TextEncoder().encode(joined.join('\n')),
    fields: {
      title: shorten(book.title, 350),
      author: shorten(book.author, 250),
      summary: shorten(book.description, 2000),
      language: findLanguage(readWords(joined.join(' ')), book.language),
      published_date: startOfDay(book.publishedDate),
      image_url: book.cover ? addressOf(book.cover.filename) : '',
      word_count: texts.reduce((sum, { chunk }) => sum + chunk.word_count, 0),
      source_specific_data: {
        epub: {
          is_chunked: true,
          is_drm_protected: book.isProtected,
          toc: book.toc.length > 0 ? book.toc : listHeadings(chapters),
        },
      },
    },
    missingChapterCount: book.missingChapterCount,
  }
}

/** The contents of a book that brings no list of them. */
function listHeadings(chapters: Map<EpubFile, Chapter>): TocEntry[] {
  const entries = [...chapters].flatMap(([{ filename }, { body }]) => {
    const [heading] = findAll(body, ...HEADINGS)
    const title = heading && tidyLine(DomUtils.getText(heading))
    return title
      ? { title, level: HEADINGS.indexOf(heading.name) + 1, id: filename, href: filename }
      : []
  })
  const highest = Math.min(...entries.map(({ level }) => level))
  return entries.map((entry) => ({ ...entry, level: entry.level - highest + 1 }))
}

const readWords = (html: string): string => html.replace(/<[^>]*>|&\w+;/g, ' ')

/** As many as the apps find in a chapter once they have put it on their page. */
export function countTopLevelNodes(body: string): number {
  return parseLikeBrowser(sanitiseBookText(body)).childNodes.length
}

/** Notes that the text or the contents link to may be left out of the reading order: they follow it. */
function tidyChapters(book: Epub): Map<EpubFile, Chapter> {
  const texts = new Map(
    book.files.filter(({ type }) => type === 'DOCUMENT').map((file) => [file.filename, file]),
  )
  const listed = book.toc.flatMap(({ href }) => texts.get(href?.split('#')[0] ?? '') ?? [])
  const files = new Set([...book.chapters, ...listed])
  const chapters = new Map<EpubFile, Chapter>()
  const placing = findRules(book, PLACING)
  const sizes = findRules(book, SIZES)
  const looks = findLooks(book)
  for (const file of files) {
    const chapter = tidyChapter(book, file)
    sizePictures(chapter, sizes, book.archive)
    showAnswers(chapter, placing)
    nameOwnStyles(chapter)
    endLines(chapter, placing)
    keepLooks(chapter, looks)
    chapters.set(file, chapter)
    for (const path of chapter.links) {
      files.add(texts.get(path) ?? file)
    }
  }
  return chapters
}

function readLayout(
  { archive, hasFixedLayout }: Epub,
  sheets: Set<EpubFile>,
  chaptersByFile: Map<EpubFile, Chapter>,
): BookLayout {
  const chapters = [...chaptersByFile.values()]
  const styles = [...sheets].map(({ filename }) => archive.textOf(filename))
  const ownStyles = new Set(chapters.map((chapter) => chapter.ownStyles))
  const elementStyles = writeElementStyles(joinElementStyles(chapters))
  const bodies = chapters.map(({ body }) => body)
  const pathsByClass = new Map<string, string[]>()
  for (const [{ filename }, { body }] of chaptersByFile) {
    for (const word of new Set(body.attribs['class']?.split(/\s+/).filter(Boolean))) {
      pathsByClass.set(word, [...(pathsByClass.get(word) ?? []), filename])
    }
  }
  return {
    hasFixedLayout,
    usualSize: findUsualSize([...styles, ...ownStyles, elementStyles], bodies),
    chaptersByClass: new Map(
      [...pathsByClass].map(([word, paths]) => [
        word,
        paths.length < chapters.length ? paths : undefined,
      ]),
    ),
  }
}

const joinElementStyles = (chapters: Chapter[]) =>
  new Map(chapters.flatMap(({ elementStyles }) => [...elementStyles]))

/** One last sheet for the rules that chapters bring along, each kept to its own chapter. */
function prepareOwnStyles(layout: BookLayout, chapters: Map<EpubFile, Chapter>): PreparedFile[] {
  const pathsByStyles = new Map<string, string[]>()
  for (const [{ filename }, { ownStyles }] of chapters) {
    if (ownStyles) {
      pathsByStyles.set(ownStyles, [...(pathsByStyles.get(ownStyles) ?? []), filename])
    }
  }
  const elementStyles = joinElementStyles([...chapters.values()])
  const css = [
    ...[...pathsByStyles].map(([styles, paths]) => scopeBookStyles(styles, layout, paths)),
    scopeBookStyles(writeElementStyles(elementStyles, OUTWEIGHING), layout),
  ]
    .filter(Boolean)
    .join('\n')
  const filename = 'styles of the chapters.css'
  return css ? [prepareFile({ internalId: filename, type: 'STYLE', filename }, css)] : []
}

/** For chapters that name none, such as a cover: pages turn the same way all through a book. */
function findDirection({ language }: Epub, chapters: Chapter[]): 'rtl' | undefined {
  const rightToLeft = chapters.filter(({ direction }) => direction === 'rtl')
  return RIGHT_TO_LEFT_LANGUAGE.test(language) || rightToLeft.length > chapters.length / 2
    ? 'rtl'
    : undefined
}

function prepareFile(file: EpubFile, content: string | Uint8Array): PreparedFile {
  const { internalId, type, filename } = file
  const bytes = typeof content === 'string' ? new TextEncoder().encode(content) : content
  return {
    chunk: { internal_id: internalId, type, filename, html_child_node_count: null, word_count: 0 },
    bytes,
    isMedia: isMedia(file),
    size: pictureSize(bytes),
  }
}

function prepareChapter(file: EpubFile, chapter: Chapter, bookDirection?: string): PreparedFile {
  const { id, direction = bookDirection } = chapter
  const attributes = Object.entries({ id, dir: direction })
    .map(([name, value]) => (value ? ` ${name}="${escapeHtml(value)}"` : ''))
    .join('')
  const body = writeBody(chapter)
  const prepared = prepareFile(file, `<html><body${attributes}>${body}</body></html>`)
  prepared.chunk.html_child_node_count = countTopLevelNodes(body)
  prepared.chunk.word_count = countWords(readWords(body))
  return prepared
}

/** Apps apply every sheet that they get, and load every text before they show the first. */
function prepareOtherFile({ archive }: Epub, file: EpubFile): PreparedFile {
  const { type, filename } = file
  if (isPicture(file) && /\.svg$/i.test(filename)) {
    const drawing = archive.textOf(filename).replace(/^<\?xml[^>]*>/, '')
    return prepareFile(file, embedPictures(drawing, filename, archive))
  }
  const isUnused = type === 'STYLE' || type === 'DOCUMENT'
  return prepareFile(isUnused ? { ...file, type: 'UNKNOWN' } : file, archive.bytesOf(filename))
}

/** In the order of the chapters' links, each after those that it takes in. */
function orderSheets({ archive, files }: Epub, chapters: Chapter[]): Set<EpubFile> {
  const unseen = new Map(
    files.filter(({ type }) => type === 'STYLE').map((file) => [file.filename, file]),
  )
  const sheets = new Set<EpubFile>()
  const add = (path: string) => {
    const file = unseen.get(path)
    if (file) {
      unseen.delete(path)
      for (const reference of listImports(archive.textOf(path))) {
        add(archive.find(reference, path) ?? '')
      }
      sheets.add(file)
    }
  }
  chapters.flatMap((chapter) => chapter.sheets).forEach(add)
  return sheets
}

/** In a book that is shown whole, the table of contents finds a chapter by its heading. */
function writeMarkedChapter(chapter: Chapter, filename: string): string {
  const [heading] = findAll(chapter.body, ...HEADINGS)
  if (!heading) {
    return `<section data-qv-epub-toc="${escapeHtml(filename)}">${writeBody(chapter)}</section>`
  }
  heading.attribs['data-qv-epub-toc'] = filename
  return writeBody(chapter)
}
