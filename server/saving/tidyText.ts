import { parseUrl } from '../../src/foundations/text/parseUrl'
import { changeAddresses } from '../content/changeAddresses'
import { keepStyles } from '../content/keepStyles'
import { breakLines, isBreak } from './breakLines'
import { isInline, SENTENCE } from './measureText'
import { POST } from './nestAnswers'
import { getLength, listTargets } from './partsOfSite'
import { partWords } from './partWords'
import { renameElement } from './renameElement'

const ATTRIBUTES = new Set(
  `alt colspan controls data-qv-labelled data-qv-sound data-qv-width datetime dir display height href id lang media name open poster reversed rowspan src srcset
  start title type value width`.split(/\s+/),
)
/** A cross of two lines has nothing to fill. */
const PAINT = /^(fill|stroke(-\w+)?|viewbox)$/i
const BOXES = new Set(
  'address article center div fieldset footer form header main section'.split(' '),
)
const HOLDERS = new Set(['aside', 'blockquote', 'body', 'li', 'td'])
/** Without words or pictures they show nothing. */
const VESSELS = new Set(
  [...BOXES].concat('a aside figure h2 h3 h4 h5 h6 li ol p span ul'.split(' ')),
)
const SHOWN = 'img, picture, video, audio, embed, svg, math, hr, br, [id], a[name]'

/** Leaves plain markup with whole addresses, as apps show a page far from its site. */
export function tidyText(text: Element, base: string): void {
  const targets = listTargets(text)
  keepStyles(text)
  breakLines(text)
  partWords(text)
  for (const heading of text.querySelectorAll('h1')) {
    renameElement(heading, 'h2')
  }
  for (const box of [text, ...text.querySelectorAll('*')]) {
    makeParagraphs(box)
  }
  for (const part of [...text.querySelectorAll(':not(svg *, math *)')].reverse()) {
    const isTarget = targets.has(part.id || part.getAttribute('name')!)
    const isEmpty = getLength(part) === 0 && !isTarget && !part.querySelector(SHOWN)
    if (VESSELS.has(part.localName) && isEmpty) {
      // Coloured code has a box for each of its spaces.
      const space = isInline(part) ? part.textContent! : ''
      part.replaceWith(partsStanzas(part) ? text.ownerDocument.createElement('br') : space)
    } else if (BOXES.has(part.localName) && !part.id && part.className !== POST) {
      part.replaceWith(...part.childNodes)
    } else {
      tidyAttributes(part, base)
    }
  }
}

/** The lines of a poem may have a box each, and the empty ones between its stanzas, too. */
const partsStanzas = (part: Element): boolean =>
  [part.previousElementSibling, part.nextElementSibling].every(
    (it) => it && /^(p|div)$/.test(it.localName) && getLength(it) > 0 && getLength(it) < SENTENCE,
  )

function tidyAttributes(element: Element, base: string): void {
  const complete = (address: string) => parseUrl(address, base)?.href ?? address
  for (const { name, value } of [...element.attributes]) {
    const isDrawn = element.localName === 'svg' && PAINT.test(name)
    if (!ATTRIBUTES.has(name) && !isDrawn && value !== POST) {
      element.removeAttribute(name)
    } else if (/^(href|poster|src|srcset)$/.test(name)) {
      element.setAttribute(name, changeAddresses(name, value, complete))
    }
  }
}

const isBlank = (node: Node): boolean => node.nodeType !== 1 && !node.textContent!.trim()

/** Blanks between elements are none of a page's parts. */
export function findNext(node: Node): Node | null {
  let next = node.nextSibling
  while (next && isBlank(next)) {
    next = next.nextSibling
  }
  return next
}

/** Of the loose words beside blocks, and of those that only empty lines part. */
function makeParagraphs(box: Element): void {
  const nodes = [...box.childNodes]
  const isLine = (node: Node) => isInline(node) && !(isBreak(node) && isBreak(findNext(node)))
  if (!BOXES.has(box.localName) && (!HOLDERS.has(box.localName) || nodes.every(isLine))) {
    return
  }
  let paragraph: Element | undefined
  for (const node of nodes) {
    const next = findNext(node)
    if (!isInline(node)) {
      paragraph = undefined
    } else if (isBreak(node) && (!paragraph || !next || isBreak(next) || !isInline(next))) {
      paragraph = undefined
      node.remove()
    } else if (paragraph) {
      paragraph.append(node)
    } else if (!isBlank(node)) {
      paragraph = box.ownerDocument.createElement('p')
      node.replaceWith(paragraph)
      paragraph.append(node)
    }
  }
}
