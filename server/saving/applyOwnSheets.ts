import { findLooks, type Look } from './findLooks'
import { isInline } from './measureText'
import { removeMarginNumbers } from './removeMarginNumbers'
import { writeBeginnings } from './writeBeginnings'

const SHOWN = /line-through|\bsu(b|per)\b|(lower|upper)-|^(pre|break-spaces|normal|nowrap)/
const OWN_LINE = /^(block|flex|grid|list-item)/
const BOX_IN_LINE = /^inline-/
const BESIDE_LINES = /left|right|absolute|fixed/
/** A site gives its links, headings and quotations a look that says nothing more. */
const WORDS = 'dd, div, li, p, span, td'
const BESIDE_WORDS = 'a, blockquote, figure, h1, h2, h3, h4, h5, h6, pre'

/**
 * Apps show a page without its sheet, which may say alone what is struck out, where a line of a poem ends, which
 * letter a clause has, and what holds: "2.1 (b)" or a tick in a table.
 */
export function applyOwnSheets(document: ParentNode): void {
  const { looks, beginnings } = findLooks(document)
  removeMarginNumbers(looks)
  // In a serial, it tells readers of stolen copies where the text is from.
  for (const [line, { display, speak }] of looks) {
    if (display === 'none' && speak === 'never' && line.matches('.chapter-content *')) {
      line.remove()
    }
  }
  for (const [element, look] of looks) {
    const own = element.getAttribute('style') ?? ''
    for (const [name, value] of Object.entries(look)) {
      if (isShown(element, name, looks) && !own.includes(name)) {
        element.setAttribute('style', `${name}:${value};${element.getAttribute('style') ?? ''}`)
      }
    }
  }
  if (beginnings.size > 0) {
    writeBeginnings(document, looks, beginnings)
  }
}

function isShown(element: Element, name: string, looks: Map<Element, Look>): boolean {
  const { [name]: value = '', float, position } = looks.get(element)!
  if (name.startsWith('font-')) {
    return element.matches(WORDS) && !element.closest(BESIDE_WORDS)
  }
  if (name === 'display') {
    const isInRow = /flex|grid/.test(looks.get(element.parentElement!)?.['display'] ?? '')
    const isBeside = isInRow || BESIDE_LINES.test(`${float} ${position}`)
    const isLine = OWN_LINE.test(value) && !isBeside
    return isInline(element) && (isLine || BOX_IN_LINE.test(value))
  }
  return SHOWN.test(value)
}
