/** Of an element's text, in letters. */
export interface Size {
  words: number
  /** How many of them stand in links. */
  linked: number
  /** How many stand in lines as long as a sentence, links left out. */
  prose: number
}

export const SENTENCE = 60

const INLINE = new Set(
  `a abbr acronym b bdi bdo big br cite code data del dfn em font g-emoji i img ins kbd label mark math nobr output
  picture q ruby rt s samp small source span strike strong sub sup svg time tt u var wbr`.split(
    /\s+/,
  ),
)
/** Each says as much as some letters. */
const SIGNS = /[\p{sc=Han}\p{sc=Hiragana}\p{sc=Katakana}\p{sc=Hangul}]/gu

export const isInline = (node: Node): boolean =>
  node.nodeType !== 1 || INLINE.has((node as Element).localName)

const countLetters = (text: string): number =>
  text.trim().replace(/\s+/g, ' ').replace(SIGNS, '$&__').length

/** A mere place in the page leads nowhere, and may hold all that follows. */
const LINK = 'a[href], a:not([id], [name])'
/** Whom to call or write to is the text's, unless the letter is one to friends. */
export const CONTACT = '[href^="tel:"], [href^="mailto:"]:not([href^="mailto:?"], [href*="body="])'

/** To the other pages of the same text, as `markOwnPages` finds them. */
export const OWN_PAGE = '[data-own-page]'

export function measureText(root: Element): Map<Element, Size> {
  const sizes = new Map<Element, Size>()
  /** Gives how much the element adds to the line that it stands in. */
  const measure = (element: Element): number => {
    const size = { words: 0, linked: 0, prose: 0 }
    sizes.set(element, size)
    let line = 0
    const endLine = () => {
      size.prose += line > SENTENCE ? line : 0
      line = 0
    }
    for (let node = element.firstChild; node; node = node.nextSibling) {
      if (node.nodeType === 3) {
        const length = countLetters(node.textContent!)
        size.words += length
        line += length
      } else if (node.nodeType === 1) {
        if (!isInline(node)) {
          endLine()
        }
        line += measure(node as Element)
        const inner = sizes.get(node as Element)!
        size.words += inner.words
        size.linked += inner.linked
        size.prose += inner.prose
      }
    }
    if (element.matches(LINK) && !element.matches(CONTACT)) {
      size.linked = element.matches(OWN_PAGE) ? 0 : size.words
      size.prose = 0
      return 0
    }
    if (!isInline(element)) {
      endLine()
    }
    return line
  }
  measure(root)
  return sizes
}
