import { isInline } from '../saving/measureText'
import { renameElement } from '../saving/renameElement'
import { keepFaces, markWords } from './keepFaces'

const STYLES: [RegExp, string, string][] = [
  [/text-decoration[^;]*line-through/i, 's', 's, del'],
  [/vertical-align:\s*super/i, 'sup', 'sup'],
  [/vertical-align:\s*sub(?!e|p)/i, 'sub', 'sub'],
]

const LETTERS = /list-style[^;]*(lower|upper)-(alpha|latin|roman)/i

/** The `type` of a list for what a sheet calls its numbers. */
export function readListType(style: string): string | undefined {
  const [, letters, kind] = LETTERS.exec(style) ?? []
  const type = kind?.toLowerCase() === 'roman' ? 'i' : 'a'
  return letters && (letters.toLowerCase() === 'upper' ? type.toUpperCase() : type)
}

/**
 * Apps show no styles of a page, but what is struck out no longer holds, a raised 2 is a square, who looks for (b)
 * would not find 2, and only bold letters may tell a question from its answer.
 */
export function keepStyles(content: Element): void {
  for (const part of content.querySelectorAll('strike')) {
    renameElement(part, 's')
  }
  for (const part of content.querySelectorAll('[style]')) {
    const type = part.localName === 'ol' && readListType(part.getAttribute('style')!)
    if (type) {
      part.setAttribute('type', type)
    }
    for (const [style, name, others] of STYLES) {
      if (
        !style.test(part.getAttribute('style')!) ||
        !part.textContent!.trim() ||
        part.closest(others)
      ) {
        continue
      }
      if ([...part.childNodes].every(isInline)) {
        const marked = part.ownerDocument.createElement(name)
        marked.append(...part.childNodes)
        part.append(marked)
      } else if (name === 's') {
        // The line goes through all boxes within, as through the cells of a row.
        markWords(part, name, (it) => it.matches(`${others}, math, svg`))
      }
    }
  }
  keepFaces(content)
}
