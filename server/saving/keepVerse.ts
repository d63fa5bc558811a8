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

/** A poem or a letter in a box for code is text, and its site wraps it. The lines end as they are written. */
export function keepVerse(document: ParentNode): void {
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
