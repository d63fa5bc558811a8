import { getChunkIdToContainerMap } from '#/content-frame/chunks/chunkedContent'
import { makeWebviewLogger } from '#/content-frame/diagnostics/logging'
import { closestWith, parseInertHtml } from '#/content-frame/dom'
import type { HighlightToDraw } from '#/content-frame/messages'
import { getOpenDocumentOrThrow } from '#/content-frame/opening/openDocument'
import { deserializeCanonicalRange } from '#/content-frame/positions/canonicalPositions'
import { estimatePosition } from '#/content-frame/positions/estimatePosition'
import { contractRange } from '#/content-frame/ranges/contractRange'
import {
  findText,
  type SpellImage,
  type Surroundings,
  spellRange,
  toLetters,
} from '#/content-frame/ranges/findText'
import { createRangeOverContents, getCharacterOffset } from '#/content-frame/ranges/ranges'
import { Category } from '#/foundations/documents/documentEnums'
import { UNCHUNKED_DOCUMENT_CHUNK_ID } from '#/foundations/documents/documentTypes'

const logger = makeWebviewLogger('findHighlightRange')

/** All that is stored to find a highlight again. */
export type Passage = Omit<HighlightToDraw, 'id'>

/**
 * Where the passage stands now. Its location alone doesn't tell: it was counted in the text as it was
 * then, and comes out a little differently with other highlights in the same paragraph. So what is
 * there must be what was highlighted; else the nearest place that is counts.
 */
export function findHighlightRange(passage: Passage): Range | undefined {
  const { content, html, location } = passage
  const { container } = getOpenDocumentOrThrow()
  // Only the first range of a location is drawn.
  const serialized = location.split('|')[0]!
  const located = readRange(serialized, container)
  if (content === null) {
    return located
  }
  const inOtherLook = findInOtherLook(passage, located)
  const search = (text: string, spellImage?: SpellImage) =>
    findText(container, text, {
      near: estimatePosition(serialized.split(',')[0]!, container),
      surroundings: inOtherLook && getSurroundings(inOtherLook, spellImage),
      spellImage,
    })

  const spelling = html === null ? undefined : spellWithImages(html, content)
  const letters = toLetters(content)
  const hasItsText = located && !inOtherLook && toLetters(located.toString()) === letters
  const hasItsImages = (range: Range) =>
    !spelling || spellRange(range, spelling.spellImage) === spelling.letters

  const found = hasItsText
    ? located
    : (search(content) ?? (located && hasGrown(located, letters) ? located : undefined))
  const isSettled = found ? hasItsImages(found) : letters !== ''
  if (isSettled || !spelling) {
    return found
  }
  // When its pictures have changed, the text still counts.
  return search(spelling.letters, spelling.spellImage) ?? found
}

/** Where a passage was highlighted in the other look of a mail. Paths are counted differently there. */
function findInOtherLook(passage: Passage, located: Range | undefined): Range | undefined {
  const { category, container } = getOpenDocumentOrThrow()
  if (category !== Category.Email || (located && isAsStored(located, container, passage))) {
    return undefined
  }
  const root = getChunkIdToContainerMap().get(UNCHUNKED_DOCUMENT_CHUNK_ID)?.getOtherLook()
  const range = root && readRange(passage.location.split('|')[0]!, root)
  return range && isAsStored(range, root, passage) ? range : undefined
}

const isAsStored = (range: Range, root: Node, { content, offset }: Passage): boolean =>
  toLetters(range.toString()) === toLetters(content ?? '') &&
  getCharacterOffset(range, root) === offset

function getSurroundings(range: Range, spellImage?: SpellImage): Surroundings {
  const root = closestWith(range.startContainer, ({ parentNode }) => !parentNode)!
  const [before, after] = [createRangeOverContents(root), createRangeOverContents(root)]
  before.setEnd(range.startContainer, range.startOffset)
  after.setStart(range.endContainer, range.endOffset)
  return [spellRange(before, spellImage), spellRange(after, spellImage)]
}

const leaveOutSigns = (letters: string): string => letters.replace(/[^\p{L}\p{N}]/gu, '')

/** The page has grown since, also in the middle of the passage, or somebody has corrected its commas. */
function hasGrown(range: Range, letters: string): boolean {
  const [present, marked] = [toLetters(range.toString()), letters].map(leaveOutSigns) as [
    string,
    string,
  ]
  let same = 0
  while (same < marked.length && present[same] === marked[same]) {
    same++
  }
  return marked !== '' && present.length >= marked.length && present.endsWith(marked.slice(same))
}

function readRange(serialized: string, container: HTMLElement): Range | undefined {
  try {
    return contractRange(deserializeCanonicalRange(serialized, container))
  } catch (error) {
    logger.debug('The location of a highlight is not in the text', { error: String(error) })
    return undefined
  }
}

/** Letters of no script. The first stands for every picture that the passage doesn't have. */
const FIRST_IMAGE_LETTER = 0xe000

/** A book's picture has another address in the page than in what is stored. */
const getImageName = (image: Element) =>
  image.getAttribute('data-qv-filename') ?? image.getAttribute('src')

/** Nothing when the HTML says something else than the text, as it may from other clients. */
function spellWithImages(
  html: string,
  content: string,
): { letters: string; spellImage: SpellImage } | undefined {
  const fragment = parseInertHtml(html)
  if (toLetters(fragment.textContent) !== toLetters(content)) {
    return undefined
  }
  const images = [...fragment.querySelectorAll('img')]
  const names = images.map(getImageName)
  const spellImage: SpellImage = (image) =>
    String.fromCharCode(FIRST_IMAGE_LETTER + 1 + names.indexOf(getImageName(image)))
  for (const image of images) {
    image.replaceWith(spellImage(image))
  }
  return { letters: toLetters(fragment.textContent), spellImage }
}
