import { isInline } from '../saving/measureText'

const STYLES: [RegExp, string, string][] = [
  [/text-decoration[^;]*line-through/i, 's', 's, del, strike'],
  [/vertical-align:\s*super/i, 'sup', 'sup'],
  [/vertical-align:\s*sub(?!e|p)/i, 'sub', 'sub'],
]

/** Apps show no styles of a page, but what is struck out no longer holds, and a raised 2 is a square. */
export function keepStrokes(content: ParentNode): void {
  for (const part of content.querySelectorAll('[style]')) {
    for (const [style, name, others] of STYLES) {
      if (
        style.test(part.getAttribute('style')!) &&
        part.textContent!.trim() &&
        !part.closest(others) &&
        [...part.childNodes].every(isInline)
      ) {
        const marked = part.ownerDocument.createElement(name)
        marked.append(...part.childNodes)
        part.append(marked)
      }
    }
  }
}
