import { isUtf8 } from 'node:buffer'
import { posix } from 'node:path'
import { unzipSync } from 'fflate'
import { DOMParser } from 'linkedom'
import type { ChunkType, TocEntry } from '../library/documentTypes'
import { decodeText } from '../saving/decodeText'

export interface EpubFile {
  internalId: string
  type: ChunkType
  /** Path inside the book. */
  filename: string
  bytes: Uint8Array
}

export interface Epub {
  title: string
  author: string
  language: string
  description: string
  publishedDate: string
  files: EpubFile[]
  /** `internalId`s of the texts in reading order. */
  spine: string[]
  toc: TocEntry[]
  cover?: EpubFile
  isProtected: boolean
}

export class BrokenBookError extends Error {}

/** A small file can unpack to more than the machine holds. */
const UNPACKED_SIZE_LIMIT = 500_000_000

export function openEpub(bytes: Uint8Array): Epub {
  const files = unpack(bytes)
  const read = (path: string) => {
    const content = files[path]
    return content && readText(content)
  }
  const packagePath = parseXml(withoutPrefixes(read('META-INF/container.xml')))
    ?.querySelector('rootfile')
    ?.getAttribute('full-path')
  const book = packagePath ? parseXml(withoutPrefixes(read(packagePath))) : undefined
  if (!packagePath || !book) {
    throw new BrokenBookError('The file is no EPUB book.')
  }
  const folder = posix.dirname(packagePath)
  const pathOf = (href: string) => posix.normalize(posix.join(folder, decodePath(href)))

  const items = [...book.querySelectorAll('manifest > item')]
  const coverId = book.querySelector('meta[name="cover"]')?.getAttribute('content')
  const isCover = (item: Element) =>
    item.getAttribute('id') === coverId ||
    (item.getAttribute('properties') ?? '').split(' ').includes('cover-image')
  const contents = items.flatMap((item): EpubFile[] => {
    const filename = pathOf(item.getAttribute('href') ?? '')
    const content = files[filename]
    const internalId = item.getAttribute('id')
    if (!content || !internalId) {
      return []
    }
    const type = typeOf(item.getAttribute('media-type') ?? '', isCover(item))
    return [{ internalId, type, filename, bytes: prepareForApps(type, content) }]
  })
  const spine = [...book.querySelectorAll('spine > itemref')]
    .map((reference) => reference.getAttribute('idref') ?? '')
    .filter((id) =>
      contents.some(({ internalId, type }) => internalId === id && type === 'DOCUMENT'),
    )
  if (spine.length === 0) {
    throw new BrokenBookError('The book has no text.')
  }

  // Names carry a prefix ("dc:title") that selectors would have to escape.
  const metadata = (name: string) =>
    [...(book.querySelector('metadata')?.children ?? [])]
      .find(
        ({ localName, tagName }) =>
          [localName, tagName].includes(`dc:${name}`) || localName === name,
      )
      ?.textContent?.trim() ?? ''
  return {
    title: metadata('title'),
    author: metadata('creator'),
    language: metadata('language'),
    description: metadata('description').replace(/<[^>]*>/g, ''),
    publishedDate: metadata('date'),
    files: contents,
    spine,
    toc: readToc(items, pathOf, read),
    cover: contents.find(({ type }) => type === 'COVER'),
    isProtected: 'META-INF/rights.xml' in files,
  }
}

function unpack(bytes: Uint8Array): Record<string, Uint8Array> {
  let size = 0
  try {
    return unzipSync(bytes, {
      filter: ({ originalSize }) => {
        size += originalSize
        if (size > UNPACKED_SIZE_LIMIT) {
          throw new BrokenBookError('The book is too large.')
        }
        return true
      },
    })
  } catch (error) {
    throw error instanceof BrokenBookError
      ? error
      : new BrokenBookError('The file is no EPUB book.', { cause: error })
  }
}

/** Apps read all text as UTF-8, and chapters as HTML. */
function prepareForApps(type: ChunkType, content: Uint8Array): Uint8Array {
  if (type === 'DOCUMENT') {
    return Buffer.from(closeEmptyElements(readText(content)))
  }
  return type === 'STYLE' ? Buffer.from(readText(content)) : content
}

const VOID_TAGS = new Set(
  'area base br col embed hr img input link meta source track wbr'.split(' '),
)

/** Read as HTML, an `<a id="page-7"/>` stays open and takes in the rest of the chapter. */
const closeEmptyElements = (xhtml: string): string =>
  xhtml.replace(
    /<([a-z][\w:-]*)(\s(?:"[^"<]*"|'[^'<]*'|[^"'<>])*)?\/>/gi,
    (tag, name, rest = '') =>
      VOID_TAGS.has(name.toLowerCase()) ? tag : `<${name}${rest}></${name}>`,
  )

/** UTF-16 begins with its byte-order mark, or else with a "<" that takes two bytes. */
const UTF_16_BY_FIRST_BYTES: Record<string, string> = {
  fffe: 'utf-16le',
  '3c00': 'utf-16le',
  feff: 'utf-16be',
  '003c': 'utf-16be',
}

function readText(content: Uint8Array): string {
  const bytes = Buffer.from(content)
  // Many books were turned into UTF-8 and still name the encoding that they had before.
  const charset = isUtf8(bytes) ? 'utf-8' : undefined
  return decodeText(bytes, UTF_16_BY_FIRST_BYTES[bytes.toString('hex', 0, 2)] ?? charset)
}

/** Newer books list their chapters as a page, older ones in a format of their own. */
function readToc(
  items: Element[],
  pathOf: (href: string) => string,
  read: (path: string) => string | undefined,
): TocEntry[] {
  const navigation = items.find((item) =>
    (item.getAttribute('properties') ?? '').split(' ').includes('nav'),
  )
  const older = items.find((item) => item.getAttribute('media-type') === 'application/x-dtbncx+xml')
  const source = navigation ?? older
  if (!source) {
    return []
  }
  const path = pathOf(source.getAttribute('href') ?? '')
  const page = parseXml(read(path))
  const entries = navigation
    ? [...(page?.querySelector('nav')?.querySelectorAll('li > a') ?? [])].map((link) => ({
        title: link.textContent,
        reference: link.getAttribute('href'),
        level: depthOf(link, 'ol'),
      }))
    : [...(page?.querySelectorAll('navPoint') ?? [])].map((point) => ({
        title: point.querySelector('text')?.textContent,
        reference: point.querySelector('content')?.getAttribute('src'),
        level: depthOf(point, 'navPoint') + 1,
      }))
  return entries.flatMap(({ title, reference, level }): TocEntry[] => {
    const [file, anchor] = decodePath(reference ?? '').split('#')
    if (!file || !title?.trim()) {
      return []
    }
    const target = posix.normalize(posix.join(posix.dirname(path), file))
    const href = anchor ? `${target}#${anchor}` : target
    return [{ title: title.trim(), level, id: href, href }]
  })
}

function depthOf(element: Element, tag: string): number {
  let depth = 0
  for (let above = element.parentElement; above; above = above.parentElement) {
    depth += above.localName === tag ? 1 : 0
  }
  return depth
}

/** Some books hold a bare "%" in their references. */
export function decodePath(reference: string): string {
  try {
    return decodeURIComponent(reference)
  } catch {
    return reference
  }
}

/** "<opf:item>" says the same as "<item>", but selectors don't find it. */
function withoutPrefixes(text: string | undefined): string | undefined {
  return text?.replace(
    /(<\/?)[\w-]+:(?=(?:rootfiles?|package|metadata|meta|manifest|item|spine|itemref)[\s/>])/g,
    '$1',
  )
}

function parseXml(text: string | undefined): Document | undefined {
  return text === undefined
    ? undefined
    : (new DOMParser().parseFromString(text, 'text/xml') as unknown as Document)
}

function typeOf(mediaType: string, isCover: boolean): ChunkType {
  if (isCover) {
    return 'COVER'
  }
  const byMediaType: Record<string, ChunkType> = {
    'application/xhtml+xml': 'DOCUMENT',
    'text/html': 'DOCUMENT',
    'text/css': 'STYLE',
    'text/javascript': 'SCRIPT',
    'application/javascript': 'SCRIPT',
    'application/x-dtbncx+xml': 'NAVIGATION',
    'application/smil+xml': 'SMIL',
    'image/svg+xml': 'VECTOR',
  }
  const byFamily: Record<string, ChunkType> = {
    image: 'IMAGE',
    font: 'FONT',
    audio: 'AUDIO',
    video: 'VIDEO',
  }
  if (mediaType.includes('font') || mediaType.includes('opentype')) {
    return 'FONT'
  }
  return byMediaType[mediaType] ?? byFamily[mediaType.split('/')[0]!] ?? 'UNKNOWN'
}

/** What stands between a chapter's body tags. */
export function bodyOf(bytes: Uint8Array): string {
  const page = Buffer.from(bytes).toString('utf8')
  return page.match(/<body(?:\s[^>]*)?>([\s\S]*?)<\/body\s*>/i)?.[1] ?? page
}
