import { minBy } from 'lodash-es'
import { blocksOf, parseFragment } from '../content/contentDom'
import { sanitiseContent } from '../content/sanitiseContent'
import { describeHighlight, highlightsOf } from '../export/annotationsOf'
import type { Document } from '../library/documentTypes'
import type { Library } from '../library/library'
import { placeInText } from '../pdfs/placeInText'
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
}

/** So many letters before and after the selection are enough of a long paragraph. */
const REACH = 750

export type PromptValues = Awaited<ReturnType<typeof getPromptValues>>

/** The variables of a prompt's template. */
export async function getPromptValues(
  server: ServerContext,
  library: Library,
  document: Document,
  { highlightId, selection = '', surroundings = '' }: Focus = {},
) {
  const corrected: Document = { ...document, ...document.overrides }
  const html = await htmlOf(server, library, document)
  const root = parseFragment(html)
  const text = root.textContent ?? ''
  const blocks = blocksOf(root)
  const content = blocks.join('\n\n')
  const textRecord = library.contents.get(String(document.parsed_doc_id))?.value
  const describe = (highlight: Document) => ({
    ...describeHighlight(library, highlight),
    position: positionOf(
      content,
      highlight.content ?? '',
      // Blanks are others in the page.
      (placeInText(highlight, textRecord) * content.length) / (text.length || 1),
    ),
  })
  const highlights = highlightsOf(library, document)
  const words = withoutMarks(selection)
  // A highlight that was made just now may not have been synced yet.
  const stored = highlights.find(({ id }) => id === highlightId)
  const place = stored ? countSigns(text.slice(0, placeInText(stored, textRecord))) : 0
  const told = surroundings === selection ? '' : surroundings
  const nearest = findNear(blocks, words, place)
  // The page knows the paragraph for certain, but tells only the beginning of a long one, or of a text without any.
  const isElsewhere =
    withoutMarks(told).includes(words) &&
    !withoutMarks(told).startsWith(nearest?.piece.slice(0, 40) ?? '')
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
      domain: URL.canParse(document.url ?? '') ? new URL(document.url!).hostname : '',
      content,
      html,
      summary: corrected.generated_summary || corrected.summary || '',
      note: document.notes ?? '',
      length: wordsOf(content).length,
    },
    selection,
    'selection.paragraph': paragraph,
    'selection.sentence': sentence?.piece || selection,
    highlight: stored
      ? describe(stored)
      : { content: selection, note: '', tags: [], position: positionOf(content, words) },
    highlights: highlights.map(describe),
  }
}

async function htmlOf(server: ServerContext, library: Library, document: Document) {
  const contentId = String(document.parsed_doc_id)
  const html = library.contents.get(contentId)?.value.html
  if (html || document.category !== 'pdf') {
    return sanitiseContent(html ?? '')
  }
  // A PDF has no HTML until somebody wants to see it as text; one that can't be read has no text.
  const bytes = await server.files.read(library.accountId, rawFileName(contentId))
  return (bytes && (await readPdf(bytes).catch(() => undefined))?.html) || ''
}

const tidy = (text: string) => text.replace(/\s+/g, ' ').trim()

const LINK = /!?\[((?:[^[\]]|\[[^[\]]*\])*)\]\((?:[^()]|\([^()]*\))*\)/g

const withoutMarks = (markdown: string) => tidy(markdown.replace(LINK, '$1').replace(/[*\\`]/g, ''))

/** Blanks count differently in the text that prompts are given. */
const countSigns = (text: string) => text.replace(/\s+/g, '').length

/** Of the pieces of a text, the one in which the words stand nearest to a place. */
function findNear(pieces: string[], words: string, place: number) {
  let end = 0
  const found = pieces.flatMap((piece) => {
    const start = end
    end += countSigns(piece)
    let index = -words.length
    let at = start - countSigns(words)
    return (words ? piece.split(words) : []).slice(0, -1).map((before) => {
      index += words.length + before.length
      at += countSigns(words + before)
      return { piece, start, index, distance: Math.abs(at - place) }
    })
  })
  return minBy(found, 'distance')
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
