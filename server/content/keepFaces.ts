import { sumBy } from 'lodash-es'
import { isInline } from '../saving/measureText'
import { renameElement } from '../saving/renameElement'

interface Face {
  /** The elements for it; the first is written. */
  names: string[]
  style: string
  isSet: RegExp
  isUnset: RegExp
}

/** Word names the look of right-to-left letters apart, with "bidi-". */
export const FACES: Face[] = [
  {
    names: ['b', 'strong'],
    style: 'font-weight:bold',
    isSet: /(?<!bidi-)font(-weight)?:[^;"',]*\b(bold(er)?|[6-9]\d\d)\b/i,
    isUnset: /(?<!bidi-)font-weight:\s*(normal|lighter|[1-5]\d\d\b)/i,
  },
  {
    names: ['i', 'em'],
    style: 'font-style:italic',
    isSet: /(?<!bidi-)font(-style)?:[^;"',]*\b(italic|oblique)\b/i,
    isUnset: /(?<!bidi-)font-style:\s*normal/i,
  },
]
/** With a look of their own. */
const OTHERS = ['h1', 'h2', 'h3', 'h4', 'h5', 'h6', 'math', 'pre', 'svg', 'th']

/** What nearly all of a text has is the site's own look. */
const USUAL = 0.9
const TEXT_LENGTH = 300

/** Bold and italic letters that only styles make, and plain ones in elements for such. */
export function keepFaces(content: Element): void {
  for (const face of FACES) {
    const { names, style, isSet } = face
    for (const part of content.querySelectorAll(names.join())) {
      // Editors mark a whole text, and take that back in its parts.
      if ([part, ...part.querySelectorAll('[style]')].some((it) => isPlain(it, face))) {
        const own = part.getAttribute('style') ?? ''
        const box = renameElement(part, [...part.childNodes].every(isInline) ? 'span' : 'div')
        box.setAttribute('style', isPlain(part, face) ? own : `${style};${own}`)
      }
    }
    const marked: Element[] = []
    const apart = [...names, ...OTHERS].join()
    for (const part of content.querySelectorAll('[style]')) {
      if (isSet.test(part.getAttribute('style')!) && !part.closest(apart)) {
        const isApart = (it: Element) => isPlain(it, face) || it.matches(apart)
        marked.push(...markWords(part, names[0]!, isApart))
      }
    }
    const length = content.textContent!.length
    const markedLength = sumBy(marked, (it) => it.textContent!.length)
    if (length > TEXT_LENGTH && markedLength > length * USUAL) {
      for (const part of marked) {
        part.replaceWith(...part.childNodes)
      }
    }
  }
}

const isPlain = (part: Element, { isUnset }: Face): boolean =>
  isUnset.test(part.getAttribute('style') ?? '')

/** Puts them into elements of that name, line by line, also in the boxes within. */
export function markWords(
  box: Element,
  name: string,
  isApart: (part: Element) => boolean,
): Element[] {
  const marked: Element[] = []
  let last: Element | undefined
  for (const node of [...box.childNodes]) {
    const part = node.nodeType === 1 ? (node as Element) : undefined
    if (part && [part, ...part.querySelectorAll('*')].some((it) => !isInline(it) || isApart(it))) {
      last = undefined
      marked.push(...(isApart(part) ? [] : markWords(part, name, isApart)))
    } else if (last) {
      last.append(node)
    } else if (node.nodeType !== 8 && node.textContent!.trim()) {
      last = box.ownerDocument.createElement(name)
      node.before(last)
      last.append(node)
      marked.push(last)
    }
  }
  return marked
}
