import { countWords } from './countWords'

/** In words. */
const LONGEST_PREVIEW = 60
const HIDDEN = 'title, [style*="display:none" i], [style*="display: none" i]'

/**
 * Letters begin with a line for the inbox, and recipes with a picture for other sites. Further on, what is hidden may be
 * an answer or a slide that the page shows later, and so may be several in a row, or a whole post.
 */
export function removeHiddenStart(content: Element): void {
  while (removeFirst(content)) {
    // The next may be hidden, too.
  }
}

function removeFirst(content: Element): boolean {
  const { hidden, words, kind } = findHiddenStart(content)
  if (!hidden || hidden.querySelectorAll('img').length > 1 || words >= LONGEST_PREVIEW) {
    return false
  }
  const place = content.ownerDocument.createComment('')
  hidden.replaceWith(place)
  const next = findHiddenStart(content)
  const isBeside = next.start && !(next.hidden && next.kind === kind)
  place.replaceWith(...(isBeside ? [] : [hidden]))
  return Boolean(isBeside)
}

function findHiddenStart(content: Element) {
  const start = findStart(content)
  const hidden = start?.closest(HIDDEN)
  const words = countWords(hidden?.textContent ?? '')
  const kind = start?.matches('img, title') ? start.localName : words > 0 ? 'line' : 'filling'
  return { start, hidden, words, kind }
}

/** The picture that comes first, or what holds the first words. */
function findStart(part: Element): Element | undefined {
  if (part.localName === 'img') {
    return part
  }
  for (const node of part.matches('script, style') ? [] : part.childNodes) {
    const isText = node.nodeName === '#text' && node.textContent!.trim()
    const start = isText ? part : node.nodeType === 1 && findStart(node as Element)
    if (start) {
      return start
    }
  }
  return undefined
}
