import { bodyOf, chunkFileName } from '../books/importEpub'
import { parseLikeBrowser } from '../content/contentDom'
import { countBefore } from '../content/locateText'
import { nonTextTags, sanitiseBookText } from '../content/sanitiseContent'
import type { Content, Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import type { ServerContext } from '../serverContext'
import { getStart, getTextOffset } from './inReadingOrder'

/**
 * The highlights, each with an offset that counts the whole text before it: one that was made on a page of a PDF
 * counts in that page, and one in a chunked book only the chapters that the app had loaded.
 */
export async function placeInText(
  server: ServerContext,
  library: Library,
  highlights: Document[],
  content: Content | undefined,
): Promise<Document[]> {
  return content?.spine
    ? placeInBook(server, library, highlights, content)
    : highlights.map((highlight) => ({ ...highlight, offset: getTextOffset(highlight, content) }))
}

async function placeInBook(
  server: ServerContext,
  library: Library,
  highlights: Document[],
  { spine = {}, manifest = {} }: Content,
): Promise<Document[]> {
  const offsets = new Map<Document, number>()
  let nodesBefore = 0
  let textBefore = 0
  for (const name of Object.values(spine)) {
    const chunk = library.chunks.get(manifest[name]?.id ?? '')
    const bytes = chunk && (await server.files.read(library.accountId, chunkFileName(chunk.id)))
    const body = bytes ? bodyOf(bytes) : ''
    const nodeCount = chunk?.html_child_node_count ?? 0
    let root: Node | undefined
    for (const highlight of highlights) {
      const [node = 0, ...path] = getStart(highlight)
      const index = node - nodesBefore
      if (index >= 0 && index < nodeCount) {
        root ??= parseLikeBrowser(sanitiseBookText(body))
        offsets.set(highlight, textBefore + countBefore(root, [index, ...path]))
      }
    }
    nodesBefore += nodeCount
    textBefore += countText(body)
  }
  return highlights.map((highlight) => ({ ...highlight, offset: offsets.get(highlight) ?? 0 }))
}

const NO_TEXT = new RegExp(`<(${nonTextTags.join('|')})[\\s>].*?</\\1>`, 'gs')

/** As long as the text of the parsed chapter, in a fraction of the time. */
const countText = (html: string): number =>
  html
    .replace(NO_TEXT, '')
    .replace(/<[^>]*>/g, '')
    .replace(/&#?\w+;/g, '_').length
