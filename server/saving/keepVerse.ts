import { isProse } from './flowProse'
import { renameElement } from './renameElement'
import { hasGap } from './textToPage'

/** The editors of blogs and letters have such a block for poems. */
const POEM = '.wp-block-verse, .preformatted-block > pre'
/** It may hold anything that is to keep its lines. */
const LETTER = '.wp-block-preformatted'
const CODE = 'code, samp, kbd, table, span[class], span[style]'
/** Of commands, comments, programs in brackets, and messages as in "lamp: not found". */
const LINE_SIGN = /^\s*([#$;>%|+(]|\/[/*]|--|\S+:\s)/m

/** As sites for poems, and digital editions, call their boxes. */
const OF_POEM = /(?:^|[-_\s])(?:poems?|poetry|stanzas?)(?:$|[-_\s])/i
const LONGEST_LINE = 100
const BROKEN = /<br[^>]*>(?!\s*(?:<\/[^>]+>\s*)*$)/i

/** Spans stand side by side, unless each but the last ends its line. */
const LINE = 'div, div + br, span:has(br), span:has(br) + span:last-child'

const isLine = (part: Element): boolean =>
  part.matches(LINE) &&
  !part.querySelector('blockquote, div, h1, h2, h3, h4, img, li, p, pre, table') &&
  !BROKEN.test(part.innerHTML) &&
  part.textContent!.trim().length <= LONGEST_LINE

const isStanza = (box: Element): boolean =>
  box.matches('blockquote, div, section') &&
  OF_POEM.test(box.className) &&
  box.childElementCount > 1 &&
  [...box.childNodes].every((it) => it.nodeType === 1 || !it.textContent!.trim()) &&
  [...box.children].every(isLine)

/** Each line of some poems is a box of its own, and would pass for a paragraph. An empty one parts stanzas. */
function joinLines(document: ParentNode): void {
  for (const box of [...document.querySelectorAll('[class]')].filter(isStanza)) {
    const stanzas: Element[] = []
    let isNew = true
    for (const line of box.children) {
      for (const end of line.querySelectorAll('br')) {
        end.remove()
      }
      const isEmpty = !line.textContent!.trim()
      if (!isEmpty && isNew) {
        stanzas.push(box.ownerDocument.createElement('p'))
      } else if (!isEmpty) {
        stanzas.at(-1)!.append(box.ownerDocument.createElement('br'))
      }
      stanzas.at(-1)?.append(...line.childNodes)
      isNew = isEmpty
    }
    box.replaceChildren(...stanzas)
  }
}

/** A poem or a letter in a box for code is text, and its site wraps it. The lines end as they are written. */
export function keepVerse(document: ParentNode): void {
  joinLines(document)
  for (const box of document.querySelectorAll(`pre:is(${POEM}, ${LETTER}):not(:has(${CODE}))`)) {
    const words = box.textContent!
    const isPoem = box.matches(POEM)
    if ((isPoem || (isProse(words) && !LINE_SIGN.test(words))) && !words.split('\n').some(hasGap)) {
      // Each end of a line that was an element is a text of its own by now.
      box.normalize()
      keepIndents(box)
      // What a text gives as an example stands apart from it.
      const text = renameElement(box, isPoem ? 'div' : 'blockquote')
      text.setAttribute('style', 'white-space:pre-wrap')
    }
  }
}

function keepIndents(box: Element): void {
  for (const node of box.childNodes) {
    if (node.nodeType === 1) {
      keepIndents(node as Element)
    } else {
      node.textContent = node.textContent!.replace(/(?<=\n) +(?=\S)/g, (it) =>
        '\u00a0'.repeat(it.length),
      )
    }
  }
}
