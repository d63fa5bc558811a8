import { isCustomHighlightChild } from '#/content-frame/highlights/markup'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import type { TtsPosition } from '#/foundations/documents/documentTypes'
import { BLOCK_TAGS } from '#/foundations/text/blockTags'
import { UNREAD_TAGS } from '#/foundations/text/unreadTags'

/** A run of text between the edges of blocks or line breaks. It need not have an element of its own. */
export type SpokenParagraph = Text[]

/** In document order; no more than `limit`. */
export function getSpokenParagraphs(
  container: Element,
  limit = Number.POSITIVE_INFINITY,
): SpokenParagraph[] {
  const paragraphs: SpokenParagraph[] = []
  let texts: Text[] = []
  const endParagraph = () => {
    if (texts.some(({ data }) => /[^\s\u2060]/.test(data))) {
      paragraphs.push(texts)
    }
    texts = []
  }
  const visit = (parent: Node) => {
    for (let node = parent.firstChild; node && paragraphs.length < limit; node = node.nextSibling) {
      const name = (node as Element).localName
      if (node instanceof Text) {
        texts.push(node)
      } else if (BLOCK_TAGS.has(name)) {
        endParagraph()
        visit(node)
        endParagraph()
      } else if (!UNREAD_TAGS.includes(name) && !isCustomHighlightChild(node)) {
        visit(node)
      }
    }
  }
  visit(container)
  endParagraph()
  return paragraphs
}

/** For each paragraph, the element in which it begins. */
export const getSpeakableElements = (container: Element): HTMLElement[] =>
  getSpokenParagraphs(container).map(([first]) => first!.parentElement!)

export const findSpokenParagraph = (
  container: Element,
  { paraIndex = -1 }: TtsPosition,
): SpokenParagraph | undefined => getSpokenParagraphs(container, paraIndex + 1)[paraIndex]

/** Where the word stands in the page; nothing when the text is another one than was read. */
export function findSpokenWord(container: Element, position: TtsPosition): Range | undefined {
  return findWordIn(findSpokenParagraph(container, position) ?? [], position)
}

export function findWordIn(
  paragraph: SpokenParagraph,
  { paraTextPos = 0, word = '' }: TtsPosition,
): Range | undefined {
  const start = locateCharacter(paragraph, paraTextPos)
  const last = locateCharacter(paragraph, paraTextPos + Math.max(1, word.length) - 1)
  return start && last && createRange(start, { node: last.node, offset: last.offset + 1 })
}

/** From its first sign to its last. */
export function getRangeOfParagraph(paragraph: SpokenParagraph): Range {
  const texts = paragraph.filter(({ data }) => data.trim())
  const [first, last] = [texts[0]!, texts.at(-1)!]
  return createRange(
    { node: first, offset: first.data.search(/\S/) },
    { node: last, offset: last.data.trimEnd().length },
  )
}

/** Word joiners are not counted, here or on the server. */
function locateCharacter(texts: Text[], position: number): DomPosition | undefined {
  let remaining = position
  for (const node of texts) {
    const { data } = node
    for (let offset = 0; offset < data.length; offset++) {
      if (data[offset] !== '\u2060' && remaining-- === 0) {
        return { node, offset }
      }
    }
  }
  return undefined
}
