import { minBy } from 'lodash-es'
import { parseUrl } from '../../src/foundations/text/parseUrl'
import { blocksOf, parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import { writeInLine } from '../content/writeInLine'
import { describeHighlight, highlightsOf } from '../export/annotationsOf'
import { placeInText } from '../export/placeInText'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { rawFileName } from '../pdfs/rawFile'
import { readPdf } from '../pdfs/readPdf'
import type { ServerContext } from '../serverContext'
import { sentencesOf, wordsOf } from './textFilters'

/** What in a document is asked about. */
export interface Focus {
  highlightId?: string
  /** Markdown. */
  selection?: string
  /** The paragraphs around the selection. */
  surroundings?: string
  /** The answer is looked for in the page, so the document's HTML keeps its own words. */
  isForPage?: boolean
}

/** So many letters before and after the selection are enough of a long paragraph. */
const REACH = 750

export type PromptValues = Awaited<ReturnType<typeof getPromptValues>>

/** The variables of a prompt's template. */
export async function getPromptValues(
  server: ServerContext,
  library: Library,
  document: Document,
  { highlightId, selection = '', surroundings = '', isForPage = false }: Focus = {},
) {
  const corrected: Document = { ...document, ...document.overrides }
  const ownHtml = await htmlOf(server, library, document)
  const html = writeInLine(ownHtml)
  const root = parseFragment(ownHtml)
  const text = root.textContent ?? ''
  const blocks = blocksOf(html === ownHtml ? root : parseFragment(html))
  const content = blocks.join('\n\n')
  const textRecord = library.contents.get(String(document.parsed_doc_id))?.value
  const describe = (highlight: Document) => ({
    // A model would repeat backslashes.
    ...describeHighlight(library, highlight, (markdown) => markdown),
    position: positionOf(
      content,
      highlight.content ?? '',
      // Blanks are others in the page.
      ((highlight.offset ?? 0) * content.length) / (text.length || 1),
    ),
  })
  const highlights = await placeInText(server, library, highlightsOf(library, document), textRecord)
  const words = withoutMarks(selection)
  // A highlight that was made just now may not have been synced yet.
  const stored = highlights.find(({ id }) => id === highlightId)
  const told = surroundings === selection ? '' : surroundings
  const place = stored
    ? signsOf(text.slice(0, stored.offset)).length
    : signsOf(text).indexOf(signsOf(withoutMarks(told)).slice(0, 80))
  const nearest = findNear(blocks, words, place)
  // The page knows the paragraph for certain, but tells only the beginning of a long one, or of a text without any.
  const isElsewhere =
    signsOf(withoutMarks(told)).includes(signsOf(words)) &&
    !signsOf(withoutMarks(told)).startsWith(signsOf(nearest?.piece.slice(0, 40) ?? ''))
  const around = isElsewhere ? undefined : nearest
  const paragraph =
    around?.piece.slice(Math.max(0, around.index - REACH), around.index + words.length + REACH) ||
    told ||
    selection
  const sentence = around
    ? findNear(sentencesOf(around.piece), words, place - around.start)
    : findNear(sentencesOf(paragraph), words, 0)
  return {
    document: {
      title: corrected.title ?? '',
      author: corrected.author ?? '',
      domain: parseUrl(document.url ?? '')?.hostname ?? '',
      content,
      html: isForPage ? ownHtml : html,
      summary: corrected.generated_summary || corrected.summary || '',
      note: document.notes ?? '',
      length: wordsOf(content).length,
    },
    selection,
    'selection.paragraph': paragraph,
    'selection.sentence': sentence?.piece || selection,
    highlight: stored
      ? describe(stored)
      : {
          content: selection,
          note: '',
          tags: [],
          position: nearest
            ? (100 * (content.indexOf(nearest.piece) + nearest.index)) / content.length
            : 0,
        },
    highlights: highlights.map(describe),
  }
}

async function htmlOf(server: ServerContext, library: Library, document: Document) {
  const contentId = String(document.parsed_doc_id)
  const html = library.contents.get(contentId)?.value.html
  if (html || document.category !== 'pdf') {
    // What a picture holds is long, and no words.
    return sanitiseContent(html ?? '').replace(/(<img[^>]*) src="data:[^"]*"/g, '$1')
  }
  // A PDF has no HTML until somebody wants to see it as text; one that can't be read has no text.
  const bytes = await server.files.read(library.accountId, rawFileName(contentId))
  return (bytes && (await readPdf(bytes).catch(() => undefined))?.html) || ''
}

const tidy = (text: string) => text.replace(/\s+/g, ' ').trim()

const LINK = /!?\[((?:[^[\]]|\[[^[\]]*\])*)\]\((?:[^()]|\([^()]*\))*\)/g

const withoutMarks = (markdown: string) => tidy(markdown.replace(LINK, '$1').replace(/[*\\`]/g, ''))

/** Without what differs between a page, its plain text and Markdown: blanks, brackets, and how numbers are written. */
const signsOf = (text: string) => text.normalize('NFKC').replace(/[\s()[\]/⁄^_√−-]/g, '')

/** Of the pieces of a text, the one in which the words stand nearest to a place. */
function findNear(pieces: string[], words: string, place: number) {
  const wanted = signsOf(words)
  let end = 0
  const found = pieces.flatMap((piece) => {
    const start = end
    const signs = signsOf(piece)
    end += signs.length
    const places: number[] = []
    for (
      let at = wanted ? signs.indexOf(wanted) : -1;
      at >= 0;
      at = signs.indexOf(wanted, at + 1)
    ) {
      places.push(at)
    }
    return places.map((at) => ({ piece, start, at, distance: Math.abs(start + at - place) }))
  })
  const nearest = minBy(found, 'distance')
  return nearest && { ...nearest, index: findSign(nearest.piece, nearest.at) }
}

/** Where in a text that one of its signs stands. */
function findSign(text: string, sign: number): number {
  let [first, last] = [0, text.length]
  while (first < last) {
    const middle = Math.ceil((first + last) / 2)
    if (signsOf(text.slice(0, middle)).length <= sign) {
      first = middle
    } else {
      last = middle - 1
    }
  }
  return first
}

/** In per cent. A passage that occurs more than once is looked for near its offset. */
function positionOf(content: string, passage: string, offset = 0): number {
  const start = tidy(passage.split('\n')[0]!).slice(0, 80)
  const places = [content.indexOf(start, offset), content.lastIndexOf(start, offset)]
  const [place = offset] = places
    .filter((at) => at >= 0)
    .sort((a, b) => Math.abs(a - offset) - Math.abs(b - offset))
  return Math.min(100, (100 * place) / (content.length || 1))
}
