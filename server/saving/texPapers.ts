import { renameElement } from './renameElement'
import { tidyLine } from './tidyLine'

/** Papers written with TeX and made into pages by a program, which gives names to all of their parts. */

/** Each name stands in the first line of its part, or behind the sign that TeX has for the next cell of a table. */
export const readWriters = (document: Document): string =>
  [...document.querySelectorAll('.ltx_personname')]
    .flatMap((it) => {
      const person = it.cloneNode(true) as Element
      for (const part of person.querySelectorAll('br, math, sup, .ltx_note')) {
        part.replaceWith(part.localName === 'br' ? '\n\n' : '')
      }
      return person.textContent!.split('&')
    })
    .map((it) => tidyLine(it.trim().replace(/[\s,*∗†‡]*(\n\s*\n.*)?$/s, '')))
    .filter(Boolean)
    .join(', ')

/**
 * Only styles part those who wrote a paper from one another, and hide the marks that its lists have of their own. Where
 * they work and who paid for it comes last: the names stand above the text.
 */
export function tidyPaper(document: Document): void {
  for (const part of document.querySelectorAll('.ltx_creator, .ltx_author_notes, .ltx_contact')) {
    renameElement(part, 'div').removeAttribute('class')
  }
  for (const part of document.querySelectorAll('.ltx_authors, h1 + .ltx_note_content')) {
    part.removeAttribute('class')
    part.parentElement!.append(part)
  }
  for (const mark of document.querySelectorAll(
    '.ltx_author_before, .ltx_eqn_cell[class*="_pad"], li > .ltx_tag_item',
  )) {
    if (/^(•|\d+\.)?$/.test(mark.textContent!.trim())) {
      mark.remove()
    }
  }
}
