import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'
import type { TtsPosition } from '#/foundations/documents/documentTypes'

/** The server numbers the paragraphs that it reads aloud by the same rule. */
const PARAGRAPHS = 'p,li,h1,h2,h3,h4,h5,h6,blockquote,pre,td,th,dt,dd,figcaption'

/** The innermost paragraphs with text in them, in document order. */
export const getSpeakableElements = (container: Element): HTMLElement[] =>
  [...container.querySelectorAll<HTMLElement>(PARAGRAPHS)].filter(
    (element) => element.textContent?.trim() && !element.querySelector(PARAGRAPHS),
  )

/** Where the word stands in the page; nothing when the text is another one than was read. */
export function findSpokenWord(
  container: Element,
  { paraIndex, paraTextPos = 0, word = '' }: TtsPosition,
): Range | undefined {
  const paragraph = getSpeakableElements(container)[paraIndex ?? -1]
  const texts = paragraph ? getTextNodes(paragraph) : []
  const start = locateCharacter(texts, paraTextPos)
  const last = locateCharacter(texts, paraTextPos + Math.max(1, word.length) - 1)
  return start && last && createRange(start, { node: last.node, offset: last.offset + 1 })
}

/** The word joiners of a highlight's handles were not there when the text was read. */
function locateCharacter(texts: Text[], position: number): DomPosition | undefined {
  let remaining = position
  for (const node of texts) {
    for (let offset = 0; offset < node.length; offset++) {
      if (node.data[offset] !== '\u2060' && remaining-- === 0) {
        return { node, offset }
      }
    }
  }
  return undefined
}
