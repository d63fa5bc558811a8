import { getClosestHTMLElement } from '#/content-frame/dom'
import { isHighlightElement } from '#/content-frame/highlights/markup'
import { findText, toLetters } from '#/content-frame/ranges/findText'
import {
  createCharacterRange,
  createRangeOverContents,
  type DomPosition,
} from '#/content-frame/ranges/ranges'
import { isTextNode } from '#/foundations/documents/documentPredicates'

/** So many tell a line from the others; more of them may have been changed. */
const LETTERS_TO_KNOW = 30

/**
 * A character of the text, or an element such as a picture. Drawing a highlight cuts texts and erasing
 * it joins them, so a character is counted within the document's own element around it.
 */
export class Place {
  private constructor(
    private readonly element: Element,
    private readonly character?: number,
  ) {}

  static at({ node, offset }: DomPosition): Place {
    if (isHighlightElement(node)) {
      const [text] = getOwnTexts(node)
      return Place.at({ node: text ?? node.parentNode!, offset: 0 })
    }
    if (!isTextNode(node)) {
      return new Place(node as Element)
    }
    let element = node.parentElement!
    while (isHighlightElement(element)) {
      element = (element as Element).parentElement!
    }
    const texts = getOwnTexts(element)
    const before = texts.slice(0, Math.max(0, texts.indexOf(node)))
    return new Place(
      element,
      before.reduce((sum, { length }) => sum + length, offset),
    )
  }

  /** Where the target begins. */
  static of(target: Range | Element): Place {
    if (target instanceof Element) {
      return Place.at({ node: target, offset: 0 })
    }
    const { startContainer, startOffset } = target
    const child = startContainer.childNodes[startOffset]
    return Place.at({ node: child ?? startContainer, offset: child ? 0 : startOffset })
  }

  /** In the page as it is now. */
  get position(): DomPosition {
    const texts = this.character === undefined ? [] : getOwnTexts(this.element)
    let offset = this.character ?? 0
    for (const node of texts) {
      if (offset < node.length || node === texts.at(-1)) {
        return { node, offset: Math.min(offset, Math.max(0, node.length - 1)) }
      }
      offset -= node.length
    }
    return { node: this.element, offset: 0 }
  }

  /** Where the same words stand in content that has taken the place of the old. */
  findAgainIn(content: Element, near?: DomPosition): Place | undefined {
    const { node, offset } = this.position
    const rest = createRangeOverContents(this.element.getRootNode())
    rest.setStart(node, offset)
    const found = findText(content, toLetters(rest.toString()).slice(0, LETTERS_TO_KNOW), { near })
    return found && Place.of(found)
  }

  /** Where it begins on the screen; nothing while it is hidden, or no longer in the page. */
  get box(): DOMRect | undefined {
    const { node, offset } = this.position
    if (!isTextNode(node)) {
      return (node as Element).getClientRects()[0]
    }
    // White space that the browser has folded away has no box of its own.
    return getCharacterBox(node, offset) ?? getClosestHTMLElement(node)?.getClientRects()[0]
  }
}

/** Of the first character from there on that is no white space. */
export function getCharacterBox(text: Text, offset: number): DOMRect | undefined {
  const rects = createCharacterRange(text, skipWhiteSpace(text, offset)).getClientRects()
  // After a hyphen at the end of a line, the hyphen's box comes first.
  return rects[rects.length - 1]
}

export function skipWhiteSpace({ data }: Text, offset: number): number {
  let index = offset
  while (index < data.length && /\s/.test(data[index]!)) {
    index++
  }
  return index
}

/** Those that would be its children if no highlight were drawn. */
const getOwnTexts = (element: Node): Text[] =>
  [...element.childNodes].flatMap((child) =>
    isTextNode(child) ? [child] : isHighlightElement(child) ? getOwnTexts(child) : [],
  )
