import { isHighlightElement } from '#/content-frame/highlights/markup'
import { createRange, type DomPosition } from '#/content-frame/ranges/ranges'
import { getTextNodes } from '#/content-frame/ranges/textNodes'

/** Phones type the straight ones, books print the others. */
const QUOTATION_MARKS = ["'\u2018\u2019\u201a\u201b", '"\u201c\u201d\u201e\u201f']

/** A blank, a mark or a letter, in every way that looks the same to the reader. */
function spell(part: string): string {
  if (/\s/.test(part)) {
    return '\\s+'
  }
  const marks = QUOTATION_MARKS.find((group) => group.includes(part))
  return marks ? `[${marks}]` : part.replace(/[.*+?^${}()|[\]\\]/, '\\$&')
}

/** The source may break its lines anywhere, and its soft hyphens are not seen. */
function makePattern(query: string): RegExp {
  const parts = query.match(/\s+|[^\s\u00ad]/g) ?? [query]
  return new RegExp(parts.map(spell).join('\u00ad*'), 'gi')
}

/**
 * Every place where the query stands, in any case. Never across two texts of the document:
 * "<b>f</b>ind" holds no "find". What highlights have cut apart is still one text.
 */
export function findMatches(query: string, container: HTMLElement): Range[] {
  const pattern = makePattern(query)
  return getUntouchedTexts(container).flatMap((pieces) => {
    const text = pieces.map(({ data }) => data).join('')
    return [...text.matchAll(pattern)].map(({ index, 0: { length } }) => {
      const last = locate(pieces, index + length - 1)
      return createRange(locate(pieces, index), { ...last, offset: last.offset + 1 })
    })
  })
}

/** Each text with all the pieces that it is in now. */
function getUntouchedTexts(container: HTMLElement): Text[][] {
  const texts: Text[][] = []
  let previous: Node | undefined
  for (const piece of getTextNodes(container)) {
    let outermost: Node = piece
    while (isHighlightElement(outermost.parentNode)) {
      outermost = outermost.parentNode
    }
    if (outermost === previous || outermost.previousSibling === previous) {
      texts.at(-1)!.push(piece)
    } else {
      texts.push([piece])
    }
    previous = outermost
  }
  return texts
}

function locate(pieces: Text[], character: number): DomPosition {
  let index = 0
  let offset = character
  while (offset >= pieces[index]!.length) {
    offset -= pieces[index++]!.length
  }
  return { node: pieces[index]!, offset }
}
